#include "social/avatar_window.h"

#include "base/open_base.h"
#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/text.h"
#include "kit/windows.h"
#include "player/home_base.h"
#include "player/player.h"

namespace social {

using namespace engine;
using kit::CREAM, kit::GOLD, kit::write;

AvatarWindow::AvatarWindow(Parent parent, kit::Context& context)
    : Popup(parent, context,
            {.frame = "gui/basescene/popup-914x711", .title = context.texts["avatar_select"]}),
      chosen(int(context.player.getSetting("avatar"))) {
  body().add<Picture>("gui/nii/info-icon-big", Vec{46, 47}).place({-360, -216});
  body()
      .add<kit::RichText>(
          context.texts["avatar_select_desc"],
          kit::RichStyle{.size = 25, .width = 660, .height = 60, .align = Align::left, .colour = CREAM})
      .place({10, -216});
  list = &body().add<ScrollView>(Vec{830, 330}, ScrollStyle{.across = true});
  list->y = 6;
  draw();
  body()
      .add<kit::Button>(context, kit::plateButton(context.texts["select"]),
                        [this] {
                          std::ignore = this->context.player.transaction([this] {
                            return this->context.player.setSetting("avatar", chosen) &&
                                   this->context.player.setSetting("avatar_changed", 1);
                          });
                          hide();
                        })
      .y = 258;
}

void AvatarWindow::draw() {
  constexpr int AVATARS = 20;
  constexpr float PITCH = 206;
  const int level = context.player.homeBase.highestLevel(context.player.edition.hqId);
  Group& cards = list->content();
  cards.clear();
  for (int n = 1; n <= AVATARS; ++n) {
    const bool isOpen = n <= level;
    Group& card = cards.add<Group>();
    card.place({PITCH * (float(n) - 0.5f), 165});
    card.add<Picture>(n == chosen ? "gui/kit/card-bg-sel"
                      : isOpen    ? "gui/kit/card-bg"
                                  : "gui/kit/card-bg-bw",
                      Vec{196, 300});
    auto& picture = card.add<kit::Avatar>(std::to_string(n), 150);
    picture.y = -46;
    if (!isOpen) picture.alpha = 0.5f;
    write(card, std::to_string(n), 34, {0, 66}, isOpen ? GOLD : rgb(0xA8A8A0), 90);
    write(card, context.texts["hq_level"], 19, {0, 104}, isOpen ? CREAM : rgb(0xA8A8A0), 180);
    if (isOpen)
      kit::onPress(context, card, [this, n] {
        chosen = n;
        after(0, [this] { draw(); });
      });
  }
  list->length = PITCH * AVATARS;
}

void addAvatar(kit::Context& context) {
  context.windows.add<base::ChooseAvatar>([&context](Group& view, const base::ChooseAvatar&) -> Node* {
    return &view.add<AvatarWindow>(context);
  });
}

}
