// Sends typed requests to the server:
//   gateway.ask(*this, GetRating{Period::month}, [this](const Result<GetRating>& top) { ... });
//   gateway.send(CancelSearch{});
#pragma once
#include <functional>
#include <map>
#include <nlohmann/json_fwd.hpp>

#include "api/request.h"
#include "api/text.h"
#include "engine/owner.h"

namespace api {

class Gateway {
 public:
  virtual ~Gateway() = default;

  // Calls `done` once, in a later frame, with a value, a refusal or a failure. If `owner` is destroyed before
  // that, `done` is never called. An answer with goods is handled within the transaction that saves them, so
  // whatever tells the player of them belongs into Player::whenSaved().
  template <class R>
  void ask(engine::Owner& owner, const R& request,
           std::type_identity_t<std::function<void(const Result<R>&)>> done) {
    static constexpr RequestOptions OPTIONS = optionsOf<R>();
    std::string form = formOf(request), key;
    if constexpr (OPTIONS.isCached) {
      key = std::string(R::NAME) + '?' + form;
      if (auto known = findCached(owner, key)) {
        auto answer = std::static_pointer_cast<const typename R::Answer>(known);
        if constexpr (requires(typename R::Answer& a) { a.pass(std::int64_t()); }) {
          auto later = std::make_shared<typename R::Answer>(*answer);
          later->pass(ageOf(owner, key));
          answer = std::move(later);
        }
        owner.after(0, [done = std::move(done), answer = std::move(answer)] { done(answer); });
        return;
      }
    }
    exchange(&owner, {R::NAME, OPTIONS}, std::move(form),
             [this, &owner, key = std::move(key), invalidationsBefore = invalidations,
              done = std::move(done)](const RawAnswer& raw) {
               if (raw.outcome != Outcome::value) return done(raw.outcome);
               auto answer = std::make_shared<typename R::Answer>();
               if (!understand(owner, R::NAME, raw.body, visitor<typename R::Answer>, answer.get()))
                 return done({});
               if (OPTIONS.isCached && invalidationsBefore == invalidations) addToCache(owner, key, answer);
               done(std::shared_ptr<const typename R::Answer>(std::move(answer)));
             });
  }
  // Sends a request whose answer doesn't matter.
  template <class R>
  void send(const R& request) {
    static constexpr RequestOptions OPTIONS = optionsOf<R>();
    exchange(nullptr, {R::NAME, OPTIONS}, formOf(request), [](const RawAnswer&) {});
  }

  // Stores an answer as if the server had just sent it. Developers use it to see pages that are empty on most
  // days.
  template <class R>
  void pretend(engine::Owner& owner, const R& request, typename R::Answer answer) {
    static_assert(optionsOf<R>().isCached);
    addToCache(owner, std::string(R::NAME) + '?' + formOf(request),
               std::make_shared<const typename R::Answer>(std::move(answer)));
  }

  template <class... R>
  void invalidate() {  // deletes the cached answers to the requests R
    invalidate(NAMES<R...>);
  }

 protected:
  struct Request {
    std::string_view name;
    RequestOptions options;
  };
  struct RawAnswer {
    Outcome outcome;
    const nlohmann::json& body;
  };
  using AnswerHandler = std::function<void(const RawAnswer&)>;
  // Sends a request, and calls the handler once, in a later frame. If the owner is destroyed before that, the
  // handler is never called. Null: this gateway is the owner. When the answer arrives, calls invalidate() with
  // the request's option `invalidates`, also without an owner.
  virtual void exchange(engine::Owner*, const Request&, std::string form, AnswerHandler) = 0;
  void invalidate(std::span<const std::string_view> names);

 private:
  struct CachedAnswer {
    // In s since 1970. Clock::now() would stop while a laptop sleeps.
    std::int64_t receivedAt = 0;
    std::shared_ptr<const void> answer;
  };
  std::shared_ptr<const void> findCached(engine::Owner&, const std::string& key);
  std::int64_t ageOf(engine::Owner&, const std::string& key) const;  // seconds since the answer arrived
  void addToCache(engine::Owner&, const std::string& key, std::shared_ptr<const void>);
  static bool understand(engine::Owner&, std::string_view name, const nlohmann::json&, Visitor, void* answer);
  std::map<std::string, CachedAnswer> cache;
  // How often invalidate() was called. An answer isn't cached if this has grown since its request was sent: the
  // answer may be outdated, too.
  int invalidations = 0;
};

}
