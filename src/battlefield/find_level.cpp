#include "battlefield/find_level.h"

#include "api/server.h"
#include "engine/app.h"
#include "player/player.h"

namespace battlefield {

void findLevel(engine::Owner& owner, kit::Context& context, std::string name,
               std::shared_ptr<const battle::Catalogue> catalogue, const battle::BattleRules& rules,
               LevelFound found) {
  engine::App& app = owner.app();
  const auto read = [name, catalogue, rules, found](const std::filesystem::path& file) {
    auto level = battle::readLevelFile(file.string());
    if (!level) return found({nullptr, level.problem});
    found(
        battle::buildLevelMap(std::make_shared<battle::LevelFile>(std::move(level.value)), catalogue, rules));
  };
  if (name.find('/') != std::string::npos) {
    owner.after(0, [read, name] { read(name); });
    return;
  }
  const auto& folders = app.ports().folders;
  const std::string file = name + ".level";
  context.player.setSetting("last_level_file", file);
  app.archives.extract(
      owner, folders.resources / "src/levels/levels.zip", file, folders.caches,
      [&owner, &server = context.server, read, found, name, kept = folders.caches / file](bool done) {
        if (done || std::filesystem::exists(kept)) return read(kept);
        server.getMissionLevel(owner, name, [read, found, name, kept](bool isThere) {
          if (isThere) return read(kept);
          found({nullptr, name + ": there is no such level"});
        });
      });
}

}
