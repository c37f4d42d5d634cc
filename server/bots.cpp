#include "server/bots.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <span>

#include "core/constants.h"
#include "core/kinds.h"
#include "core/skills.h"
#include "core/tuning.h"
#include "server/dice.h"
#include "server/schedule.h"

namespace server {

namespace {

constexpr int GENERAL_SKILLS = int(core::SKILLS.size());

struct Name {
  std::string_view name, flag;
};
constexpr Name NAMES[BOT_COUNT] = {
    {"Falcon", "us"},      {"Marek77", "pl"},     {"Sergej", "ru"},        {"Iron Fox", "gb"},
    {"Otto K.", "de"},     {"Nadia", "ua"},       {"Bastion", "fr"},       {"El Zorro", "es"},
    {"Old Badger", "gb"},  {"Kowalski", "pl"},    {"Tundra", "fi"},        {"Paolo", "it"},
    {"Steppe Wind", "kz"}, {"Grizzly", "ca"},     {"Lena", "de"},          {"Viktor 42", "ru"},
    {"Janos", "hu"},       {"Red Kite", "us"},    {"Emre", "tr"},          {"Tulip", "nl"},
    {"Svejk", "cz"},       {"Captain Joe", "us"}, {"Misha", "by"},         {"Night Owl", "se"},
    {"Duarte", "pt"},      {"Thunder", "us"},     {"Alpen", "at"},         {"Wolfpack", "de"},
    {"Zoya", "ru"},        {"Hussar", "pl"},      {"Bluebird", "fr"},      {"Stone", "no"},
    {"Rafa", "br"},        {"Pathfinder", "au"},  {"Katya", "ru"},         {"Mortar Mike", "us"},
    {"Greta", "dk"},       {"Ural", "ru"},        {"Lorenzo", "it"},       {"Sapper", "gb"},
    {"Big Ben", "gb"},     {"Anton", "bg"},       {"Desert Rat", "nz"},    {"Milan", "rs"},
    {"Hedgehog", "de"},    {"Baltic", "lv"},      {"Quartermaster", "us"}, {"Ivo", "hr"},
    {"Snowdrop", "ee"},    {"Rook", "in"},        {"Sarge", "us"},         {"Petr", "cz"},
    {"Lotus", "jp"},       {"Boris", "ru"},       {"Amber", "lt"},         {"Kestrel", "ie"},
    {"Nico", "be"},        {"Carpathian", "ro"},  {"Recruit 9", "us"},     {"Heron", "ch"}};

struct Kind {
  int id = 0, type = 0, mount = 0;  // mount of the gun: 0 none, 1 fixed, 2 in a turret
  double worth = 0;                 // combat value, computed by kinds()
  bool isAssaultGun = false;        // a vehicle with a fixed gun and a short range
  bool isFighter = false;           // has a combat value of its own: no plane, no unarmed vehicle

