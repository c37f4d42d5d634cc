/*
 * Turns the sheets of content/dictionary into the tables of a new SQLite file. For each row type,
 * Build reads a sheet, matches its columns with the schema, fills each row from measured picture
 * values and then from the cells, and inserts the result. buildDictionary runs this for the shared
 * tables, for the tables of three editions and for the packs, all in one transaction. Mistakes go
 * to the shared Problems and don't stop the build, so the caller has to look there before it uses
 * the file.
 */
#include <algorithm>
#include <nlohmann/json.hpp>

#include "core/texts.h"
#include "dictionary_build.h"
#include "geometry.h"
#include "marks.h"
#include "sheet.h"
#include "store/schema.h"
#include "store/sqlite.h"

namespace content {

using nlohmann::json;

namespace {

const std::filesystem::path FOLDER = "content/dictionary";

// Adds daily tasks until there are enough for three years: numbers 31 to 60 again and again, but with other units
// to produce. Every fourth gives the reward of an early task.
void repeatDailyTasks(std::vector<store::dict::LocalQuest>& tasks, std::vector<int>& lines) {
  using store::dict::LocalQuest;
  // The loop needs 60 tasks, because it copies from the second block of 30. With 60 tasks, index
  // 30 + 60 % 30 = 30 is copied first, which is the task with id 31, and after index 59 it starts
  // at 30 again.
  constexpr std::size_t ENOUGH = 720, REPEATED = 30;
  constexpr int EARLY[] = {4, 8, 12, 22};   // the ids of these early tasks
  if (tasks.size() < 2 * REPEATED) return;  // the table has mistakes
  // Collects each unit type once, in the order of the table. The list can't be empty where a copy
  // picks from it, because the task that was copied has put its own unit here.
  std::vector<int> units;
  for (const LocalQuest& task : tasks)
    if (task.mission_type == LocalQuest::produceUnit &&
        std::ranges::find(units, task.unit_type) == units.end())
      units.push_back(task.unit_type);
  // The picks start at index 3 and go on in steps of 5, wrapped to the list. With 7 units the
  // indexes are 3, 1, 6, 4, 2, 0, 5.
  std::size_t unit = 3;
  while (tasks.size() < ENOUGH) {
    const std::size_t repeated = REPEATED + tasks.size() % REPEATED;
    LocalQuest task = tasks[repeated];
    // The new id is the next row number, so the ids stay without gaps.
    task.id = task.mission_number = int(tasks.size()) + 1;
    if (task.mission_type == LocalQuest::produceUnit) {
      task.unit_type = units[unit % units.size()];
      unit += 5;  // in another order than in the early tasks
    }
    if (task.id % 4 == 0) {
      // The ids 64, 68, 72 and 76 give 0, 1, 2 and 3 here, and so the rewards of the tasks 4, 8,
      // 12 and 22. Ids start at 1 and indexes at 0, hence the - 1.
      const LocalQuest& early = tasks[std::size_t(EARLY[task.id / 4 % 4]) - 1];
      task.reward_type = early.reward_type;
      task.reward_id = early.reward_id;
      task.reward_count = early.reward_count;
    }
    tasks.push_back(task);
    // Keeps `lines` as long as `tasks`, so a mistake in a copy points to the line of the task it
    // was copied from.
    lines.push_back(lines[repeated]);
  }
}

class Build {
 public:
  // Build keeps references to its arguments, so they have to live longer than it does.
  Build(const std::filesystem::path& root, store::Database& database, Translations& translations,
        Problems& problems)
      : root(root),
        database(database),
        translations(translations),
        problems(problems),
        geometry(root, FOLDER, problems) {}

  // Builds one table. The name can differ from Row::TABLE, because several tables share a row
  // type: the missions of each edition and of the packs are all dict::Mission.
  template <class Row>
  void table(const std::string& name = std::string(Row::TABLE)) {
    const Sheet sheet = readSheet(root, FOLDER / (name + ".tsv"), problems);
    const store::Schema& schema = store::schemaOf<Row>();
    const std::vector<const store::Column*> columns = find(schema, sheet);

    std::vector<Row> rows;
    std::vector<int> lines;
    Row above;  // only for missions: their empty cells repeat the army of the row above
    for (std::size_t i = 0; i < sheet.lines.size(); ++i) {
      const Sheet::Line& line = sheet.lines[i];
      Row row;
      // The order gives the cells priority: measured values first, then the cells over them, and
      // completeShape last, for what is still empty.
      measured(schema, &row, sheet, line);
      for (std::size_t c = 0; c < columns.size(); ++c)
        if (columns[c]) set(schema, *columns[c], &row, sheet, line, c);
      // The id is the position in the sheet, whatever the cell says. The cell is compared as text,
      // so "07" is a mistake in row 7, too.
      row.id = int(i) + 1;
      if (line.cells[0] != std::to_string(row.id))
        problems.add(sheet.file, line.number, "id",
                     "must be " + std::to_string(row.id) + ": ids run from 1 without gaps");
      if constexpr (std::is_same_v<Row, store::dict::Unit>) completeShape(row);
      if constexpr (std::is_same_v<Row, store::dict::Mission>) {
        // `above` is stored after the gaps are filled, so an army passes down through several rows
        // with empty cells. Army and price are taken over separately.
        if (row.army.empty()) row.army = above.army;
        if (row.army_price == 0) row.army_price = above.army_price;
        above = row;
      }
      rows.push_back(std::move(row));
      lines.push_back(line.number);
    }
    // This has to come before the lines are remembered and the rows inserted, because it adds to
    // both lists.
    if constexpr (std::is_same_v<Row, store::dict::LocalQuest>) repeatDailyTasks(rows, lines);
    problems.remember(name, sheet.file, lines);
    store::createDictionaryTable(database, schema, name);
    for (const Row& row : rows) store::insertDictionaryRow(database, schema, name, &row);
  }

