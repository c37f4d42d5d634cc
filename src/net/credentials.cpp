#include "net/credentials.h"

#include <nlohmann/json.hpp>

#include "engine/files.h"
#include "net/protocol.h"

namespace net {

using nlohmann::json;

static void fields(api::Fields& f, Credentials& i) { f("id", i.id, 1)("secret", i.secret); }

CredentialStore::CredentialStore(std::filesystem::path from, std::string name)
    : file(std::move(from)), server(std::move(name)), prepared(server + " prepared") {
  const auto text = engine::readFile(file);
  const auto all = text ? parseJson(*text) : std::nullopt;
  if (!all || !all->is_object()) return;
  for (const auto& [key, entry] : all->items()) {
    Credentials credentials;
    if (api::read(entry, credentials).empty()) known[key] = credentials;
  }
}

const Credentials* CredentialStore::find(std::int64_t player) const {
  auto found = known.find(prepared);
  if (found == known.end() || found->second.id != player) found = known.find(server);
  return found == known.end() ? nullptr : &found->second;
}

bool CredentialStore::keep(const Credentials& credentials, std::int64_t replaced) {
  // Added to the server's name in the keys of credentials whose game isn't on this computer now.
  const std::string with = " with player ";
  const auto gameOf = [&](std::int64_t player) { return with + std::to_string(player) + " of " + server; };
  const std::string loaded = gameOf(credentials.id);
  ByServer changed{{server, credentials}};
  for (const auto& [key, entry] : known) {
    if (key == server || key == prepared) continue;
    if (replaced && key.ends_with(loaded))
      changed[key.substr(0, key.size() - loaded.size())] = entry;  // returns with its game
    else if (replaced && key.find(with) == key.npos)
      changed[key + gameOf(replaced)] = entry;  // leaves with its game
    else
      changed[key] = entry;
  }
  return write(std::move(changed));
}

bool CredentialStore::prepare(const Credentials& credentials) {
  ByServer changed = known;
  changed[prepared] = credentials;
  return write(std::move(changed));
}

bool CredentialStore::write(ByServer changed) {
  json all = json::object();
  for (const auto& [key, entry] : changed) all[key] = api::jsonOf(entry);
  if (!engine::writePrivateFile(file, all.dump(2) + "\n")) return false;
  known = std::move(changed);
  return true;
}

}
