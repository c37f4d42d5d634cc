// A request of the game is a type: its name on the wire, its fields, and its answer.
//
//   struct GetRating {
//     static constexpr std::string_view NAME = "getRating";
//     static constexpr RequestOptions OPTIONS{.isCached = true};   // only where something isn't as usual
//     using Answer = std::vector<TopPlace>;             // Nothing: the server has nothing to say
//     Period type = Period::day;
//   };
//   inline void fields(Fields& f, GetRating& r) { f.word("type", r.type, PERIODS); }
#pragma once
#include <algorithm>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "api/fields.h"

namespace api {

enum class Outcome : std::uint8_t {
  value,    // a sound answer
  refused,  // the server, or a rule on this side, says no; nothing has changed
  failed,   // no answer, or one that makes no sense
};

struct RequestOptions {
  // For three minutes the same question gets the same answer without being sent. One that tells times from now
  // has `void pass(std::int64_t seconds)`.
  bool isCached = false;
  bool isEarly = false;     // also from players without a number
  bool isShort = false;     // tells only who asks, and nothing of how he stands
  bool isRepeated = false;  // sent again until an answer comes. Only for what counts once
  bool savesFirst = false;  // the player's game is stored on the server before
  bool refreshes = false;   // afterwards the server knows something new of the player: getMyData follows
  std::size_t longest = 1 << 20;                   // bytes of an answer
  std::span<const std::string_view> changes = {};  // kept answers to these are no longer true
};
template <class R>
constexpr RequestOptions optionsOf() {
  if constexpr (requires { R::OPTIONS; })
    return R::OPTIONS;
  else
    return {};
}
template <class... R>
constexpr std::string_view NAMES[] = {R::NAME...};

// Time left, told some seconds ago. It doesn't end unheard: whoever counts it down still sees the last second.
inline void pass(std::int64_t& left, std::int64_t seconds) {
  if (left > 0) left = std::max<std::int64_t>(left - seconds, 1);
}

// Most answers say with a 1 that something was done.
struct YesNo {
  int result = 0;
  bool isYes() const { return result == 1; }
};
inline void fields(Fields& f, YesNo& v) { f("result", v.result); }

struct Refused {
  std::string why;  // for the log, not for players
};

// What comes of a request; it always comes. On the server it is what a function answers.
template <class R>
class Result {
 public:
  using Answer = typename R::Answer;
  Result(Answer answer) : given(std::make_shared<const Answer>(std::move(answer))), came(Outcome::value) {}
  Result(std::shared_ptr<const Answer> answer) : given(std::move(answer)), came(Outcome::value) {}
  Result(Refused refusal) : reason(std::move(refusal.why)), came(Outcome::refused) {}
  Result() = default;  // failed

  explicit operator bool() const { return came == Outcome::value; }
  const Answer& operator*() const { return *given; }
  const Answer* operator->() const { return given.get(); }
  Outcome outcome() const { return came; }
  // The server itself has answered. It isn't asked while the player has no number there, which is a refusal, too.
  bool isHeard() const { return came == Outcome::value || !reason.empty(); }
  const std::string& why() const { return reason; }

 private:
  std::shared_ptr<const Answer> given;
  std::string reason;
  Outcome came = Outcome::failed;
};

}