  // Maps can use every measured building picture. Without a row in the table, the building would be only a
  // picture in the battle.
  void findForgottenBuildings() {
    store::Statement known(database, "SELECT count(*) FROM buildings_ingame WHERE pic = ?");
    for (const std::string& pic : geometry.buildings()) {
      known.bind(0, std::string_view(pic));
      if (known.step() && known.integer(0) == 0)
        problems.table("buildings_ingame", "no row has the picture " + pic);
      known.run();
    }
  }

 private:
  void measured(const store::Schema& schema, void* row, const Sheet& sheet, const Sheet::Line& line) {
    const auto pic = std::find(sheet.columns.begin(), sheet.columns.end(), "pic");
    if (pic == sheet.columns.end()) return;
    // Looks up by the table of the schema and not by the name of the sheet, so all tables with the
    // same row type share one set of measured values.
    const json* values = geometry.find(schema.table, line.cells[pic - sheet.columns.begin()]);
    if (!values) return;
    // Goes through the columns of the schema, so a key of the JSON that isn't a column is ignored.
    for (const store::Column& column : schema.columns)
      if (const auto value = values->find(column.name); value != values->end())
        if (!column.type->fromJson(schema.member(row, column), *value))
          problems.add(sheet.file, line.number, column.name,
                       "the value that a tool has written for the picture is wrong");
  }

  // The result has one entry for each column of the sheet, in the same order, so one index fits
  // both the columns and the cells of a line. Unknown columns stay as null, which table() skips.
  std::vector<const store::Column*> find(const store::Schema& schema, const Sheet& sheet) {
    std::vector<const store::Column*> columns;
    for (const std::string& name : sheet.columns) {
      const store::Column* found = nullptr;
      for (const store::Column& column : schema.columns)
        if (column.name == name) found = &column;
      if (!found && name != "id") problems.add(sheet.file, 1, name, "the table has no such column");
      columns.push_back(found);
    }
    if (!sheet.columns.empty() && sheet.columns[0] != "id")
      problems.add(sheet.file, 1, sheet.columns[0], "the first column must be id");
    return columns;
  }

  void set(const store::Schema& schema, const store::Column& column, void* row, const Sheet& sheet,
           const Sheet::Line& line, std::size_t c) {
    const std::string& text = line.cells[c];
    void* member = schema.member(row, column);
    // Localised columns take the cell as it is and never parse it. `all` gets one text for each
    // language, in the order of core::LANGUAGES.
    if (column.isLocalised) {
      if (looksLikeList(text)) problems.add(sheet.file, line.number, column.name, "would be read as a list");
      if (text.empty()) problems.add(sheet.file, line.number, column.name, "no text");
      auto& localised = *static_cast<store::Localised*>(member);
      localised.text = text;
      localised.all.clear();
      for (const std::string_view language : core::LANGUAGES)
        localised.all.push_back(translations.get(text, language));
      return;
    }
    // An empty cell leaves the measured or default value. Otherwise the column is first offered
    // the cell as a string, and only if it refuses, the cell parsed as JSON: 12 is tried as "12"
    // and then as the number 12. Parsing without exceptions gives a discarded value for broken
    // JSON.
    if (text.empty() || column.type->fromJson(member, json(text))) return;
    const json value = json::parse(text, nullptr, false);
    if (value.is_discarded() || !column.type->fromJson(member, value))
      problems.add(sheet.file, line.number, column.name, "cannot hold \"" + text + "\"");
  }

  const std::filesystem::path& root;
  store::Database& database;
  Translations& translations;
  Problems& problems;
  Geometry geometry;
};

}

void buildDictionary(const std::filesystem::path& root, const std::filesystem::path& file,
                     Translations& translations, Problems& problems) {
  namespace dict = store::dict;
  store::Database database(file, store::Database::readWrite);
  Build build(root, database, translations, problems);
  store::Transaction all(database);
  // The tuple pointer is never read. It is null and only carries the row types into the template,
  // which then builds their tables in the listed order.
  const auto tables = [&]<class... Rows>(std::tuple<Rows...>*, std::string_view ending) {
    (build.table<Rows>(std::string(Rows::TABLE).append(ending)), ...);
  };
  using Shared =
      std::tuple<dict::Unit, dict::IngameBuilding, dict::General, dict::MilitaryRank, dict::Specialization,
                 dict::Gadget, dict::GadgetOffer, dict::Reward, dict::Building, dict::BuildingLevelPic,
                 dict::Headquarters, dict::Railway, dict::PumpPrice, dict::Storage, dict::Pack,
                 dict::MissionLimit, dict::MissionBackup, dict::HForce, dict::Help, dict::MissionHelp,
                 dict::OnlineHelp, dict::BigQuest, dict::BigQuestTask, dict::BigQuestTarget,
                 dict::BigQuestEvent, dict::Product, dict::SpecialOffer, dict::SpecialEventText,
                 dict::PromoTarget, dict::PromoPrizeType>;
  using OfEdition = std::tuple<dict::Mission, dict::Event, dict::Research, dict::LocalQuest>;
  tables(static_cast<Shared*>(nullptr), "");
  for (const int party : {1, 2, 3})
    tables(static_cast<OfEdition*>(nullptr), core::edition(party).tableSuffix);
  build.table<dict::Mission>("pack_missions");
  build.table<dict::Event>("pack_events");
  build.findForgottenBuildings();
  // The journal mode has to be changed after the commit, because SQLite can't leave write-ahead
  // logging inside a transaction.
  all.commit();
  // Without a write-ahead log, SQLite needs no other files to read this one.
  database.run("PRAGMA journal_mode = DELETE");
}

}
