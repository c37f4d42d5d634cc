/*
 * Keeps all settings in memory and writes each change to the table `settings`. Keys find a setting
 * by the hash of its name. At the start, the known names are added first, then load() fills in the
 * saved rows, and addMissing() saves those that a new game needs. Later changes go through set(),
 * which notes the old state in the journal: rollBack() puts it back, while commit() returns a
 * function that announces the change.
 */
#include "store/settings.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <unordered_map>
#include <utility>

#include "store/setting_names.h"
#include "store/store.h"
#include "store/table.h"

namespace store {

using nlohmann::json;

namespace {

// addMissing() saves `initial` just for inserted settings. The others have no row at first and
// read as the 0 in Setting, so another value would have no effect.
static_assert(std::ranges::all_of(NUMBER_SETTINGS,
                                  [](const NumberSetting& one) { return one.isInserted || !one.initial; }),
              "a setting that isn't inserted begins with 0");

struct Setting {
  std::string_view name;
  bool isText = false;
  std::int64_t number = 0;
  std::string text = {};
  int id = 0;  // of its row in the table `settings`; 0: not saved yet
  std::int64_t modified = 0;
  bool isInserted = false;  // in each saved game from the start

  // The hash covers this text both when a row is written and when it is loaded, so a change to its
  // form makes all saved rows look damaged. A number 50 gives, for example,
  // id=3;var=balance;int=50;modified=0.
  std::string hashedText() const {
    return "id=" + std::to_string(id) + ";var=" + std::string(name) +
           (isText ? ";text=" + text : ";int=" + std::to_string(number)) +
           ";modified=" + std::to_string(modified);
  }
};

// Returns the database so that the constructor can make the table before it prepares `insert`,
// which needs it.
Database& withTable(Database& database) {
  database.run(
      "CREATE TABLE IF NOT EXISTS settings (id INTEGER PRIMARY KEY AUTOINCREMENT, var TEXT NOT NULL, "
      "text TEXT DEFAULT '', int INTEGER DEFAULT 0, modified INTEGER DEFAULT 0, hash TEXT NOT NULL DEFAULT "
      "'')");
  return database;
}

// Also accepts numbers with a decimal point, because some servers send 5 as 5.0. The limit leaves room for
// additions, which could overflow otherwise.
bool isUsableNumber(const json& value) { return value.is_number() && std::abs(value.get<double>()) < 1e15; }

}

struct Settings::Values final : Journal {
  Values(Store& store, std::function<std::int64_t()> now, std::string_view username);
  void load();
  void addMissing(std::string_view username);

  // The characters of `name` aren't copied, so they must outlive the setting: they lie in
  // setting_names.h or in `otherNames`.
  Setting& add(std::string_view name, bool isText, bool isInserted = false) {
    return *(byHash[hashOf(name)] =
                 &list.emplace_back(Setting{.name = name, .isText = isText, .isInserted = isInserted}));
  }
  Setting* find(std::uint64_t hash) const {
    const auto found = byHash.find(hash);
    return found == byHash.end() ? nullptr : found->second;
  }
  template <class Key>
  Setting& operator[](Key key) const {
    Setting* const setting = find(key.hash);
    // A text key for a number, or the reverse, counts as unknown, too.
    if (!setting || setting->isText != std::is_same_v<Key, TextKey>)
      throw std::logic_error(std::string("no setting is called ") + key.name);
    return *setting;
  }
  bool set(Setting&, std::int64_t number, std::string_view text);  // one of the two values stays empty
  void write(const Setting&);
  std::function<void()> commit() override;
  void rollBack() override;

