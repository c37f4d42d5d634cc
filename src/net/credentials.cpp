#include "net/credentials.h"

#include <nlohmann/json.hpp>

#include "engine/files.h"
#include "net/protocol.h"

namespace net {

using nlohmann::json;

namespace {
constexpr const char* AWAITED = "awaited";
}

static void fields(api::Fields& f, Credentials& i) { f("id", i.id, 1)("secret", i.secret); }

CredentialStore::CredentialStore(std::filesystem::path from) : file(std::move(from)) {
  const auto text = engine::readFile(file);
  const auto all = text ? parseJson(*text) : std::nullopt;
  if (!all || !all->is_object()) return;
  for (const auto& [server, entry] : all->items()) {
    const auto read = [&server](const json& stored, std::map<std::string, Credentials>& to) {
      Credentials credentials;
      if (api::read(stored, credentials).empty()) to[server] = credentials;
    };
    read(entry, known);
    if (entry.is_object() && entry.contains(AWAITED)) read(entry[AWAITED], awaited);
  }
}

const Credentials* CredentialStore::find(const std::string& server) const {
  const auto found = known.find(server);
  return found == known.end() ? nullptr : &found->second;
}

bool CredentialStore::keep(const std::string& server, const Credentials& credentials) {
  if (const Credentials* old = find(server); old && *old == credentials) return true;
  known[server] = credentials;
  awaited.erase(server);
  return write();
}

bool CredentialStore::storeForLater(const std::string& server, const Credentials& credentials) {
  awaited[server] = credentials;
  return write();
}

void CredentialStore::decide(const std::string& server, std::int64_t savedId) {
  const auto next = awaited.find(server);
  if (next == awaited.end()) return;
  if (next->second.id == savedId) known[server] = next->second;
  awaited.erase(next);
  write();
}

bool CredentialStore::write() const {
  json all = json::object();
  for (const auto& [server, one] : known) all[server] = api::jsonOf(one);
  for (const auto& [server, one] : awaited) all[server][AWAITED] = api::jsonOf(one);
  return engine::writePrivateFile(file, all.dump(2) + "\n");
}

}