  double differsFrom(const Kind& other) const {
    const double share = std::abs(std::log((worth + 1) / (other.worth + 1)));
    return share + (type != other.type) * 0.3 + (mount != other.mount) * 0.3;
  }
};

}

Bot bot(int number) {
  number = std::clamp(number, 0, BOT_COUNT - 1);
  engine::Random dice = diceFor(number * 1'000'003 + 7);
  const Name& name = NAMES[number];
  constexpr int STARS_LIMIT = 100;  // all bots have fewer stars
  return {name.name,         name.flag,          dice.whole(1, 3),
          dice.whole(1, 20), dice.whole(35, 68), number * STARS_LIMIT / BOT_COUNT};
}

namespace {

int winsOfDay(const Bot& bot, int number, std::int64_t day) {
  engine::Random dice = diceFor(day * 1'000'003 + number);
  return dice.whole(0, 12) * bot.winPercentage / 60;
}
}

int winsBetween(const Bot& bot, int number, std::int64_t from, std::int64_t to) {
  std::int64_t sum = 0;  // victories × seconds
  for (std::int64_t day = from / DAY; day * DAY < to; ++day)
    sum += winsOfDay(bot, number, day) * (std::min(to, (day + 1) * DAY) - std::max(from, day * DAY));
  return int(sum / DAY);
}

int winsOf(const Bot& bot, int number, Period period, std::int64_t now) {
  // During the battle of the best, the list of this battle shows a bot's victories since midnight. The
  // leaderboard of the day must not show fewer.
  const bool isCompared = warAt(now).kind == Contest::best;
  const int sinceMidnight = isCompared ? winsBetween(bot, number, now / DAY * DAY, now) : 0;
  const std::int64_t month = startOfMonth(now);
  // Most bots begin their day up to 11 hours before midnight. So the leaderboard of a new day already contains
  // victories.
  now += number % 12 * HOUR;
  const std::int64_t today = now / DAY;
  const auto ofDay = [&](std::int64_t day) { return winsOfDay(bot, number, day); };
  const int soFar = int(ofDay(today) * (now % DAY) / DAY);
  if (period == Period::day) return std::max(soFar, sinceMidnight);
  if (period == Period::month) {
    int sum = soFar;
    for (std::int64_t day = month / DAY; day < today; ++day) sum += ofDay(day);
    return sum;
  }
  // A bot's victories of all time are more than those of any month, and never decrease. They grow slowly, so
  // that new players can overtake the bots.
  constexpr std::int64_t FIRST_DAY = 20'800;
  return 100 + 4 * bot.winPercentage + 7 * number + int(std::max<std::int64_t>(today - FIRST_DAY, 0) / 2);
}

namespace {

bool isPlane(const Kind& kind) { return core::familyOf(kind.type) == core::Family::aircraft; }

// `which`: a WHERE clause. Empty: all kinds.
std::vector<Kind> kinds(ServerDatabase& db, std::string_view which = {}, const auto&... values) {
  // A vehicle with a longer range than ASSAULT_GUN_RANGE fires from afar, so it is no assault gun.
  constexpr int HEAVY_VEHICLE = 13, ASSAULT_GUN_RANGE = 650;
  constexpr double ASSAULT_GUN = 0.8, HEAVY_ASSAULT_GUN = 0.7;  // factors for the combat value
  // Unarmed vehicles take zones faster than tanks. With this combat value, an army wins about as often with them as
  // without them. It is more than half of a light tank's, so that the bot gets a tank even for a single truck.
  constexpr double UNARMED_VEHICLE = 3100;
  // A longer range than 900 counts as 900, because no unit sees that far by itself.
  constexpr std::string_view FIGURES =
      R"(SELECT id, type, gun_type, hp * (1 + armor / 250.0) *
           max(coalesce(1.0 * blow * reach * reach / nullif(fire_delay, 0), 0),
               coalesce(1.0 * machine_gun_damage * machine_gun_distance * machine_gun_distance /
                          nullif(machine_gun_fire_delay, 0), 0)),
           fire_distance
         FROM (SELECT *, min(fire_distance, 900) AS reach, min(fire_damage, 1600) AS blow FROM units) )";
  std::vector<Kind> found;
  db.dictionary.each(
      std::string(FIGURES).append(which),
      [&](const store::Statement& row) {
        Kind kind{int(row.integer(0)), int(row.integer(1)), int(row.integer(2)),
                  std::sqrt(std::max(0., row.real(3)))};
        kind.isAssaultGun = core::familyOf(kind.type) == core::Family::vehicle && kind.mount == 1 &&
                            row.real(4) <= ASSAULT_GUN_RANGE;
        if (kind.isAssaultGun) kind.worth *= kind.type == HEAVY_VEHICLE ? HEAVY_ASSAULT_GUN : ASSAULT_GUN;
        kind.isFighter = kind.worth > 0 && !isPlane(kind);
        if (kind.worth == 0 && core::familyOf(kind.type) == core::Family::vehicle)
          kind.worth = UNARMED_VEHICLE;
        found.push_back(kind);
      },
      values...);
  return found;
}

// Returns a kind without a combat value if the dictionary doesn't have the unit.
Kind kindOf(int unit, const std::vector<Kind>& all) {
  const auto found = std::ranges::find(all, unit, &Kind::id);
  return found != all.end() ? *found : Kind{.id = unit};
}

// The combat value of a player's unit when the bot's army is chosen.
double valueOf(const Kind& kind) {
  constexpr double PLACEMENT_FACTOR = 0.85;  // few players place assault guns well
  return kind.isAssaultGun ? kind.worth * PLACEMENT_FACTOR : kind.worth;
}

// Picks one of the kinds that are most similar to the model.
Kind kindAgainst(const Kind& model, const std::vector<Kind>& available, engine::Random& dice) {
  constexpr int CANDIDATES = 3;
  constexpr double TOLERANCE = 0.15;
  std::vector<Kind> alike;
  std::ranges::copy_if(available, std::back_inserter(alike), [&](const Kind& kind) {
    return core::familyOf(kind.type) == core::familyOf(model.type);
  });
  if (alike.empty()) return model;
  Kind wanted = model;
  wanted.worth = valueOf(model);
  std::ranges::stable_sort(alike, {}, [&](const Kind& kind) { return kind.differsFrom(wanted); });
  alike.resize(std::min<std::size_t>(alike.size(), CANDIDATES));
  const double most = alike.front().differsFrom(wanted) + TOLERANCE;
  std::erase_if(alike, [&](const Kind& kind) { return kind.differsFrom(wanted) > most; });
  return dice.pick(alike);
}

// The combat value of the army's ground units.
double worthOf(const api::Army& army, const std::vector<Kind>& all) {
  double worth = 0;
  for (const api::ArmyEntry& entry : army)
    if (const Kind kind = kindOf(entry.unit, all); !isPlane(kind)) worth += kind.worth;
  return worth;
}

api::Army squadsOf(std::span<const int> kinds) {
  api::Army army;
  for (std::size_t i = 0; i < kinds.size(); ++i)
    army.insert(army.end(), core::GROUP_SIZE, {int(i) + 1, kinds[i], true, 1, 1});
  return army;
}

// Returns the combat value of the bot's army, divided by that of the player's army. For beginners, the result
// is 1 in the first battle, grows with each victory, and falls with each defeat. Later, the player's army is
// compared with the ready army that the game offers at the same headquarters level. If the player's army is
// stronger than the ready army, the bot is a little weaker than the player, so that better units are an
// advantage. If the player's army is weaker, the bot is a little stronger than the player.
double shareAgainst(const api::Army& army, int headquarters, int lead, const std::vector<Kind>& all) {
  constexpr double ADAPTATION = 0.10, GROWTH_PER_VICTORY = 1.15;
  constexpr int LARGEST_LEAD = 2;
  if (headquarters < core::EXPERIENCED_LEVEL)
    return std::pow(GROWTH_PER_VICTORY, std::clamp(lead, -LARGEST_LEAD, LARGEST_LEAD));
  const double own = worthOf(army, all), usual = worthOf(squadsOf(core::baseArmy(headquarters).units), all);
  return own > 0 ? std::pow(usual / own, ADAPTATION) : 1;
}

// Replaces transport planes by the units that they drop.
api::Army unloaded(ServerDatabase& db, const api::Army& army) {
  api::Army all;
  for (const api::ArmyEntry& entry : army) {
    const std::size_t before = all.size();
    db.dictionary.each(
        "SELECT value FROM units, json_each(passengers) WHERE units.id = ? AND units.type BETWEEN 40 AND 49",
        [&](const store::Statement& row) {
          all.push_back(entry);
          all.back().unit = int(row.integer(0));
        },
        entry.unit);
    if (all.size() == before) all.push_back(entry);
  }
  return all;
}

// The general's skill points without those of the gadgets. Otherwise a bot would get as strong as the gadgets make
// the player, who uses them up.
std::array<int, GENERAL_SKILLS> ownSkills(ServerDatabase& db, const api::BattleGeneral& general) {
  std::array<int, GENERAL_SKILLS> points{};
  for (std::size_t i = 0; i < general.skills.size() && i < points.size(); ++i)
    points[i] = std::clamp(general.skills[i], -1000, 1000);
  for (const int gadget : general.gadgets)
    db.dictionary.each(
        R"(SELECT json_extract(value, '$[0]'), json_extract(value, '$[1]') FROM gadgets, json_each(influence)
           WHERE gadgets.id = ? AND unit_influence = 0)",
        [&](const store::Statement& row) {
          points.at(std::size_t(row.integer(0) - 1)) -= int(row.integer(1));
        },
        gadget);
  return points;
}

}

