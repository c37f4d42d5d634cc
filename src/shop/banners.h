// Adverts for other games of the operator: a picture over the whole screen, and a window where players get
// coins for installing these games.
#pragma once
#include "api/banners.h"
#include "engine/app.h"
#include "kit/context.h"

namespace shop {

class Banners : public engine::Owner {
 public:
  // `salt`: the key for hashing the device's id.
  Banners(engine::App&, kit::Context&, std::string salt = "tangerine58Coated");
  ~Banners();

  void start();  // reports to the server that this game is installed, and downloads the adverts
  // Shows the new advert if hasNewAdvert(), else a random one. Returns null if there is no advert, or if its
  // picture isn't downloaded yet.
  engine::Node* showBanner(engine::Group& view);
  bool hasNewAdvert() const { return newAdvert != 0; }
  engine::Node* showGamesWindow(engine::Group& view);

 private:
  class Window;
  class Memory;
  using Listener = std::function<void(std::string_view text)>;
  void post(engine::Owner&, std::string form, Listener = {});
  void updateAdverts();
  void updateInstalledGames(std::function<void()> done = {});
  void saveAdverts(std::string_view text);
  void showGames(Window&, std::string_view text);
  void giveBonus(const api::banners::Announced&);
  void download(engine::Owner&, std::string_view folder, const std::string& name,
                std::function<void()> done = {});
  void openLink(const std::string& link);
  // Where the downloaded picture `name` is stored. Empty if this name isn't allowed.
  std::filesystem::path fileOf(const std::string& name) const;
  bool isAndroid() const;
  const std::string& pictureOf(const api::banners::Advert&) const;
  // The page of the advertised game. `Game`: an Advert or an Announced.
  template <class Game>
  const std::string& linkOf(const Game&) const;

  kit::Context& context;
  const std::string salt;
  std::string device;  // the server recognizes this device by this id
  bool isRussian;
  std::unique_ptr<Memory> memory;
  std::int64_t newAdvert = 0;
};

}
