#include "online/versus_card.h"

#include <algorithm>

#include "kit/colours.h"
#include "kit/emblems.h"
#include "kit/icon.h"
#include "kit/text.h"
#include "player/generals.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace online {

using namespace engine;
using kit::Label;

namespace {

constexpr Vec SIZE{330, 380};
using kit::GOLD, kit::IVORY;

constexpr int GOLDEN = 28, SILVER[] = {26, 27};  // generals whose card is a golden or silver shield
constexpr Ms HALF_TURN = 700;

}

VersusCard::VersusCard(Parent parent, kit::Context& context, const Combatant& who, bool isLeft)
    : Group(parent), context(context), who(who), front(add<Group>()), back(add<Group>()) {
  const std::string metal = who.general == GOLDEN                                  ? "-gold"
                            : who.general == SILVER[0] || who.general == SILVER[1] ? "-silver"
                            : isLeft                                               ? "1"
                                                                                   : "2";
  addFront(metal);
  addBack(metal);
  back.visible = false;
  if (!who.isMe) return;
  // This sign isn't in `front` or `back`, so it stays visible when the card turns.
  constexpr float SIGN_Y = -206;
  add<Picture>("gui/kit/plate", Vec{130, 46}).y = SIGN_Y;
  kit::write(*this, context.texts["you"], 28, {0, SIGN_Y - 1}, GOLD, 110);
}

void VersusCard::addFront(const std::string& metal) {
  const player::Player& player = context.player;
  const bool hasFlag = !who.flag.empty();
  front.add<Picture>("gui/loading/vs-upgrade/shield" + metal + (hasFlag ? "-flag" : ""), SIZE);
  if (hasFlag) {
    constexpr float FLAG_Y = -58;
    const std::string flag = "gui/translate/flags/" + who.flag;
    auto& cloth =
        front.add<Picture>(app().pictures.exists(flag) ? flag : "gui/translate/flags/uk", Vec{250, 167});
    cloth.y = FLAG_Y;
    cloth.mask = {"gui/loading/vs-upgrade/flag-mask", {0, -FLAG_Y}};
    cloth.look.brightness = -0.08f;  // lets the portrait stand out
  }

  const store::dict::General* general = player.dict.generals.find(who.general);
  front.add<Picture>("gui/hq/avatar", Vec{134, 134}).y = -62;
  front.add<kit::Avatar>(general ? general->pic : std::to_string(who.avatar), 112).y = -62;
  if (who.level > 0) {
    front.add<Picture>("gui/basescene/count", Vec{40, 42}).place({50, -16});
    kit::write(front, std::to_string(who.level), 23, {50, -17}, IVORY, 30);
  }
  kit::write(front, who.name, 30, {0, 42}, IVORY, 200);
  if (who.stars >= 0) {
    const auto rank = player.generals.getMilitaryRank(who.stars);
    if (rank.row) {
      kit::write(front, rank.row->name.text, 21, {0, 71}, GOLD, 170);
      front.add<Picture>("gui/popup-win-new/pogony/" + rank.row->pic, Vec{0, 58}).place({92, -98});
    }
  } else {
    kit::write(front, context.texts.withColon("wins_count") + ' ' + context.texts.percent(who.wins), 21,
               {0, 71}, GOLD, 170);
  }
  if (who.clanLogo > 0) front.add<kit::ClanLogo>(context, who.clanLogo, 48).place({-92, -100});
  addMedals(front, 112);
}

// Draws the medals in an arc. COUNTED_MEDAL is drawn only once, with the number that the player has of it.
void VersusCard::addMedals(kit::Group& to, float y) {
  constexpr int COUNTED_MEDAL = 4, SHOWN_MEDALS = 5;
  std::vector<int> shown;
  for (const int reward : who.rewards)
    if (context.player.dict.rewards.find(reward) &&
        (reward != COUNTED_MEDAL || std::ranges::find(shown, COUNTED_MEDAL) == shown.end()))
      shown.push_back(reward);
  if (shown.size() > SHOWN_MEDALS) shown.resize(SHOWN_MEDALS);
  const float middle = float(shown.size() - 1) / 2;
  for (std::size_t i = 0; i < shown.size(); ++i) {
    const float side = float(i) - middle;
    const Vec at{side * 34, y - std::abs(side) * 8};
    auto& medal = to.add<Picture>("gui/loading/" + context.player.dict.rewards[shown[i]].pic, Vec{46, 46});
    medal.place(at);
    medal.rotation = side * 10;
    if (shown[i] == COUNTED_MEDAL)
      kit::write(to, std::to_string(std::ranges::count(who.rewards, COUNTED_MEDAL)), 20, at + Vec{14, 16},
                 IVORY, 30);
  }
}

void VersusCard::addBack(const std::string& metal) {
  back.add<Picture>("gui/loading/vs-upgrade/shield" + metal, SIZE);
  float y = -112;
  for (const auto& [skill, bonus] : context.player.generals.skillBonuses(who.general, who.skills)) {
    isBackFilled = true;
    kit::write(back, context.texts["skill_name_" + std::to_string(skill)], 20, {0, y}, IVORY, 210);
    kit::write(back, context.texts.skillBonus(skill, bonus), 26, {0, y + 24},
               who.general == GOLDEN ? IVORY : GOLD, 120);
    y += 56;
  }
  float x = -58;
  for (const int id : who.gadgets) {
    if (const store::dict::Gadget* gadget = context.player.dict.gadgets.find(id)) {
      back.add<Picture>("gui/commanders/gad-" + std::string(kit::metalName(kit::metalOf(*gadget))),
                        Vec{52, 54})
          .place({x, 82});
      back.add<kit::Icon>(context, kit::Icon::gadget, id, kit::IconStyle{.scale = 0.4f}).place({x, 78});
    }
    x += 58;
  }
}

void VersusCard::turn() {
  front.to({.xScale = 0}, {HALF_TURN, 0, ease::inQuad}, [this] {
    front.visible = false;
    back.visible = true;
    back.xScale = 0;
    back.to({.xScale = 1}, {HALF_TURN, 0, ease::outQuad});
  });
}

}