api::Army armyAgainst(ServerDatabase& db, const api::Army& given, int headquarters, int party,
                      engine::Random& dice, int lead) {
  api::Army army = unloaded(db, given);
  // The bot can have vehicles of the types 11 to 13 with a gun, infantry (21 to 23) and artillery (31 to 33).
  const std::vector<Kind> all = kinds(db), available = kinds(db, R"(WHERE country = ?
      AND ((type IN (11, 12, 13) AND fire_damage > 0) OR type BETWEEN 21 AND 33))",
                                                             party);
  // In wars and challenges, players can leave the free squads at home. One soldier with twenty planes would meet a
  // single enemy, and three ambulances would take all zones before their enemies come. So if at least half of an army
  // are such units, and the others are few, it counts as much as the free squads. With more others it doesn't:
  // light tanks win easily against these slow squads, and three tanks with a plane would hardly ever win.
  const auto fighters = std::ranges::count_if(
      army, [&](const api::ArmyEntry& entry) { return kindOf(entry.unit, all).isFighter; });
  const api::Army free =
      squadsOf(std::span(core::FREE_GROUPS).first(std::size_t(core::freeGroups(headquarters))));
  if (2 * fighters <= std::ssize(army) && fighters < std::ssize(free) / 2 &&
      worthOf(army, all) < worthOf(free, all))
    army = free;
  const double share = shareAgainst(army, headquarters, lead, all);

  struct Group {
    Kind strongest;              // the strongest kind in the player's group
    std::optional<Kind> chosen;  // the kind that the bot has in this group
    double owed = 0;             // combat value that the bot's group still lacks
  };
  std::map<int, Group> groups;
  std::vector<std::pair<Kind, api::ArmyEntry>> opposed;  // the player's army without aircraft
  for (const api::ArmyEntry& entry : army) {
    const Kind own = kindOf(entry.unit, all);
    if (isPlane(own)) continue;
    opposed.emplace_back(own, entry);
    Group& group = groups[entry.group];
    if (group.strongest.id == 0 || own.worth > group.strongest.worth) group.strongest = own;
  }

  api::Army answer;
  for (const auto& [own, entry] : opposed) {
    Group& group = groups[entry.group];
    if (!group.chosen) group.chosen = kindAgainst(group.strongest, available, dice);
    const Kind& kind = *group.chosen;
    const double worth = kind.worth > 0 ? kind.worth : 1;
    for (group.owed += share * (kind.worth > 0 ? valueOf(own) : 1); group.owed > worth / 2;
         group.owed -= worth)
      answer.push_back({entry.group, kind.id, entry.isAuto, dice.whole(1, api::ARMY_FIELD),
                        dice.whole(1, api::ARMY_FIELD)});
  }
  // Against a single weak unit, the loop above may choose none. But the client accepts no opponent without an
  // army.
  if (answer.empty() && !available.empty())
    answer.push_back({.unit = std::ranges::min(available, {}, &Kind::worth).id, .isAuto = true});
  return answer;
}

