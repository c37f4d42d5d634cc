#include "kit/reward_button.h"

#include "kit/animations.h"
#include "kit/colours.h"

namespace kit {

using namespace engine;

static void hop(Node& gift) {
  gift.by({.y = -5}, {300, 500, ease::outExpo}, [&gift] {
    gift.by({.y = 5}, {400, 0, ease::inExpo}, [&gift] {
      gift.to({.yScale = 0.89f}, {150}, [&gift] { gift.to({.yScale = 1}, {100}, [&gift] { hop(gift); }); });
    });
  });
}

RewardButton::RewardButton(Parent parent, Context& context, bool isPremium, bool isEnabled,
                           std::function<void()> take)
    : Button(parent, context,
             ButtonStyle{.image = {isEnabled ? "gui/kit/btn-small-green" : "gui/kit/btn-small-grey", 138, 52},
                         .label = context.texts["pick_up_reward"],
                         .labelSize = 26,
                         .labelColour = isEnabled ? Colour{} : rgb(0xCACACA),
                         .yShift = -3},
             std::move(take)) {
  setLocked(!isEnabled);
  const std::string grey = isEnabled ? "" : "-bw";
  if (isEnabled) {
    auto& light = add<Picture>("gui/kit/glow", Vec{130, 130});
    light.y = -52;
    light.toBack();
    pulse(light, {.time = 1000, .range = 0.05f, .rotation = 1});
  }
  auto& gift = add<Picture>((isPremium ? "gui/netplay/double-gift" : "gui/netplay/gift") + grey, Vec{0, 60});
  gift.anchor = {0.5f, 1};
  gift.y = -22;
  if (isEnabled) hop(gift);
  if (!isPremium) return;
  auto& ribbon = add<Group>();
  ribbon.y = -80;
  ribbon.add<Picture>("gui/kit/ribbon-gold", Vec{120, 28});
  auto& word = ribbon.add<Label>(context.texts["premium"], TextStyle{.size = 17, .colour = INK});
  word.y = -2;
  word.fit(84);
}

}
