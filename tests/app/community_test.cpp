// Tests whether the server gives each earned prize exactly once. The test simulates many players for some
// weeks: they fight online battles, join clans and collect prizes. Some players stop playing. 2 % of the
// requests get lost or get no answer, and some arrive twice. Now and then the server restarts or crashes. The
// test itself computes which prizes the players have earned, and compares them with those from the server.
//   PLAYERS=1000 WEEKS=8 build/bin/test_app --gtest_filter='PlayerPrizes.*'     takes some minutes
#include <gtest/gtest.h>

#include <bit>
#include <cstdlib>

#include "clans/award_claims.h"
#include "player/player.h"
#include "server/actions.h"
#include "server/clan_scores.h"
#include "server/clans.h"
#include "server/profiles.h"
#include "store/dictionary.h"

namespace {

using server::DAY, server::json, server::War, server::Contest;

constexpr std::int64_t HOUR = 3600, MONDAY = 2'800 * 7 * DAY - 3 * DAY;

int setting(const char* name, int usual) {
  const char* value = std::getenv(name);
  return value ? std::atoi(value) : usual;
}

struct Battle {
  std::int64_t id = 0, made = 0, opponent = 0;  // `opponent`: challenged in the cup; 0: nobody
  std::int64_t war = 0, clan = 0;               // `war`: the war that the battle counts for; 0: none
};
struct Won : Battle {
  std::int64_t ended = 0;
  std::array<int, 3> kills{};
  int allKills() const { return kills[0] + kills[1] + kills[2]; }
  std::int64_t points() const { return 10 + std::min(allKills(), 50) / 5; }
};
using Awards = std::vector<std::pair<int, int>>;  // Contest and place

struct Person {
  std::int64_t id = 0, last = 0;  // `last`: when the player stops playing
  int strength = 1, battles = 0;  // `battles`: how many more the player fights in this visit
  std::int64_t serialNumber = 0, opponent = 0, quarrelled = -30 * DAY;
  // What the player has received.
  std::set<std::int64_t> parcels;
  std::int64_t cup = 0, cupStages = 0, dailyAward = -DAY, dailyBonus = -2 * DAY, premium = 0;
  Awards awards;
  std::map<std::int64_t, int> stages;    // by cup: number of rewarded stages
  std::set<std::int64_t> asked, quests;  // ids of quests; `asked`: reward requested, `quests`: received
  // What the player has won, and the prizes that they have earned.
  std::vector<Won> wins;
  Awards due;
  std::map<std::int64_t, int> stagesDue;
};

class Community {
 public:
  Community(int players, int weeks) : end(MONDAY + weeks * 7 * DAY) {
    std::filesystem::remove_all(folder);
    open(folder / "0");
    for (War war = server::warAt(MONDAY); war.end <= end; war = server::warOf(war.id + 1))
      at(war.end, [this, war] { close(war); });
    for (std::int64_t monday = MONDAY; monday < end; monday += 7 * DAY)
      at(monday + 2 * DAY + 12 * HOUR, [this] { awaitCup(server::weekOf(now)); });
    for (std::int64_t time = MONDAY; time < end; time += dice.whole(10, 60) * HOUR)
      at(time, [this] { restart(); });
    for (int i = 0; i < players; ++i)
      at(MONDAY + std::int64_t(dice.share() * dice.share() * double(end - MONDAY)), [this] { enrol(); });
  }
  ~Community() {
    db.reset();
    std::filesystem::remove_all(folder);
  }

