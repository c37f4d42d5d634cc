// A request is a type: its name on the wire, its fields, and its answer.
//
//   struct GetRating {
//     static constexpr std::string_view NAME = "getRating";
//     static constexpr RequestOptions OPTIONS{.isCached = true};   // only if it differs from the defaults
//     using Answer = std::vector<TopPlace>;             // Nothing: the answer has no content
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
  value,    // a valid answer
  refused,  // the server says no
  unsent,   // the game itself says no, for example because the player has no id
  failed,   // no answer, or an invalid one
};

struct RequestOptions {
  // The answer is cached for three minutes. If it contains remaining times, it needs a member
  // `pass(seconds)`, which reduces them.
  bool isCached = false;
  bool isEarly = false;           // also sent for players who have no id yet
  bool isShort = false;           // sends the player's id, but not their profile and goods
  bool isRepeated = false;        // sent again until an answer comes, so the server may get it twice
  bool savesFirst = false;        // the game sends a backup just before, if the player has a password
  bool refreshes = false;         // after the answer, the game calls updateMyData()
  std::size_t longest = 1 << 20;  // size of the longest valid answer, in bytes
  std::span<const std::string_view> invalidates = {};  // names of requests; their cached answers are deleted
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

// Subtracts `seconds` from the time left in a cached answer. A positive time stays positive, because
// kit::CountdownPlate doesn't start with 0.
inline void pass(std::int64_t& left, std::int64_t seconds) {
  if (left > 0) left = std::max<std::int64_t>(left - seconds, 1);
}

// The usual answer: result 1 means that the server did it.
struct YesNo {
  int result = 0;
  bool isYes() const { return result == 1; }
};
inline void fields(Fields& f, YesNo& v) { f("result", v.result); }

struct Refused {
  std::string why;  // for the log, not for players
};

// The result of a request: a value, or why there is none. The server's functions return it, too.
template <class R>
class Result {
 public:
  using Answer = typename R::Answer;
  Result(Answer answer) : value(std::make_shared<const Answer>(std::move(answer))), kind(Outcome::value) {}
  Result(std::shared_ptr<const Answer> answer) : value(std::move(answer)), kind(Outcome::value) {}
  Result(Refused refusal) : reason(std::move(refusal.why)), kind(Outcome::refused) {}
  Result(Outcome kind = Outcome::failed) : kind(kind) {}

  explicit operator bool() const { return kind == Outcome::value; }
  const Answer& operator*() const { return *value; }
  const Answer* operator->() const { return value.get(); }
  Outcome outcome() const { return kind; }
  // The server has answered, even if it has refused the request.
  bool isHeard() const { return kind == Outcome::value || kind == Outcome::refused; }
  const std::string& why() const { return reason; }

 private:
  std::shared_ptr<const Answer> value;
  std::string reason;
  Outcome kind;
};

}
