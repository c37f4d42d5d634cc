#include "net/credentials.h"

#include <nlohmann/json.hpp>

#include "engine/files.h"
#include "net/protocol.h"

namespace net {

using nlohmann::json;

static void fields(api::Fields& f, Credentials& i) { f("id", i.id, 1)("secret", i.secret); }

CredentialStore::CredentialStore(std::filesystem::path from) : file(std::move(from)) {
  const auto text = engine::readFile(file);
  const auto all = text ? parseJson(*text) : std::nullopt;
  if (!all || !all->is_object()) return;
  for (const auto& [server, entry] : all->items()) {
    Credentials credentials;
    if (api::read(entry, credentials).empty()) known[server] = credentials;
  }
}

const Credentials* CredentialStore::find(const std::string& server) const {
  const auto found = known.find(server);
  return found == known.end() ? nullptr : &found->second;
}

bool CredentialStore::keep(const std::string& server, const Credentials& credentials) {
  known[server] = credentials;
  json all = json::object();
  for (const auto& [name, entry] : known) all[name] = api::jsonOf(entry);
  return engine::writePrivateFile(file, all.dump(2) + "\n");
}

}