  void live() {
    while (!plan.empty() && plan.begin()->first <= end) {
      const auto next = plan.extract(plan.begin());
      now = next.key();
      next.mapped()();
    }
    isCalm = true;
    // At the second date, the last cup is over if it has at most 7 stages.
    for (const std::int64_t time : {end, end + 2 * DAY + HOUR}) {
      now = time;
      ask(people.begin()->second, "launch");  // a request makes the server close what has ended
    }
    if (lastCup.first && lastCup.second <= now) closeCup(lastCup.first);
    for (auto& [id, person] : people) {
      const bool isHere = person.last > now;
      if (isHere) collect(person);
      Awards given;
      db->each(
          "SELECT battle_type, place FROM awards WHERE player = ? ORDER BY id",
          [&](const store::Statement& row) { given.emplace_back(row.integer(0), row.integer(1)); }, id);
      // The awards can be in different orders if a cup and a war have ended at the same midnight.
      Awards paid = given, earned = person.due;
      std::ranges::sort(paid), std::ranges::sort(earned);
      EXPECT_EQ(paid, earned) << "player " << id;
      if (!isHere) given.resize(std::min(given.size(), person.awards.size()));
      EXPECT_EQ(person.awards, given) << "player " << id;
      const auto tasks = std::size_t(db->number("SELECT count(*) FROM quest_prizes WHERE player = ?", id));
      EXPECT_TRUE(person.quests.size() == tasks || !isHere)
          << "the player didn't receive the rewards of all tasks";
      for (const auto& [cup, due] : person.stagesDue)
        EXPECT_TRUE(person.stages[cup] == due || (!isHere && person.stages[cup] < due))
            << id << " was paid " << person.stages[cup] << " of " << due << " stages of cup " << cup;
    }
  }
  std::string report() const {
    std::size_t wins = 0, awards = 0, quests = 0, stages = 0;
    for (const auto& [id, person] : people) {
      wins += person.wins.size(), awards += person.awards.size(), quests += person.quests.size();
      for (const auto& [cup, number] : person.stages) stages += std::size_t(number);
    }
    return std::to_string(requests) + " requests, " + std::to_string(restarts) + " restarts, " +
           std::to_string(wins) + " victories, " + std::to_string(met) + " battles of two, " +
           std::to_string(awards) + " awards, " + std::to_string(stages) + " stages of cups, " +
           std::to_string(quests) + " tasks paid";
  }

 private:
  // --- time, server and network
  void at(std::int64_t time, std::function<void()> what) { plan.emplace(time, std::move(what)); }

  void open(const std::filesystem::path& place) {
    std::filesystem::create_directories(place);
    db =
        std::make_unique<server::ServerDatabase>(place / "server.db", [this] { return now; }, "data/main.db");
    db->database.run("PRAGMA synchronous = OFF");  // safe: the test simulates no power failure
  }
  void restart() {
    ++restarts;
    if (dice.percent(50)) db.reset();
    const auto killed = folder / std::to_string(restarts - 1), next = folder / std::to_string(restarts);
    std::filesystem::copy(killed, next);  // if `db` is open: the files as after a crash
    std::filesystem::remove(next / "server.db-shm");
    db.reset();
    std::filesystem::remove_all(killed);
    open(next);
  }

  static bool isLost(const json& answer) { return answer == "lost"; }
  static std::int64_t numberOf(const json& answer, const char* name) {
    return answer.contains(name) && answer[name].is_number() ? answer[name].get<std::int64_t>() : 0;
  }
  static std::string text(std::int64_t number) { return std::to_string(number); }

  json ask(Person& person, const char* action, net::FormFields fields = {}, bool* hasArrived = nullptr) {
    ++requests;
    std::vector<std::int64_t> stored(person.parcels.begin(), person.parcels.end());
    if (stored.size() > 10) stored.erase(stored.begin(), stored.end() - 10);
    fields.insert({{"username", "Player " + text(person.id)},
                   {"game_party", text(1 + person.id % 3)},
                   {"country", "PL"},
                   {std::string(net::PARCELS), json(stored).dump()}});
    const bool isLost = !isCalm && dice.percent(2), arrives = !isLost || dice.percent(50);
    if (hasArrived) *hasArrived = arrives;
    if (!arrives) return "lost";
    fields["auth_hash"] = text(++person.serialNumber);
    const server::Request request{action, person.id, fields, person.serialNumber};
    const json answer = server::dispatch(*db, request);
    if (dice.percent(1)) {  // the request arrives twice
      const json again = server::dispatch(*db, request);
      EXPECT_TRUE(again == answer || again.contains("refused")) << action;
    }
    return isLost ? json("lost") : answer;
  }
  // Repeats the request until it is answered.
  json askOn(Person& person, const char* action, const net::FormFields& fields = {}) {
    for (;;)
      if (json answer = ask(person, action, fields); !isLost(answer)) return answer;
  }
  // Sends the report every minute until the server answers. Calls `arrived` once: when the report has reached
  // the server for the first time.
  void report(Person& person, const char* action, const net::FormFields& fields,
              std::function<void()> arrived) {
    bool hasArrived = false;
    const bool isHeard = !isLost(ask(person, action, fields, &hasArrived));
    if (hasArrived && arrived) arrived(), arrived = nullptr;
    if (!isHeard) at(now + 60, [=, this, &person] { report(person, action, fields, arrived); });
  }