api::BattleGeneral generalAgainst(ServerDatabase& db, const api::BattleGeneral& general,
                                  engine::Random& dice) {
  int points = 0;
  double added = 0;  // sum of the skills' bonuses, in per cent; a bonus of one plane counts as 1 %
  const auto skillsOfPlayer = ownSkills(db, general);
  for (std::size_t i = 0; i < skillsOfPlayer.size(); ++i) {
    const int own = std::max(skillsOfPlayer[i], 0);
    points += own;
    added += own * core::SKILLS[i].rate;
  }

  std::string columns = "id";
  for (int i = 1; i <= GENERAL_SKILLS; ++i) columns += ", skill_" + std::to_string(i);
  std::vector<std::vector<int>> all;
  db.dictionary.each(
      "SELECT " + columns + " FROM generals WHERE type = 1 AND skill_13 + skill_14 + skill_15 + skill_16 = 0",
      [&](const store::Statement& row) {
        auto& values = all.emplace_back();
        for (int i = 0; i <= GENERAL_SKILLS; ++i) values.push_back(int(row.integer(i)));
      });
  std::vector<int> skills(GENERAL_SKILLS);
  int id = 1;
  if (!all.empty()) {
    const std::vector<int>& chosen = dice.pick(all);
    id = chosen.front();
    const int known = std::max(
        1, int(std::count_if(chosen.begin() + 1, chosen.end(), [](int skill) { return skill > 0; })));
    // Each skill of the bot's general gets an equal share of `points`. But one point adds 0.1 % in some
    // skills and 30 % in others. So each skill's bonus is limited to an equal share of `added`, the sum of
    // the player's bonuses. Each skill gets at least 1 point, even above this limit.
    for (std::size_t i = 0; i < GENERAL_SKILLS; ++i)
      if (chosen[i + 1] > 0)
        skills[i] = std::max(1, std::min(points / known, int(added / known / core::SKILLS[i].rate)));
  }
  return {.id = id, .level = std::clamp(general.level, 1, 100), .skills = skills};
}

}
