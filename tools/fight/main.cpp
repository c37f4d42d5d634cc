/*
 * Turns the command line into a battle setup, fights it step by step and prints a line of
 * statistics for each battle. prepare() finds the mission in the database, builds its map, then
 * places the army and lines it up. In fight(), orders come first, then one step of the battle,
 * then the statistics, because these read the events of the step just made. Other ways through
 * main() check levels or write path caches instead. The exit code is 0 for success, 1 for a battle
 * not won or a failed check, and 2 for bad arguments or an exception.
 */
#include <zip.h>

#include <cmath>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <stdexcept>
#include <string>

#include "battle/battle.h"
#include "battle/bots/mission_bot.h"
#include "battle/line_up.h"
#include "battle/map.h"
#include "battle/missions.h"
#include "battle/path_cache.h"
#include "battle/referee.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "beginner.h"
#include "overlaps.h"
#include "record.h"
#include "store/dictionary.h"
#include "tools/shipped_levels.h"

// Fights a mission without pictures and prints a line for each battle. The same arguments give the same line.
namespace {

// No option asks for this text. read() throws on a word that it does not know, for example --help,
// and main() then prints the text to stderr and returns 2.
constexpr const char* USAGE =
    "fight [--edition 1|2|3] [--mission N] [--pack] [--seed N] [--minutes N] [-v] ...\n"
    "Fights a mission without pictures. A bot leads the player's army, unless an option says otherwise.\n"
    "  --pack     the mission is from the mission pack\n"
    "  --battles  number of battles, each with the next seed\n"
    "  --idle     nobody gives orders\n"
    "  --march    X,Y/X,Y...: sends each group to its place and gives no more orders\n"
    "  --lazy     sends all units to one place, the goal's zone or the nearest enemy of the goal\n"
    "  --taught   sends all units where the lessons point; each squad attacks the enemies that it meets\n"
    "  --forgets  the bot knows the text of the goal, but not the map of the briefing\n"
    "  --nobackup the bot never calls for reinforcements\n"
    "  --army     ID,ID...: groups of five units each, instead of the army that the game proposes\n"
    "  --mix      ID:NUMBER,...: the same with exact numbers of units\n"
    "  --share    0.5: only this part of each group\n"
    "  --level    reads the map from this .level file, not from the archive of levels\n"
    "  --crowd    also prints how many units overlapped\n"
    "  -v         prints every loss, the end of every silence, the number of units once a minute, and the "
    "survivors\n"
    "Instead of fighting:\n"
    "  --levels   checks all levels of the game. Fails if one gives a warning, or if a unit of a ready-made army\n"
    "             falls at the start\n"
    "  --paths    DIR: writes the path cache of the mission's script into DIR/cacheMAP.zip\n"
    "  --map      with --paths: the paths between the zones of this online map\n"
    "\n"
    "The last line says whether the player has won and why the battle ended, then:\n"
    "  time                 length of the battle; all times are in seconds\n"
    "  lost killed          losses of the player and of the enemy\n"
    "  goals                reached objectives: 1 victory, 2 secondary, 3 in time, 4 few losses, 5 no losses\n"
    "  own weight dearest   the player's units at the start, their weight, and the steel price of the best one\n"
    "  enemy most left      the enemy's units at the start, the most at one time, and at the end\n"
    "  shot                 time of the first shot\n"
    "  silence since        the longest time without a shot, and when it began\n"
    "  silent lulls         the sum of all silences above 5 s; how often nobody fired or flew for 12 s\n"
    "  met                  EVENT:WEIGHT of the units that each event sent and that met the player's units\n"
    "  steel soldiers       price of the player's losses and of the whole army\n"
    "  hash                 of the last state; equal battles have equal hashes\n";

// The defaults matter beyond the command line: checkStarts() fills in only the edition, the
// mission and the pack, and relies on the rest to get the ready-made army at full strength.
struct Arguments {
  int edition = 3, mission = 1, battles = 1;
  bool pack = false, idle = false, levels = false, tell = false, help = true, lazy = false, forgets = false,
       taught = false, crowd = false;
  // The seed of the first battle. Each further battle adds 1, so --seed 5 --battles 3 fights with
  // 5, 6 and 7.
  std::uint64_t seed = 1;
  std::string level, paths, map;
  // One entry for each group, so a kind that is listed twice gives two groups.
  std::vector<int> army;
  std::vector<std::pair<int, int>> mix;  // kinds of units, and their numbers
  std::vector<core::Cell> march;
  // The minutes are time inside the battle, not time on the clock of the computer.
  double minutes = 40, share = 1;
};

// Options without a value are tested first. The test for the last word stands between them and the
// options with a value, so each words[++at] below it has a word to read. If an option is repeated,
// the last number or name counts, but the lists of --march, --mix and --army grow. Text that is no
// number makes std::stoi and its relatives throw, which main() treats like an unknown option.
Arguments read(int count, char** words) {
  Arguments arguments;
  auto is = [&](int at, const char* word) { return !std::strcmp(words[at], word); };
  for (int at = 1; at < count; ++at) {
    if (is(at, "--idle"))
      arguments.idle = true;
    else if (is(at, "--levels"))
      arguments.levels = true;
    else if (is(at, "--pack"))
      arguments.pack = true;
    else if (is(at, "--nobackup"))
      arguments.help = false;
    else if (is(at, "--lazy"))
      arguments.lazy = arguments.idle = true;
    else if (is(at, "--taught"))
      arguments.taught = arguments.idle = true;
    else if (is(at, "--forgets"))
      arguments.forgets = true;
    else if (is(at, "--crowd"))
      arguments.crowd = true;
    else if (is(at, "-v"))
      arguments.tell = true;
    else if (at + 1 == count)
      throw std::invalid_argument(words[at]);
    else if (is(at, "--edition"))
      arguments.edition = std::stoi(words[++at]);
    else if (is(at, "--mission"))
      arguments.mission = std::stoi(words[++at]);
    else if (is(at, "--seed"))
      arguments.seed = std::stoull(words[++at]);
    else if (is(at, "--battles"))
      arguments.battles = std::stoi(words[++at]);
    else if (is(at, "--minutes"))
      arguments.minutes = std::stod(words[++at]);
    else if (is(at, "--share"))
      arguments.share = std::stod(words[++at]);
    else if (is(at, "--paths"))
      arguments.paths = words[++at];
    else if (is(at, "--map"))
      arguments.map = words[++at];
    else if (is(at, "--level"))
      arguments.level = words[++at];
    else if (is(at, "--march")) {
      // Keeps the index of the list, so that the exception can name the whole word after the loop
      // has moved through it.
      const int where = ++at;
      int x = 0, y = 0, length = 0;
      // %n stores how many characters were read and does not count in the result, so 2 means that
      // both numbers were found. With "12,7/30,4" the first pass reads 12 and 7 and sets length to
      // 4; word then points to the slash, which the loop skips, and the second pass reads 30 and
      // 4. At the end of the text sscanf returns no 2, and the loop stops.
      for (const char* word = words[where]; std::sscanf(word, "%d,%d%n", &x, &y, &length) == 2;
           word += *word == '/') {
        arguments.march.push_back({x, y});
        word += length;
      }
      // A list whose first pair cannot be read is refused. After at least one good pair, the loop
      // just ends at the first text that does not fit.
      if (arguments.march.empty()) throw std::invalid_argument(words[where]);
      // Without this the bot would go on to command the same units after the march has been
      // ordered.
      arguments.idle = true;
    } else if (is(at, "--mix")) {
      const int where = ++at;
      int kind = 0, number = 0, length = 0;
      // Works like the loop of --march, with a colon inside each pair and a comma between pairs:
      // "4:7,9:2" gives 7 units of kind 4 and 2 of kind 9.
      for (const char* word = words[where]; std::sscanf(word, "%d:%d%n", &kind, &number, &length) == 2;
           word += *word == ',') {
        arguments.mix.emplace_back(kind, number);
        word += length;
      }
      if (arguments.mix.empty()) throw std::invalid_argument(words[where]);
    } else if (is(at, "--army"))
      for (char* word = words[++at]; *word; word += *word == ',')
        arguments.army.push_back(int(std::strtol(word, &word, 10)));
    else
      throw std::invalid_argument(words[at]);
  }
  return arguments;
}

// Reads an online map from the server's folder, with the catalogue of edition 3 whatever --edition
// says. Throws if the file cannot be read or the map cannot be built.
std::shared_ptr<const battle::LevelMap> onlineMap(const std::string& name) {
  store::Dictionary dictionary("data/main.db", core::edition(3), "en");
  auto file = battle::readLevelFile("server/static/orbek/maps/" + name + ".level");
  if (!file) throw std::runtime_error(file.problem);
  auto level = battle::buildLevelMap(std::make_shared<battle::LevelFile>(std::move(file.value)),
                                     battle::catalogueOf(dictionary));
  if (!level) throw std::runtime_error(level.problem);
  return level.value;
}

// Prints the mistakes in the levels. Returns 0 if there are levels and none has a mistake.
int checkLevels() {
  store::Dictionary dictionary("data/main.db", core::edition(3), "en");
  auto catalogue = battle::catalogueOf(dictionary);
  // Levels from the archive and from both folders are gathered here first, so that one loop below
  // can build and judge them all alike.
  std::vector<battle::Read<battle::LevelFile>> files;
  // The archive serves only as a list of names; shippedLevel() supplies the content. If it cannot
  // be opened, the pointer is null and the loop below does not run.
  zip_t* archive = zip_open("src/levels/levels.zip", ZIP_RDONLY, nullptr);
  for (zip_int64_t at = 0; archive && at < zip_get_num_entries(archive, 0); ++at) {
    std::string name = zip_get_name(archive, zip_uint64_t(at), 0);
    // Cuts the extension off: shippedLevel() is asked for the bare name, as prepare() does with
    // the id of a map.
    name.erase(name.rfind('.'));
    files.push_back(battle::readLevel(shippedLevel(name), name));
  }
  // Nothing was changed, so the archive is closed without writing it.
  if (archive) zip_discard(archive);
  for (const char* folder : {"src/levels", "server/static/orbek/maps"})
    for (const auto& entry : std::filesystem::directory_iterator(folder))
      if (entry.path().extension() == ".level") files.push_back(battle::readLevelFile(entry.path().string()));
  int wrong = 0;
  for (auto& file : files) {
    // Both are copied before file.value is moved away below; the name is still needed for the
    // message.
    std::string name = file.value.name, problem = file.problem;
    // A file that could not be read keeps the problem of the reader. Otherwise the problem of the
    // builder takes its place, and if the map was built, its warnings are joined with semicolons.
    // One level thus gives at most one line and counts once.
    if (file) {
      auto level =
          battle::buildLevelMap(std::make_shared<battle::LevelFile>(std::move(file.value)), catalogue);
      problem = level.problem;
      if (level)
        for (const auto& warning : level.value->warnings) problem += (problem.empty() ? "" : "; ") + warning;
    }
    if (problem.empty()) continue;
    std::fprintf(stderr, "%s: %s\n", name.c_str(), problem.c_str());
    ++wrong;
  }
  std::printf("%zu levels, %d with mistakes\n", files.size(), wrong);
  // No levels at all counts as a failure; otherwise a wrong working folder with empty directories
  // would pass the check.
  return files.empty() ? 1 : wrong;
}

// Places groups of five, then removes units until --mix and --share are met.
void placeArmy(battle::BattleSetup& setup, const Arguments& arguments, const std::vector<int>& ready) {
  auto army = arguments.army;
  // Rounds up to whole groups: for 7 units (7 + 4) / 5 gives 2 groups, thus 10 units, and the loop
  // below removes 3 of them. --army and --mix can be combined, since these groups are added to
  // those of --army.
  for (const auto& [kind, number] : arguments.mix) army.insert(army.end(), std::size_t(number + 4) / 5, kind);
  // The ready-made army is used only if neither --army nor --mix has named a group.
  battle::placeArmy(setup, army.empty() ? ready : army);
  for (const auto& [kind, number] : arguments.mix) {
    // Counts down only for units of this kind, because && does not reach the decrement for others.
    // With 7, the first seven units see 7 to 1 and stay; the eighth sees 0 and goes, as do all
    // after it.
    int left = number;
    std::erase_if(setup.army, [&](const auto& unit) { return unit.kind == kind && left-- <= 0; });
  }
  // Spreads the removals evenly over the army instead of cutting off its end. Each unit adds the
  // share, and a unit stays when the sum reaches 1. With 0.5 the first unit brings it to 0.5 and
  // goes, the second brings it to 1 and stays, and so on. With the default of 1 every unit stays.
  double due = 0;
  std::erase_if(setup.army, [&](const auto&) {
    due += arguments.share;
    // Slightly below 1, because sums of fractions are not exact: ten times 0.1 can end just under
    // 1, and the tenth unit must still stay.
    if (due < 0.999) return true;
    due -= 1;
    return false;
  });
}

// Builds all that a battle needs, in an order that later steps depend on. checkStarts() uses it
// too, so its missions begin just as a fight without options does.
battle::BattleSetup prepare(const Arguments& arguments, const store::Dictionary& dictionary) {
  battle::BattleSetup setup;
  setup.edition = arguments.edition;
  setup.seed = arguments.seed;
  setup.catalogue = battle::catalogueOf(dictionary);
  if (!battle::loadMission(setup, dictionary, arguments.mission, arguments.pack))
    throw std::runtime_error("no such mission");
  // The pack has a table of its own, in which the same number means another mission. loadMission()
  // has refused unknown numbers before this lookup.
  const auto& row = (arguments.pack ? dictionary.pack_missions : dictionary.missions)[arguments.mission];
  // --level replaces only the map. The mission and its ready-made army still come from the row.
  auto file = arguments.level.empty() ? battle::readLevel(shippedLevel(row.map_id), row.map_id)
                                      : battle::readLevelFile(arguments.level);
  if (!file) throw std::runtime_error(file.problem);
  auto level =
      battle::buildLevelMap(std::make_shared<battle::LevelFile>(std::move(file.value)), setup.catalogue);
  if (!level) throw std::runtime_error(level.problem);
  // Warnings do not stop a fight, although checkLevels() counts them as mistakes. They go to
  // stderr, so the line of results on stdout stays easy to read by scripts.
  for (const auto& warning : level.value->warnings) std::fprintf(stderr, "%s\n", warning.c_str());
  setup.level = level.value;
  placeArmy(setup, arguments, row.army);
  // Must come after placeArmy(), so that only the units left by --mix and --share are lined up.
  battle::lineUp(setup);  // the game does the same
  return setup;
}

// Checks that no unit of a ready army is destroyed in the first 3 seconds of a mission. Returns the number of
// missions in which that happens.
int checkStarts() {
  // In milliseconds, like battle.time().
  constexpr double SEEN = 3000;
  int wrong = 0;
  for (const int edition : {1, 2, 3}) {
    const store::Dictionary dictionary("data/main.db", core::edition(edition), "en");
    // Nobody gives orders here: neither a bot nor a march takes part, so the losses come from the
    // starting places alone.
    const auto check = [&](int mission, bool isPacked) {
      Arguments arguments;
      arguments.edition = edition, arguments.mission = mission, arguments.pack = isPacked;
      battle::Battle battle(prepare(arguments, dictionary));
      while (battle.time() < SEEN) battle.step();
      const int fallen = battle.referee().tally().armyLosses;
      if (fallen)
        std::fprintf(stderr, "edition %d, %s %d: %d of the army fall at once\n", edition,
                     isPacked ? "packed mission" : "mission", mission, fallen);
      // Adds 1 for a mission, however many of its units fall.
      wrong += fallen > 0;
    };
    for (const auto& mission : dictionary.missions) check(mission.id, false);
    // The missions of the pack are checked once, with the dictionary of edition 1, and not again
    // for the other editions.
    if (edition == 1)
      for (const auto& mission : dictionary.pack_missions) check(mission.id, true);
  }
  return wrong;
}

// Writes an archive with one text. The date in it is fixed, so equal texts give equal archives.
void writePaths(const battle::LevelMap& level, const battle::PathCacheFile& paths,
                const std::string& folder) {
  // A level named X gives X's archive cacheX.zip with the single entry cacheX.txt. The text must
  // outlive zip_close() below: the last argument of zip_source_buffer() is 0, so libzip neither
  // copies nor frees it, and reads it only when it closes the archive.
  const std::string name = "cache" + level.file->name, text = writePathCache(paths);
  std::filesystem::create_directories(folder);
  // An archive from an earlier run is emptied first, so no old entry can remain in it.
  zip_t* archive = zip_open((folder + "/" + name + ".zip").c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
  zip_source_t* source = archive ? zip_source_buffer(archive, text.data(), text.size(), 0) : nullptr;
  // A failure in any step so far ends up as -1 here, which lets one test below cover them all.
  const auto entry = source ? zip_file_add(archive, (name + ".txt").c_str(), source, 0) : -1;
  // In the DOS format, 33 is month 1 times 32 plus day 1, with year 0: the earliest day it can
  // hold. A plain 0 would mean month 0 and day 0.
  if (entry >= 0) zip_file_set_dostime(archive, zip_uint64_t(entry), 0, 33, 0);
  if (entry < 0 || zip_close(archive) != 0)
    throw std::runtime_error(folder + "/" + name + ".zip cannot be written");
}

// Call it after Record::step() and before the next step of the battle, since it prints the events
// of the last step. The silence is in seconds, battle.time() in milliseconds.
void tell(const battle::Battle& battle, const store::Dictionary& dictionary, double silence) {
  if (silence > 5) std::printf("%6.1f  shots again after %.0f s\n", battle.time() / 1000, silence);
  for (const auto& event : battle.events()) {
    if (auto died = std::get_if<battle::event::UnitDied>(&event))
      if (auto unit = battle.units().find(died->unit))
        std::printf("%6.1f  side %d loses %s at (%d, %d)\n", battle.time() / 1000, int(unit->side),
                    dictionary.units[unit->type->id].name.text.c_str(), unit->cell.x, unit->cell.y);
    if (auto fired = std::get_if<battle::event::ScriptFired>(&event))
      std::printf("%6.1f  event %d\n", battle.time() / 1000, fired->eventId);
    // Hits on other buildings are left out; only bridges are told.
    if (auto hit = std::get_if<battle::event::BuildingStageChanged>(&event))
      if (const auto& house = battle.map().building(hit->building); house.level->isBridge)
        std::printf("%6.1f  the bridge at (%d, %d) %s\n", battle.time() / 1000, house.level->corner.x,
                    house.level->corner.y, house.isDestroyed ? "falls" : "is hit");
  }
  // The remainder falls below the length of one step just once in each minute, so no counter is
  // needed to remember the last report.
  if (std::fmod(battle.time(), 60000) < battle::STEP_MS)
    std::printf("%6.1f  %d own, %d enemy units\n", battle.time() / 1000,
                battle.units().count(battle::Side::own), battle.units().count(battle::Side::enemy));
}

// A unit is "unseen" if the other side does not see it, which shows why a battle could not end by
// fighting alone.
void tellWhoIsLeft(const battle::Battle& battle, const store::Dictionary& dictionary) {
  for (auto side : {battle::Side::own, battle::Side::enemy})
    for (const auto* unit : battle.units().of(side))
      if (unit->alive())
        std::printf("side %d keeps %s at (%d, %d)%s%s\n", int(side),
                    dictionary.units[unit->type->id].name.text.c_str(), unit->cell.x, unit->cell.y,
                    unit->building ? " in a building" : "",
                    battle.vision().shows(battle::other(side), *unit) ? "" : ", unseen");
}

// Returns whether the player has won.
bool fight(const battle::BattleSetup& setup, const Arguments& arguments,
           const store::Dictionary& dictionary) {
  // Battle, bot and statistics are new for each call, so nothing but the setup passes from one
  // battle to the next.
  battle::Battle battle(setup);
  battle::MissionBot commander(battle::Side::own, battle::Controller::local, arguments.help ? 1 : 0);
  if (arguments.forgets) commander.forgetMap();
  // Must exist before the first step, because its constructor counts both armies as they stand at
  // the start.
  Record record(battle, dictionary);
  if (!arguments.march.empty()) march(battle, arguments.march);
  TaughtPlayer player;
  Overlaps overlaps;
  // A battle that reaches the limit is not over, and its line begins with "open". The default of
  // 40 minutes is 2,400,000 ms.
  while (!battle.over() && battle.time() < arguments.minutes * 60000) {
    // True at time 0 and then once every 30 seconds. The target is worked out anew each time, so
    // units that came later are sent too, and the aim follows the battle.
    if (arguments.lazy && std::fmod(battle.time(), 30000) < battle::STEP_MS)
      march(battle, {hurriedTap(battle)});
    if (arguments.taught) player.step(battle);
    if (!arguments.idle) commander.step(battle);
    battle.step();
    const double silence = record.step(battle);
    if (arguments.tell) tell(battle, dictionary, silence);
    if (arguments.crowd) overlaps.step(battle);
  }
  if (arguments.tell) tellWhoIsLeft(battle, dictionary);
  // The numbers of --crowd join the same line, so there is still one line for each battle.
  std::puts((record.line(battle) + (arguments.crowd ? " " + overlaps.line() : "")).c_str());
  return battle.referee().outcome().won;
}

}

int main(int count, char** words) {
  Arguments arguments;
  // Bad arguments get the usage text, while problems during the work below get only their own
  // message. Both return 2.
  try {
    arguments = read(count, words);
  } catch (const std::exception&) {
    std::fputs(USAGE, stderr);
    return 2;
  }
  try {
    // The two counts are added before the test, so both checks run even if one has found mistakes.
    // The sum is not returned itself, since many systems keep only eight bits of an exit code, and
    // 256 would look like 0.
    if (arguments.levels) return checkLevels() + checkStarts() ? 1 : 0;
    // Comes before the dictionary and the mission are loaded, as an online map needs neither
    // --mission nor --edition.
    if (!arguments.map.empty()) {
      const auto level = onlineMap(arguments.map);
      writePaths(*level, battle::prepareZonePaths(*level, arguments.seed), arguments.paths);
      return 0;
    }
    const store::Dictionary dictionary("data/main.db", core::edition(arguments.edition), "en");
    battle::BattleSetup setup = prepare(arguments, dictionary);
    if (!arguments.paths.empty()) {
      // This battle never makes a step. It is built only because it knows the paths of the
      // mission's script.
      const battle::Battle battle(setup);
      writePaths(battle.map().level(), battle.eventPaths(), arguments.paths);
      return 0;
    }
    bool isWon = true;
    // The setup is prepared once; only its seed changes between battles. &= does not stop at a
    // defeat, so all battles are fought, and a single one that is not won makes the exit code 1.
    for (int left = arguments.battles; left > 0; --left, ++setup.seed)
      isWon &= fight(setup, arguments, dictionary);
    return isWon ? 0 : 1;
  } catch (const std::exception& problem) {
    std::fprintf(stderr, "fight: %s\n", problem.what());
    return 2;
  }
}
