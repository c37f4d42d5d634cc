#include "social/game_services.h"

#include "player/player.h"

namespace social {

void GameServices::signIn() {
  phone.gameServices([ref = engine::Ref<GameServices>(*this)](const engine::Person& person) {
    constexpr int SHORTEST_NAME = 3;  // letters
    if (!ref || !person.id) return;
    const bool isAndroid = ref->app().ports().device.platform == engine::Platform::android;
    if (!isAndroid && engine::letters(person.name) < SHORTEST_NAME) return;
    player::Player& player = ref->context.player;
    std::ignore = player.transaction([&] {
      return (isAndroid ? player.setSetting("gp", person.id) : player.setSetting("gc", person.id)) &&
             (player.getSetting("lock_username") || player.setSetting("username", person.name));
    });
    ref->app().bus.send(SignedIn{});
    if (isAndroid && player.getSetting("is_img_uploaded") != 1 && !person.photo.empty())
      ref->sendPicture(person.photo);
  });
}

void GameServices::sendPicture(const std::string& address) {
  const auto file = app().ports().folders.caches / "avatar.jpg";
  app().http.send(*this, {.url = address, .saveTo = file}, [this, file](const engine::HttpAnswer& answer) {
    if (answer.status != 200) return;
    client.uploads.sendAvatar(*this, file, [this, file](bool isTaken) {
      if (!isTaken) return;  // tries again at the next sign-in
      context.player.setSetting("is_img_uploaded", 1);
      std::error_code error;
      std::filesystem::remove(file, error);
    });
  });
}

}
