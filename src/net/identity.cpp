/*
 * Keeps identities by server name in one JSON file, which the constructor loads into two maps:
 * `known` for settled identities and `awaited` for those still undecided. await() stores a
 * candidate, and decide() later promotes or drops it. Changes to the maps are followed by write(),
 * which rewrites the whole file from both.
 */
#include "net/identity.h"

#include <nlohmann/json.hpp>

#include "engine/files.h"
#include "net/protocol.h"
#include "net/reader.h"

namespace net {

using nlohmann::json;

namespace {
constexpr const char* AWAITED = "awaited";
}

Identities::Identities(std::filesystem::path from) : file(std::move(from)) {
  const auto text = engine::readFile(file);
  const auto all = text ? parseJson(*text) : std::nullopt;
  if (!all || !all->is_object()) return;
  for (const auto& [server, entry] : all->items()) {
    const auto read = [&server](const json& stored, std::map<std::string, Identity>& to) {
      Identity identity;
      if (Reader(stored).number("id", identity.id, 1).text("secret", identity.secret)) to[server] = identity;
    };
    read(entry, known);
    if (entry.is_object() && entry.contains(AWAITED)) read(entry[AWAITED], awaited);
  }
}

const Identity* Identities::find(const std::string& server) const {
  const auto found = known.find(server);
  return found == known.end() ? nullptr : &found->second;
}

bool Identities::keep(const std::string& server, const Identity& identity) {
  if (const Identity* old = find(server); old && *old == identity) return true;
  known[server] = identity;
  awaited.erase(server);
  return write();
}

bool Identities::await(const std::string& server, const Identity& identity) {
  awaited[server] = identity;
  return write();
}

void Identities::decide(const std::string& server, std::int64_t savedId) {
  const auto next = awaited.find(server);
  if (next == awaited.end()) return;
  // With an awaited id of 7, a `savedId` of 7 replaces the known identity, while 5 leaves it as it
  // was. The candidate is dropped in both cases.
  if (next->second.id == savedId) known[server] = next->second;
  awaited.erase(next);
  write();
}

bool Identities::write() const {
  const auto toJson = [](const Identity& one) { return json{{"id", one.id}, {"secret", one.secret}}; };
  json all = json::object();
  for (const auto& [server, one] : known) all[server] = toJson(one);
  // If the server has no known identity, this creates an entry with nothing but the nested object.
  // The constructor accepts that too.
  for (const auto& [server, one] : awaited) all[server][AWAITED] = toJson(one);
  return engine::writePrivateFile(file, all.dump(2) + "\n");
}

}
