// The requests with which players help to translate the game's texts.
#pragma once
#include "api/request.h"

namespace api {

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
