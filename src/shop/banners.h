// What the server tells of other games: an advert over the whole screen, and a window that gives coins for
// each of them that is installed on this device. Where the server names none, there is neither.
#pragma once
#include "api/banners.h"
#include "engine/app.h"
#include "kit/context.h"

namespace shop {

class Banners : public engine::Owner {
 public:
  // `salt` keeps the device's own number from the server.
  Banners(engine::App&, kit::Context&, std::string salt = "tangerine58Coated");
  ~Banners();

  void start();  // tells the server of this device and asks for news
  // Where the player hasn't seen the newest advert yet, it is shown next; else any of them. None: there is
  // none, or its picture is still on its way.
  engine::Node* showBanner(engine::Group& view);
  void removeBanner();
  bool hasNews() const { return immediateShowBanner != 0; }
  engine::Node* showWindow(engine::Group& view);

 private:
  class Window;
  class Memory;
  using Heard = std::function<void(std::string_view text)>;
  void post(engine::Owner&, std::string form, Heard = {});
  void updateNewBanners();
  void getUserInfo(std::function<void()> done = {});
  void cacheAds(std::string_view text);
  void saveAnnouncement(Window&, std::string_view text);
  void giveBonus(const api::banners::Announced&);
  void fetch(engine::Owner&, std::string_view folder, const std::string& name,
             std::function<void()> got = {});
  void follow(const std::string& link);
  std::filesystem::path fileOf(const std::string& name) const;  // {}: no name for a picture
  bool isAndroid() const;
  const std::string& pictureOf(const api::banners::Advert&) const;

  kit::Context& context;
  const std::string salt;
  std::string device;  // as the server knows it
  bool isRussian;
  std::unique_ptr<Memory> memory;
  std::int64_t immediateShowBanner = 0;
  engine::Ref<engine::Node> banner;
};

}
