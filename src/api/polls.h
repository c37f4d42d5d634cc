// The requests with which players take part in polls.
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

}
