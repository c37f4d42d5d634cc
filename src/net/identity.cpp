#include "net/identity.h"

#include <nlohmann/json.hpp>

#include "engine/files.h"
#include "net/protocol.h"
#include "net/reader.h"

namespace net {

using nlohmann::json;

Identities::Identities(std::filesystem::path from) : file(std::move(from)) {
  const auto text = engine::readFile(file);
  const auto all = text ? parseJson(*text) : std::nullopt;
  if (!all || !all->is_object()) return;
  for (const auto& [server, entry] : all->items()) {
    Identity identity;
    if (Reader(entry).number("id", identity.id, 1).text("secret", identity.secret)) known[server] = identity;
  }
}

const Identity* Identities::find(const std::string& server) const {
  const auto found = known.find(server);
  return found == known.end() ? nullptr : &found->second;
}

bool Identities::keep(const std::string& server, const Identity& identity) {
  if (const Identity* old = find(server); old && *old == identity) return true;
  known[server] = identity;
  json all = json::object();
  for (const auto& [name, one] : known) all[name] = {{"id", one.id}, {"secret", one.secret}};
  return engine::writePrivateFile(file, all.dump(2) + "\n");
}

}
