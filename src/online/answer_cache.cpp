#include "online/answer_cache.h"

namespace online {

void AnswerCache::load(engine::Owner& owner, std::string_view action, const std::string& parameters,
                       std::function<void(const nlohmann::json&)> use) {
  constexpr int FRESH = 180;  // s
  std::string name(action);
  name += '?';
  name += parameters;
  if (const auto found = kept.find(name); found != kept.end() && now() - found->second.asked < FRESH)
    return use(found->second.body);
  server.ask(*this, action, parameters,
             [this, name, asked = now(), use = std::move(use),
              reader = engine::Ref(owner)](const nlohmann::json* answer) {
               if (!answer) return;  // the next visit asks again
               kept[name] = {asked, *answer};
               if (reader) use(*answer);
             });
}

}