  // --- visits and prizes
  void enrol() {
    const std::int64_t id = server::dispatch(*db, {"registerUser", 0, {}})["id"];
    Person& person = people[id];
    person.id = id;
    person.last = dice.percent(30) ? now + std::int64_t(dice.share() * 30 * double(DAY)) : end + DAY;
    person.strength = dice.whole(1, 8);
    visit(person);
  }

  void visit(Person& person) {
    if (now >= person.last) return;
    const std::int64_t hour = 17 * HOUR + person.id % 12 * HOUR;  // 17:00 in the player's time zone, as UTC
    const std::int64_t days = dice.percent(85) ? 1 : dice.whole(2, 6);
    at((now / DAY + days) * DAY + hour % DAY + dice.whole(0, 3 * int(HOUR)),
       [this, &person] { visit(person); });
    collect(person);
    if (dice.percent(60)) ask(person, "joinTournament", {{"tournamentID", "1"}});
    belong(person);
    person.battles = dice.whole(0, 6);
    play(person);
  }

  // Compares the server's data about the player with the test's, and collects prizes.
  void collect(Person& person) {
    const json data = ask(person, "getMyData");
    if (isLost(data)) return;
    ASSERT_EQ(data["online_wins"], person.wins.size()) << person.id;
    EXPECT_EQ(data["today_wins"], std::ranges::count_if(person.wins, [this](const Won& won) {
                return won.ended / DAY == now / DAY;
              }));
    EXPECT_EQ(numberOf(data, "premium_end"), person.premium > now ? person.premium : 0);
    person.opponent = numberOf(data, "opponent_id");
    takeAwards(person);
    takeStages(person, data);
    takeQuests(person);
    takeDaily(person, "getDailyReward", person.dailyAward, 20 * HOUR);
    takeDaily(person, "getDailyBonus", person.dailyBonus, DAY + 1);
  }

  // Notes that the goods in an answer have arrived. False: there are none, or they had arrived before.
  bool store(Person& person, const json& answer) {
    return answer.is_object() && answer.value("result", 0) == 1 &&
           person.parcels.insert(answer["parcel"].get<std::int64_t>()).second;
  }

  void takeAwards(Person& person) {
    for (;;) {
      const json waiting = ask(person, "checkRewardsNew");
      if (isLost(waiting) || !waiting.contains("rewards") || waiting["rewards"].empty()) return;
      const json given = ask(person, "getRewardNew");
      if (isLost(given)) return;
      EXPECT_TRUE(store(person, given)) << "a listed award wasn't given, or was given twice";
      person.awards.emplace_back(numberOf(waiting, "battle_type"), numberOf(waiting, "clan_place"));
    }
  }

  // The game's own code decides which stages of a cup are rewarded.
  void takeStages(Person& person, const json& data) {
    game.setSetting("id", person.id);
    game.setSetting("tournament_id", data["tournament_id"]);
    game.setSetting("last_tournament_id", person.cup);
    game.setSetting("tournament_round_award", person.cupStages);
    while (data["tournament_active"] > 1 || person.cup) {
      const json record = ask(person, "getTournamentInfo");
      api::GetTournamentInfo::Answer cup;
      if (isLost(record) || record.contains("refused")) return;
      ASSERT_EQ(api::read(record, cup), "");
      const int stage = clans::AwardClaims::takeStage(game, cup);
      person.cup = game.getSetting("last_tournament_id");
      person.cupStages = game.getSetting("tournament_round_award");
      if (!stage) return;
      ++person.stages[person.cup];
    }
  }

