#include "api/gateway.h"

#include <cstdlib>
#include <nlohmann/json.hpp>

#include "engine/app.h"

namespace api {

namespace {
constexpr std::int64_t FRESH = 180;  // seconds for which a cached answer is used
}

std::shared_ptr<const void> Gateway::findCached(engine::Owner& owner, const std::string& key) {
  const auto found = cache.find(key);
  const bool isFresh = found != cache.end() && std::abs(ageOf(owner, key)) < FRESH;
  return isFresh ? found->second.answer : nullptr;
}

std::int64_t Gateway::ageOf(engine::Owner& owner, const std::string& key) const {
  return owner.app().ports().clock.epoch() - cache.at(key).receivedAt;
}

void Gateway::addToCache(engine::Owner& owner, const std::string& key, std::shared_ptr<const void> answer) {
  cache[key] = {owner.app().ports().clock.epoch(), std::move(answer)};
}

void Gateway::invalidate(std::span<const std::string_view> names) {
  if (names.empty()) return;
  ++invalidations;
  std::erase_if(cache, [&](const auto& one) {
    return std::ranges::count(names, std::string_view(one.first).substr(0, one.first.find('?'))) > 0;
  });
}

bool Gateway::understand(engine::Owner& owner, std::string_view name, const nlohmann::json& body,
                         Visitor visit, void* answer) {
  std::string left;
  const std::string problem = readJson(body, visit, answer, &left);
  if (!problem.empty() || !left.empty())
    owner.app().log("server: " + std::string(name) + ": " + (problem.empty() ? left : problem),
                    engine::Level::warning);
  return problem.empty();
}

}
