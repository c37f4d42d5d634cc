// The requests with which players take part in polls and help to translate the game's texts.
#pragma once
#include "api/request.h"

namespace api {

struct CheckPoll {
  static constexpr std::string_view NAME = "checkPoll";
  struct Choice {
    std::string name;
  };
  struct Poll {
    std::int64_t id = 0;
    std::string question;
    std::vector<Choice> answers;
    int selectable = 1;  // a player may choose up to this many of `answers`
  };
  struct Answer : YesNo {
    std::optional<Poll> poll;
  };
};
inline void fields(Fields& f, CheckPoll::Choice& c) { f("name", c.name, 500); }
inline void fields(Fields& f, CheckPoll::Poll& p) {
  f("id", p.id, 1)("question", p.question, 2000)("answers", p.answers)
      .maybe("selectable", p.selectable, 0, 100);
}
inline void fields(Fields& f, CheckPoll::Answer& a) { f("result", a.result)("poll_data", a.poll); }

struct PollSendAnswer {
  static constexpr std::string_view NAME = "pollSendAnswer";
  using Answer = YesNo;
  std::int64_t poll = 0;
  std::vector<int> answer;  // numbers from 1, in the order in which they were chosen
};
inline void fields(Fields& f, PollSendAnswer& r) { f("poll_id", r.poll)("answer", r.answer, 100, 1, 100); }

// --- translation

constexpr std::size_t LONGEST_PHRASE = 2000;

struct GetPhrase {
  static constexpr std::string_view NAME = "getPhrase";
  struct Answer : YesNo {
    std::int64_t id = 0;
    std::string text;  // in English; empty: the server has no phrase for this player
  };
  std::string lang;
};
inline void fields(Fields& f, GetPhrase& r) { f("lang", r.lang, 8); }
inline void fields(Fields& f, GetPhrase::Answer& a) {
  f.maybe("result", a.result).maybe("id", a.id, 0).maybe("text", a.text, LONGEST_PHRASE);
}

struct GetAnswer {  // another player's translation, to be judged
  static constexpr std::string_view NAME = "getAnswer";
  struct Answer {
    std::int64_t id = 0, answerId = 0;
    std::string text, answer;  // `answer` translates `text`; both are empty if there is nothing to judge
  };
  std::string lang;
};
inline void fields(Fields& f, GetAnswer& r) { f("lang", r.lang, 8); }
inline void fields(Fields& f, GetAnswer::Answer& a) {
  f.maybe("id", a.id, 0).maybe("answer_id", a.answerId, 0);
  f.maybe("text", a.text, LONGEST_PHRASE).maybe("answer", a.answer, LONGEST_PHRASE);
}

struct SendAnswer {
  static constexpr std::string_view NAME = "sendAnswer";
  static constexpr RequestOptions OPTIONS{.isRepeated = true};
  using Answer = Nothing;
  std::int64_t phrase = 0;
  std::string answer, lang;
};
inline void fields(Fields& f, SendAnswer& r) {
  f("phrase_id", r.phrase)("answer", r.answer, LONGEST_PHRASE)("lang", r.lang, 8);
}

struct VoteAnswer {
  static constexpr std::string_view NAME = "voteAnswer";
  static constexpr RequestOptions OPTIONS{.isRepeated = true};
  using Answer = Nothing;
  std::int64_t answer = 0;
  enum Vote { correct = 1, wrong, mistake } vote = correct;
  std::int64_t phrase = 0;
};
inline void fields(Fields& f, VoteAnswer& r) {
  f("answer_id", r.answer)("vote", r.vote, 1, 3)("phrase_id", r.phrase);
}

struct HidePhrase {
  static constexpr std::string_view NAME = "hidePhrase";
  using Answer = Nothing;
  std::int64_t phrase = 0;
};
inline void fields(Fields& f, HidePhrase& r) { f("phrase_id", r.phrase); }

}
