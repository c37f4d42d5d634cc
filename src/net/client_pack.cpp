#include "net/client_pack.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/files.h"
#include "net/protocol.h"

namespace net {

namespace {

using Path = std::filesystem::path;

constexpr std::string_view NAME_START = "assets_";
constexpr std::size_t MOST_FILES = 20'000, LONGEST_INDEX = 8 << 20;
constexpr std::uint64_t LARGEST_FILE = 64 << 20;
constexpr std::uint64_t LARGEST_PACK = std::uint64_t(1) << 30;
constexpr engine::Ms PACK_TIMEOUT = 30 * 60'000;

// Accepts only names without a slash that begin with "assets_". So a pack can't replace other files on the
// device.
bool isFlatName(std::string_view name) {
  return name.size() <= 200 && name.starts_with(NAME_START) && name.find('/') == std::string_view::npos &&
         name.find('\\') == std::string_view::npos &&
         std::all_of(name.begin(), name.end(), [](unsigned char c) { return c >= ' ' && c != 127; });
}

std::string flat(std::string name) {
  std::replace(name.begin(), name.end(), '/', '_');
  return name;
}

PackIndex findFiles(const Path& assets) {
  PackIndex index;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(assets)) {
    const std::string inside = entry.path().lexically_relative(assets.parent_path()).generic_string();
    if (entry.is_regular_file() && entry.path().extension() != ".ttf")
      index.push_back({"../" + inside, flat(inside), entry.file_size()});
  }
  std::sort(index.begin(), index.end(), [](const auto& a, const auto& b) { return a.source < b.source; });
  return index;
}

}

static void fields(api::Fields& f, PackFile& p) {
  f("source", p.source, 250)("target", p.target, 250)("size", p.size, 0, LARGEST_FILE);
}

std::string writePackIndex(const PackIndex& index) { return api::textOf(index); }

std::optional<PackIndex> readPackIndex(std::string_view text) {
  const auto list = parseJson(text, LONGEST_INDEX);
  const api::Visitor visit = [](api::Fields& f, void* into) {
    f.value(*static_cast<PackIndex*>(into), MOST_FILES);
  };
  PackIndex index;
  const bool isWhole = list && api::readJson(*list, visit, &index).empty() && !index.empty() &&
                       index.size() == list->size() &&
                       std::ranges::all_of(index, isFlatName, &PackFile::target);
  return isWhole ? std::optional(std::move(index)) : std::nullopt;
}

bool isPackThere(const PackIndex& index, const Path& folder) {
  return std::all_of(index.begin(), index.end(), [&](const PackFile& file) {
    std::error_code error;
    return std::filesystem::file_size(folder / file.target, error) == file.size && !error;
  });
}

ClientPack::ClientPack(engine::App& app, std::string address, int edition)
    : Owner(app),
      address(std::move(address)),
      name(std::string(edition == 1   ? "ru"
                       : edition == 2 ? "de"
                                      : "us") +
           "_client") {}

std::function<void(bool)> ClientPack::logged(std::function<void(bool)> done, std::string problem) const {
  return [&app = app(), done = std::move(done), problem = std::move(problem)](bool isGood) {
    if (!isGood) app.log("client pack: " + problem, engine::Level::warning);
    done(isGood);
  };
}

void ClientPack::fetch(std::function<void(double)> progress, std::function<void(bool)> done) {
  app().http.send(
      *this, {.url = address + std::string(STATIC) + "/client/" + name + ".json"},
      [this, progress = std::move(progress), done = std::move(done)](const engine::HttpAnswer& answer) {
        auto index = answer.status == 200 ? readPackIndex(answer.body) : std::nullopt;
        if (!index) return logged(done, "there is no sound index")(false);
        if (isPackThere(*index, app().ports().folders.caches)) return done(true);
        download(std::move(*index), progress, done);
      });
}

void ClientPack::download(PackIndex index, std::function<void(double)> progress,
                          std::function<void(bool)> done) {
  const auto& folders = app().ports().folders;
  const Path zip = folders.temporary / "client.zip";
  app().http.send(
      *this,
      {.url = address + std::string(STATIC) + "/client/" + name + ".zip",
       .saveTo = zip,
       .largest = LARGEST_PACK,
       .limit = PACK_TIMEOUT},
      [this, zip, index = std::move(index), done = std::move(done)](const engine::HttpAnswer& answer) {
        if (answer.status != 200) return logged(done, "the archive didn't come")(false);
        std::vector<engine::Archives::Entry> entries;
        for (const PackFile& file : index) entries.push_back({file.target, file.size});
        app().archives.extract(
            *this, zip, std::move(entries), app().ports().folders.caches,
            [this, zip, index, done = logged(done, "the archive is broken")](bool isWhole) {
              std::error_code error;
              std::filesystem::remove(zip, error);
              if (isWhole) show(index);
              done(isWhole);
            });
      },
      std::move(progress));
}

void ClientPack::show(const PackIndex& index) {
  for (const PackFile& file : index)
    if (file.target.starts_with(PICTURES) && !file.target.ends_with(".json"))
      app().pictures.replace(file.target.substr(PICTURES.size()), app().ports().folders.caches / file.target);
}

void ClientPack::create(std::function<void(bool)> done) {
  const auto& folders = app().ports().folders;
  const PackIndex index = findFiles(folders.resources / "assets");
  std::vector<engine::Archives::Source> sources;
  for (const PackFile& file : index)
    sources.push_back({folders.resources / file.source.substr(3), file.target});
  const Path zip = folders.documents / (name + ".zip"), list = folders.documents / (name + ".json");
  const Path served = folders.documents / "server/static/client";
  if (!engine::writeFile(list, writePackIndex(index))) return logged(done, "can't write the index")(false);
  app().archives.pack(*this, std::move(sources), zip,
                      [zip, list, served, done = logged(done, "can't write the archive")](bool isPacked) {
                        std::error_code error;
                        std::filesystem::create_directories(served, error);
                        for (const Path& file : {zip, list}) {  // hard links, if the disk supports them
                          const Path other = served / file.filename();
                          std::filesystem::remove(other, error);
                          std::filesystem::create_hard_link(file, other, error);
                          if (error) std::filesystem::copy_file(file, other, error);
                        }
                        done(isPacked && !error);
                      });
}

}