  Store& store;
  const std::function<std::int64_t()> now;
  std::deque<Setting> list;            // a deque never moves its elements, so others may point to them
  std::deque<std::string> otherNames;  // that aren't in setting_names.h
  std::unordered_map<std::uint64_t, Setting*> byHash;  // by the hash of the name
  std::vector<std::pair<Setting*, Setting>> journal;   // the changed settings, and what they were before
  Statement insert;
  int lastId;
};

Settings::Values::Values(Store& store, std::function<std::int64_t()> now, std::string_view username)
    : store(store),
      now(std::move(now)),
      insert(withTable(store.database()),
             "INSERT OR REPLACE INTO settings (id, var, text, int, modified, hash) VALUES (?,?,?,?,?,?)"),
      lastId(lastIdOf(store.database(), "settings")) {
  for (const NumberSetting& known : NUMBER_SETTINGS) add(known.name, false, known.isInserted);
  for (const TextSetting& known : TEXT_SETTINGS) add(known.name, true, known.isInserted);
  load();
  store.change([&] {
    addMissing(username);
    return true;
  });
}

void Settings::Values::load() {
  Statement rows(store.database(), "SELECT id, var, text, int, modified, hash FROM settings ORDER BY id");
  while (rows.step()) {
    Setting row{rows.text(1),         rows.isNull(3), rows.integer(3), std::string(rows.text(2)),
                int(rows.integer(0)), rows.integer(4)};
    // Checks the row as it was saved, before the known name and type replace its own.
    if (!store.hasValidHash(row.hashedText(), rows.text(5))) {
      store.warn("the setting " + std::string(row.name) + " was damaged or edited outside the game");
      // The id stays, so addMissing() doesn't take the setting for a missing one: it remains 0 or
      // empty instead of getting its initial value.
      row.number = 0;
      row.text.clear();
    }
    Setting* known = find(hashOf(row.name));
    if (!known) known = &add(otherNames.emplace_back(row.name), row.isText);
    // Until here, the name points into the statement's current row, which the next step replaces.
    row.name = known->name;
    row.isText = known->isText;
    row.isInserted = known->isInserted;
    *known = std::move(row);
  }
}

void Settings::Values::addMissing(std::string_view username) {
  const std::int64_t time = now();
  for (const auto& [name, initial, isInserted] : NUMBER_SETTINGS) {
    Setting& setting = *find(hashOf(name));
    if (!isInserted || setting.id) continue;
    set(setting, initial == NOW ? time : initial, {});
  }
  for (const auto& [name, initial, isInserted] : TEXT_SETTINGS) {
    Setting& setting = *find(hashOf(name));
    if (isInserted && !setting.id) set(setting, 0, name == "username" ? username : initial);
  }
}

bool Settings::Values::set(Setting& setting, std::int64_t number, std::string_view text) {
  // An unchanged value isn't written again, unless the setting has no row yet: addMissing() needs
  // a row even for an initial 0.
  if (setting.id && setting.number == number && setting.text == text) return true;
  return store.change([&] {
    store.beginWrite(*this);
    // Copied before the id is given, so that rollBack() also turns a new setting back into an
    // unsaved one.
    journal.emplace_back(&setting, setting);
    if (!setting.id) setting.id = ++lastId;
    setting.number = number;
    setting.text = text;
    setting.modified = now();
    write(setting);
    return true;
  });
}

void Settings::Values::write(const Setting& setting) {
  const std::string hash = store.hash(setting.hashedText());
  insert.bind(0, std::int64_t(setting.id));
  insert.bind(1, setting.name);
  if (setting.isText) {
    insert.bind(2, setting.text);
    // load() recognises a text by this NULL.
    insert.bindNull(3);
  } else {
    insert.bindNull(2);
    insert.bind(3, setting.number);
  }
  insert.bind(4, setting.modified);
  insert.bind(5, hash);
  insert.run();
}

// Goes backwards, so that a setting changed twice gets its oldest value: after 5, 8 and 9, the
// journal holds 5 and 8, and 8 is put back first, then 5.
void Settings::Values::rollBack() {
  for (; !journal.empty(); journal.pop_back()) {
    auto& [setting, before] = journal.back();
    *setting = std::move(before);
  }
}

// Empties the journal at once, so that the next change starts with none. The returned function
// owns the old values.
std::function<void()> Settings::Values::commit() {
  return [&store = store, changes = std::exchange(journal, {})] {
    for (const auto& [setting, before] : changes)
      store.announce(SettingChanged{setting->name, setting->number, before.number});
  };
}

Settings::Settings(Store& store, std::function<std::int64_t()> now, std::string_view username)
    : values(std::make_unique<Values>(store, std::move(now), username)) {}
Settings::~Settings() = default;

std::int64_t Settings::getSetting(NumberKey key) const { return (*values)[key].number; }
const std::string& Settings::getText(TextKey key) const { return (*values)[key].text; }
std::int64_t Settings::modifiedAt(NumberKey key) const { return (*values)[key].modified; }
json Settings::getJson(TextKey key) const {
  // Throws nothing: an empty or broken text gives null.
  json value = json::parse(getText(key), nullptr, false);
  return value.is_discarded() ? json() : value;
}

bool Settings::setSetting(NumberKey key, std::int64_t value) {
  return values->set((*values)[key], value, {});
}
bool Settings::setSetting(TextKey key, std::string_view value) {
  return values->set((*values)[key], 0, value);
}
bool Settings::setJson(TextKey key, const json& value) { return setSetting(key, value.dump()); }
bool Settings::addSettingValue(NumberKey key, std::int64_t value) {
  return setSetting(key, getSetting(key) + value);
}

// Names made at run time can't use the consteval constructor. An unknown one, such as x3 from `x`
// and 3, is added without a row and so reads as 0. The key keeps a pointer to the name, which
// therefore must lie in `otherNames` and not in the local string.
NumberKey Settings::numberedKey(std::string_view family, int n) {
  const std::string name = std::string(family) + std::to_string(n);
  const std::uint64_t hash = hashOf(name);
  const Setting* known = values->find(hash);
  if (!known) known = &values->add(values->otherNames.emplace_back(name), false);
  return {known->name.data(), hash};
}

json Settings::toJson() const {
  json rows = json::array();
  for (const Setting& setting : values->list) {
    // Without a row, a setting still has its default, so the backup can leave it out.
    if (!setting.id) continue;
    json& row = rows.emplace_back(json{{"var", setting.name}});
    if (setting.isText)
      row["text"] = setting.text;
    else
      row["int"] = setting.number;
  }
  return rows;
}

// First resets the settings that may be absent from a backup, then sets those that it contains.
// Settings in `kept` aren't touched, and names that no setting has are skipped.
bool Settings::restore(const json& rows, std::span<const std::string_view> kept) {
  const auto isKept = [kept](const Setting& setting) {
    return std::ranges::find(kept, setting.name) != kept.end();
  };
  return values->store.change([&] {
    // The backup lacks settings that its game has never changed. The replaced game may have changed them.
    for (Setting& setting : values->list)
      if (setting.id && !setting.isInserted && !isKept(setting)) values->set(setting, 0, {});
    for (const json& row : rows) {
      const auto name = row.find("var"), number = row.find("int"), text = row.find("text");
      if (name == row.end() || !name->is_string()) continue;
      Setting* setting = values->find(hashOf(name->get_ref<const std::string&>()));
      if (!setting || isKept(*setting)) continue;
      // A 5.0 in the backup becomes 5.
      if (!setting->isText && number != row.end() && isUsableNumber(*number))
        values->set(*setting, number->get<std::int64_t>(), {});
      if (setting->isText && text != row.end())  // some backups contain JSON instead of a text
        values->set(*setting, 0, text->is_string() ? text->get<std::string>() : text->dump());
    }
    return true;
  });
}

}