  int reached(const Person& person, std::int64_t quest) const {
    int done = 0;
    for (const Won& one : person.wins)
      if (one.ended / DAY == quest / 10) done += quest % 10 == 1 ? 1 : one.kills[std::size_t(quest % 10 - 2)];
    return done;
  }
  void takeQuests(Person& person) {
    const json quests = ask(person, "getMyQuests");
    if (isLost(quests)) return;
    std::set<std::int64_t> listed;
    for (const json& quest : quests) {
      const std::int64_t id = quest["id"];
      const int count = quest["mission_count"], done = reached(person, id);
      wanted[id] = count;
      listed.insert(id);
      const bool isAsked = person.asked.contains(id);  // since then, a dispute may have undone a victory
      EXPECT_TRUE(isAsked || quest["mission_count_current"] == std::min(done, count)) << person.id;
      if (quest["mission_count_current"] < count) continue;
      person.asked.insert(id);
      const json given = ask(person, "getQuestReward", {{"quest_id", text(id)}});
      if (isLost(given)) continue;
      EXPECT_EQ(numberOf(given, "result"), 1);
      const bool isNew = store(person, given);
      EXPECT_TRUE(!isNew || person.quests.insert(id).second) << "a task was rewarded twice";
    }
    for (const std::int64_t day : {now / DAY - 1, now / DAY})
      for (std::int64_t id = day * 10 + 1; id <= day * 10 + 3; ++id)
        if (wanted.contains(id) && reached(person, id) >= wanted[id]) {
          EXPECT_TRUE(listed.contains(id) || person.quests.contains(id))
              << "a finished task was never rewarded";
        }
  }

  void takeDaily(Person& person, const char* action, std::int64_t& taken, std::int64_t apart) {
    bool hasArrived = false;
    const bool isDue = now - taken >= apart;
    json given = ask(person, action, {}, &hasArrived);
    if (!hasArrived) return;
    if (isDue) taken = now;
    if (isLost(given)) given = askOn(person, action);
    EXPECT_EQ(store(person, given), isDue) << action;
  }

