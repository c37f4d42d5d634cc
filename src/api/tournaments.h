// The requests of the cup, a knock-out tournament: the winner of each pair reaches the next stage.
#pragma once
#include "api/players.h"

namespace api {

// Values of the settings "tournament_active" (Phase) and "tournament_participation" (Participation). The
// server sends both in its answer to getMyData.
struct CupState {
  enum Phase {
    unknown,
    open,     // players can apply
    closed,   // between `open` and `running`; server/cup.cpp never sends it
    running,  // stages before the last one
    lastStage,
    over,
  };
  enum Participation { none, invited, takesPart, isOut };
};

constexpr std::string_view STAGES[] = {"1/256", "1/128", "1/64", "1/32", "1/16", "1/8", "1/4", "1/2", "1/1"};

struct CupPair {
  std::int64_t player1 = 0, player2 = 0;
  std::int64_t winner = 0;  // 0: not decided yet
  std::optional<PlayerCard> card1, card2;
};
inline void fields(Fields& f, CupPair& p) {
  f.maybe("player_id1", p.player1, 0).maybe("player_id2", p.player2, 0).maybe("winner", p.winner, 0);
  f("player_data1", p.card1)("player_data2", p.card2);
}

struct CupStage {
  std::string name;  // one of STAGES, or a name that this game doesn't know
  std::vector<CupPair> pairs;
  int number() const {  // index in STAGES; -1: unknown
    const auto found = std::ranges::find(STAGES, name);
    return found == std::end(STAGES) ? -1 : int(found - std::begin(STAGES));
  }
};
inline void fields(Fields& f, CupStage& s) { f("stage_name", s.name, 20)("slots", s.pairs); }

struct GetTournamentInfo {
  static constexpr std::string_view NAME = "getTournamentInfo";
  static constexpr RequestOptions OPTIONS{.isCached = true};
  struct Answer {
    std::int64_t id = 0, roundEnd = 0;  // roundEnd: s until the stage ends
    std::int64_t next = 0;              // s until players can apply for the next cup
    std::int64_t target = 0;            // the opponent in this stage; 0: none, or already beaten
    std::optional<CupStage> left, centre;
    struct Won {  // the player has won the stages `first` to `last` of one cup; 1 is "1/256"
      std::int64_t cup = 0;
      int first = 1, last = 1;
    };
    // The player's victories in the last cups, oldest cup first. Older servers don't send this list.
    std::optional<std::vector<Won>> won;
    void pass(std::int64_t seconds) {
      api::pass(roundEnd, seconds);
      api::pass(next, seconds);
    }

    // A pair as one of its players sees it. Cards can be null.
    struct Match {
      const CupStage* stage;
      std::int64_t winner;
      const PlayerCard *own, *other;
    };
    std::vector<Match> matchesOf(std::int64_t player) const {  // in the two stages, earlier one first
      const auto pointer = [](const std::optional<PlayerCard>& card) { return card ? &*card : nullptr; };
      std::vector<Match> matches;
      for (const auto* stage : {&left, &centre})
        if (*stage)
          for (const CupPair& pair : (*stage)->pairs) {
            const PlayerCard *one = pointer(pair.card1), *two = pointer(pair.card2);
            if (pair.player1 == player) matches.push_back({&**stage, pair.winner, one, two});
            if (pair.player2 == player) matches.push_back({&**stage, pair.winner, two, one});
          }
      return matches;
    }
    const PlayerCard* opponent() const {  // the next one; null if there is none
      for (const Match& match : matchesOf(target))
        if (target && !match.winner && match.own) return match.own;
      return nullptr;
    }
    // Whether the player has won their battle in the last stage that they have reached. `target` is 0 between two
    // stages, for winners and for losers.
    bool hasWon(std::int64_t player) const {
      const std::vector<Match> matches = matchesOf(player);
      if (matches.empty()) return false;
      const Match& last = matches.back();
      return last.winner == player || (!last.winner && last.own && !last.own->hour.empty());
    }
  };
};
inline void fields(Fields& f, GetTournamentInfo::Answer::Won& w) {
  f("id", w.cup, 1)("first", w.first, 1, int(std::size(STAGES)))("last", w.last, 1, int(std::size(STAGES)));
}
inline void fields(Fields& f, GetTournamentInfo::Answer& a) {
  f("id", a.id, 0)
      .maybe("round_end", a.roundEnd, 0)
      .maybe("next_cup", a.next, 0)
      .maybe("target_id", a.target, 0);
  f("group_1", a.left)("group_2", a.centre).maybe("won_stages", a.won);
}

struct JoinTournament {
  static constexpr std::string_view NAME = "joinTournament";
  static constexpr std::string_view CHANGED[] = {GetTournamentInfo::NAME};
  static constexpr RequestOptions OPTIONS{.refreshes = true, .invalidates = CHANGED};
  using Answer = YesNo;
  int tournament = 1;
};
inline void fields(Fields& f, JoinTournament& r) { f.maybe("tournamentID", r.tournament); }

}
