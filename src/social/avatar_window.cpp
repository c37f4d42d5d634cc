#include "social/avatar_window.h"

#include "base/open_base.h"
#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/pane.h"
#include "kit/windows.h"
#include "player/home_base.h"
#include "player/player.h"

namespace social {

using namespace engine;
using kit::CREAM, kit::GOLD, kit::Pane;

// Distance from card to card. Half of the fifth card shows that the list goes on.
static constexpr float PITCH = 186;

AvatarWindow::AvatarWindow(Parent parent, kit::Context& context)
    : Popup(parent, context,
            {.frame = "gui/basescene/popup-914x711", .title = context.texts["avatar_select"]}),
      chosen(int(context.player.getSetting("avatar"))) {
  Pane head(body(), {766, 60}, {0, -216});
  head.left(46, 17).add<Picture>("gui/nii/info-icon-big", Vec{46, 47});
  head.text(context.texts["avatar_select_desc"],
            {.size = 25, .height = 60, .align = Align::left, .colour = CREAM});
  list = &body().add<ScrollView>(Vec{830, 330}, ScrollStyle{.across = true});
  list->y = 6;
  rebuild();
  list->jumpTo(PITCH * (float(chosen) - 0.5f) - list->size.x / 2);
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

void AvatarWindow::rebuild() {
  constexpr int AVATARS = 20;
  const int level = context.player.homeBase.hqLevel();
  list->content().clear();
  Pane rest(*list);
  for (int n = 1; n <= AVATARS; ++n) {
    const bool isOpen = n <= level;
    Group& card = rest.left(PITCH).add<Group>();
    card.scale(0.9f);
    card.add<Picture>(n == chosen ? "gui/kit/card-bg-sel"
                      : isOpen    ? "gui/kit/card-bg"
                                  : "gui/kit/card-bg-bw",
                      Vec{196, 300});
    Pane face(card, {180, 264}, {0, -8});
    face.bottom(40).inside(8, 0).write(context.texts["hq_level"], 19, isOpen ? CREAM : rgb(0xA8A8A0));
    face.bottom(36).write(std::to_string(n), 34, isOpen ? GOLD : rgb(0xA8A8A0));
    face.add<kit::Avatar>(std::to_string(n), 150).alpha = isOpen ? 1 : 0.5f;
    if (isOpen)
      kit::onPress(context, card, [this, n] {
        chosen = n;
        after(0, [this] { rebuild(); });
      });
  }
  list->length = PITCH * AVATARS;
}

void addAvatarWindow(kit::Context& context) {
  context.windows.add<base::ChooseAvatar>([&context](Group& view, const base::ChooseAvatar&) -> Node* {
    return &view.add<AvatarWindow>(context);
  });
}

}