  // --- clans
  std::int64_t clanOf(const Person& person) { return server::membershipOf(*db, person.id).clan; }
  void belong(Person& person) {
    const server::Membership membership = server::membershipOf(*db, person.id);
    if (membership.post != server::Post::member) {
      std::vector<std::int64_t> asking;
      db->each(
          "SELECT player FROM applicants WHERE clan = ?",
          [&](const store::Statement& row) { asking.push_back(row.integer(0)); }, membership.clan);
      for (const std::int64_t one : asking) ask(person, "acceptClanMember", {{"member_id", text(one)}});
    }
    if (membership.clan && !dice.percent(4)) return;
    if (dice.percent(10)) {
      ask(person, "newClan",
          {{"flag", "5"}, {"name", "Clan " + text(person.id) + " " + text(now % 100'000)}});
    } else {
      const std::int64_t last = db->number("SELECT max(id) FROM clans");
      ask(person, "changeClanNew", {{"clan_id", text(dice.whole(1, int(last)))}});
    }
    if (dice.percent(10)) {
      bool hasArrived = false;
      json given = ask(person, "getPremium", {{"days", "7"}}, &hasArrived);
      if (hasArrived) person.premium = std::max(person.premium, now) + 7 * DAY;
      if (hasArrived && isLost(given)) given = askOn(person, "getPremium", {{"days", "7"}});
      EXPECT_EQ(store(person, given), hasArrived);
    }
  }

  // --- battles
  void play(Person& person) {
    if (person.battles-- > 0)
      search(person, 1);
    else
      collect(person);
  }

  void search(Person& person, int attempt) {
    std::string army = "{1,5,1,1,1}";
    for (int i = 1; i < person.strength; ++i) army += ",{1,5,1,1,1}";
    const War war = server::warAt(now);
    const std::int64_t clan = clanOf(person), target = dice.percent(70) ? person.opponent : 0;
    const int wish = !clan ? 0 : war.isOfClans() ? dice.whole(0, 1) : war.kind == Contest::leadersWar ? 2 : 0;
    const json found =
        ask(person, "findOpponent",
            {{"army", army}, {"try", text(attempt)}, {"is_war", text(wish)}, {"target_id", text(target)}});
    if (isLost(found)) return at(now + 30, [=, this, &person] { search(person, attempt + 1); });
    ASSERT_TRUE(found.contains("request_id")) << found;
    Battle battle{.id = found["request_id"], .made = now, .opponent = target, .clan = clan};
    if (!target && (wish || war.kind == Contest::best)) battle.war = war.id;
    if (numberOf(found, "fake_battle")) return fight({{&person, battle}}, battle.id);
    if (!numberOf(found, "is_server")) {
      const auto host = hosts.extract(battle.id);
      if (host) return ++met, fight({host.mapped(), {&person, battle}}, battle.id);
    } else {
      hosts[battle.id] = {&person, battle};
    }
    at(now + 30, [=, this, &person] {
      if (!numberOf(found, "is_server") || hosts.erase(battle.id)) search(person, attempt + 1);
    });
  }

  using Side = std::pair<Person*, Battle>;
  void fight(const std::vector<Side>& sides, std::int64_t id) {
    bool isHunt = false;
    for (const Side& side : sides) {
      const json record = askOn(*side.first, "getBattleData", {{"battle_id", text(id)}});
      ASSERT_TRUE(record.contains("game_type")) << record;
      isHunt = record["game_type"] == 2;
    }
    at(now + dice.whole(120, 900), [=, this] { finish(sides, isHunt); });
  }

  void finish(std::vector<Side> sides, bool isHunt) {
    if (sides.size() == 1 || isHunt) {
      const bool isWon = dice.percent(60);
      for (const Side& side : sides)
        if (isWon)
          win(side, "iWin", {});
        else
          report(*side.first, "botFail", {{"battle_id", text(side.second.id)}}, {});
    } else {
      if (dice.percent(50)) std::swap(sides[0], sides[1]);
      Person &winner = *sides[0].first, &other = *sides[1].first;
      const bool isCut = dice.percent(2);
      const bool isDisputed =
          dice.percent(2) && std::max(winner.quarrelled, other.quarrelled) < now - 11 * DAY && !isCut;
      win(sides[0], isCut ? "iCheated" : "iWin", {});
      if (isCut) win(sides[1], "iCheated", {});
      if (isDisputed) {
        winner.quarrelled = other.quarrelled = now;
        at(now + 600, [=, this] { win(sides[1], "iWin", sides[0].first); });
      }
    }
    for (const Side& side : sides) at(now + dice.whole(20, 200), [=, this] { play(*side.first); });
  }

  // `liar`: the opponent, if they have already reported a victory in the same battle. Then the battle counts
  // for neither player.
  void win(const Side& side, const char* action, Person* liar) {
    const auto& [person, battle] = side;
    const std::array<int, 3> kills{dice.whole(0, 12), dice.whole(0, 25), dice.whole(0, 5)};
    report(*person, action, {{"battle_id", text(battle.id)}, {"kills", json(kills).dump()}}, [=, this] {
      if (liar) {
        const auto taken = std::ranges::find(liar->wins, battle.id, &Won::id);
        ASSERT_NE(taken, liar->wins.end());
        liar->wins.erase(taken);
        return;
      }
      Won& won = person->wins.emplace_back(Won{battle, now, kills});
      if (!db->number("SELECT 1 FROM clans WHERE id = ?", won.clan)) won.clan = 0;
      if (won.war != server::warAt(now).id) won.war = 0;
      if (battle.opponent) person->opponent = 0;
    });
  }

  // --- which prizes the players have earned
  struct Rank {
    std::int64_t wins = 0, points = 0, reached = 0, who = 0;
    void add(const Won& won) { ++wins, points += won.points(), reached = won.ended; }
    // To compare one player's results for several clans: the highest is the best.
    auto most() const { return std::tuple(wins, points, reached); }
    // To compare players: the lowest is the best.
    auto order() const { return std::tuple(-wins, -points, reached); }
  };
  static std::int64_t commandersWins(std::int64_t player, const War& war) {
    const int number = int(player - server::FIRST_BOT);
    return server::winsBetween(server::bot(number), number, war.start, war.end);
  }
  void award(std::int64_t player, const War& war, std::size_t place) {
    if (!server::isBot(player)) people.at(player).due.emplace_back(int(war.kind), int(place));
  }

  void close(const War& war) {
    constexpr std::int64_t SLOWER = 8, COMMANDER = server::LAST_AMONG_EQUALS;
    std::map<std::int64_t, std::vector<std::int64_t>> clans;  // with their members
    db->each("SELECT clan, player FROM members ORDER BY since",
             [&](const store::Statement& row) { clans[row.integer(0)].push_back(row.integer(1)); });
    std::map<std::pair<std::int64_t, std::int64_t>, Rank> deeds;  // by player and clan
    for (const auto& [id, person] : people)
      for (const Won& won : person.wins)
        if (won.war == war.id) deeds[{id, war.kind == Contest::best ? 0 : won.clan}].add(won);

    std::vector<Rank> ranks;
    if (war.kind == Contest::best) {
      for (auto& [whose, rank] : deeds) rank.who = whose.first, ranks.push_back(rank);
      for (int i = 0; i < server::BOT_COUNT; ++i) {
        const std::int64_t one = server::FIRST_BOT + i, wins = commandersWins(one, war);
        ranks.push_back({wins, wins * 10, COMMANDER, one});
      }
      std::ranges::stable_sort(ranks, {}, &Rank::order);
      for (std::size_t i = 0; i < 10; ++i)
        if (ranks[i].wins) award(ranks[i].who, war, i + 1);
    } else if (war.kind == Contest::leadersWar) {
      for (const auto& [clan, members] : clans) {
        ranks.clear();
        bool hasFought = false;
        for (const std::int64_t one : members) {
          const auto earlier = deeds.find({one, clan});
          const std::int64_t wins = server::isBot(one) ? commandersWins(one, war) / SLOWER : 0;
          Rank rank = earlier == deeds.end() ? Rank{wins, wins * 10, COMMANDER} : earlier->second;
          rank.who = one;
          if (rank.wins) ranks.push_back(rank);
        }
        std::ranges::stable_sort(ranks, {}, &Rank::order);
        for (const auto& [whose, rank] : deeds) hasFought |= whose.second == clan;
        const std::size_t fewer = ranks.size() < 10 ? 10 - ranks.size() : 0;
        for (std::size_t i = 0; hasFought && i < ranks.size() && i < 10; ++i)
          award(ranks[i].who, war, i + 1 + fewer);
      }
    } else {
      std::map<std::int64_t, Rank> sums;
      for (const auto& [whose, rank] : deeds) {
        Rank& sum = sums[whose.second];
        sum = {sum.wins + rank.wins, sum.points + rank.points, std::max(sum.reached, rank.reached)};
      }
      for (const auto& [clan, members] : clans) {
        Rank sum = sums[clan];
        std::int64_t wins = 0;
        for (const std::int64_t one : members)
          if (server::isBot(one)) wins += commandersWins(one, war), sum.reached = COMMANDER;
        sum.wins += wins / SLOWER, sum.points += wins * 13 / SLOWER, sum.who = clan;
        if (sum.wins) ranks.push_back(sum);
      }
      std::ranges::stable_sort(
          ranks, {}, [](const Rank& rank) { return std::tuple(-rank.points, -rank.wins, rank.reached); });
      ranks.resize(std::min<std::size_t>(ranks.size(), war.kind == Contest::clanWar ? 5 : 3));
      // A player who has won battles for several of these clans gets only the award of one clan.
      std::map<std::int64_t, std::pair<Rank, std::int64_t>> sides;
      for (const auto& [whose, rank] : deeds) {
        if (std::ranges::find(ranks, whose.second, &Rank::who) == ranks.end()) continue;
        const auto [side, isFirst] = sides.try_emplace(whose.first, rank, whose.second);
        if (!isFirst && rank.most() > side->second.first.most()) side->second = {rank, whose.second};
      }
      for (std::size_t i = 0; i < ranks.size(); ++i)
        for (const auto& [player, side] : sides)
          if (side.second == ranks[i].who) award(player, war, i + 1);
    }
  }

  // Calls closeCup() an hour after the cup's end. Stage 1 begins on Wednesday, and each stage lasts a day.
  void awaitCup(std::int64_t id) {
    askOn(people.begin()->second, "launch");
    const auto pairs = db->number("SELECT count(*) FROM cup_pairs WHERE cup = ? AND stage = 1", id);
    if (!pairs) return;  // no cup this week, because the last one took too long
    const std::int64_t monday = MONDAY + (id - server::weekOf(MONDAY)) * 7 * DAY;
    lastCup = {id, monday + (2 + std::bit_width(std::uint64_t(pairs))) * DAY + HOUR};
    at(lastCup.second, [this, id] { lastCup = {}, closeCup(id); });
  }

  // Checks the winner of each pair, and notes the prizes. Both players of a pair can have a victory, because
  // each fights against a bot. Then the winner is the one who destroyed more units in their first victory.
  void closeCup(std::int64_t id) {
    constexpr std::int64_t LATE = 1800;  // seconds; a battle begun in the stage may end this much later
    askOn(people.begin()->second, "launch");
    server::CupTime cup{.id = id,
                        .stages = int(db->number("SELECT max(stage) FROM cup_pairs WHERE cup = ?", id))};
    const auto deed = [&](std::int64_t player, std::int64_t other, int stage) {
      if (const auto found = people.find(player); found != people.end())
        for (const Won& won : found->second.wins)
          if (won.opponent == other && won.made >= cup.start(stage) && won.made < cup.start(stage + 1) &&
              won.ended < cup.start(stage + 1) + LATE)
            return 1 + won.allKills();
      return 0;
    };
    db->each(
        "SELECT stage, player1, player2, winner FROM cup_pairs WHERE cup = ?",
        [&](const store::Statement& row) {
          const int stage = int(row.integer(0));
          const std::int64_t winner = row.integer(3), loser = row.integer(1) + row.integer(2) - winner;
          EXPECT_GE(deed(winner, loser, stage), deed(loser, winner, stage))
              << "cup " << id << ", stage " << stage;
          const auto person = people.find(winner);
          if (person == people.end()) return;
          ++person->second.stagesDue[id];
          if (stage == cup.stages) person->second.due.emplace_back(int(Contest::cup), 1);
        },
        id);
  }

  engine::Random dice{std::uint64_t(setting("SEED", 1))};
  std::int64_t now = MONDAY;
  const std::int64_t end;
  bool isCalm = false;  // true: no requests or answers get lost
  int requests = 0, restarts = 0, met = 0;
  const std::filesystem::path folder = testing::TempDir() + "community-" + std::to_string(getpid());
  std::unique_ptr<server::ServerDatabase> db;
  std::multimap<std::int64_t, std::function<void()>> plan;
  std::map<std::int64_t, Person> people;
  std::map<std::int64_t, Side> hosts;             // players who wait for an opponent, by battle
  std::pair<std::int64_t, std::int64_t> lastCup;  // the running cup, and when closeCup() runs
  std::map<std::int64_t, int> wanted;             // by quest: the required victories or kills

  const store::Dictionary dictionary{"data/main.db", core::edition(1), "en"};
  player::Player game{{.now = [this] { return now; }}, dictionary};  // holds one player's settings at a time
};

}

TEST(PlayerPrizes, ArePaidOnce) {
  Community community(setting("PLAYERS", 150), setting("WEEKS", 2));
  community.live();
  std::cout << community.report() << '\n';
}
