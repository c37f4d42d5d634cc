#include "online/duel_result_window.h"

#include "base/open_base.h"
#include "campaign/results.h"
#include "kit/button.h"
#include "kit/open_windows.h"
#include "kit/pane.h"
#include "player/generals.h"
#include "player/player.h"

namespace online {

using engine::Picture, engine::rgb, engine::Vec;
using kit::Pane;

namespace {
const engine::Colour AMBER = rgb(0xFFD27A), PALE = rgb(0xE9E2CC), LIME = rgb(0xC3D622), RED = rgb(0xFE4445);
constexpr Vec LOSSES{-178, 10}, RANK{214, 10};

void addLosses(engine::Group& body, kit::Context& context, const DuelResult& result) {
  Pane rest(body, {404, 308}, LOSSES);
  Pane head = rest.top(46);
  for (const char* side : {"your_loses", "enemy_loses"})
    head.left(202).inside(6, 0).write(context.texts[side], 24, AMBER);
  constexpr const char* PICTURES[] = {"is1", "sol1-r-pin", "tool-45"};
  for (std::size_t family = 0; family < 3; ++family) {
    auto& row = rest.top(82, 8).add<engine::Group>();
    Pane cells(row, {404, 82});
    cells.add<Picture>("gui/popup-win-new/row-bg", cells.size());
    cells = cells.inside(14, 0);
    const std::string picture = std::string("icons/units/") + PICTURES[family];
    const Pane left = cells.left(88), right = cells.right(88);
    left.add<Picture>(picture, Vec{76, 0});
    right.add<Picture>(picture, Vec{76, 0}).width *= -1;  // mirrored: the enemy's units face left
    const int lost = result.losses[family], destroyed = result.kills[family];
    cells.left(84, 32).write(std::to_string(lost), 38, lost <= destroyed ? LIME : RED);
    cells.write(std::to_string(destroyed), 38, destroyed <= lost ? LIME : RED);
    row.from({.scale = 1.2f, .alpha = 0}, {.time = 300, .delay = 400 + 100.0 * double(family)});
  }
}

void addChange(engine::Group& panel, int stars) {
  auto& line = panel.add<engine::Group>();
  line.y = 184;
  const engine::TextStyle style{.size = 30, .colour = stars > 0 ? LIME : RED};
  line.add<kit::Label>((stars > 0 ? "+" : "") + std::to_string(stars), style).x = -18;
  const auto sheet = panel.app().pictures.sheet("gui/popup-win-new/stars");
  auto& star = line.add<Picture>(sheet, sheet->find("star-3-2"));
  star.x = 18;
  star.scale(0.4f);
}

// Shows the five stars of the player's rank, which light up or go dark one after the other. If the player has
// won or lost a rank, all five first light up or go dark. Then the stars of the new rank are shown.
void addRank(engine::Group& body, kit::Context& context, const DuelResult& result) {
  auto& panel = body.add<engine::Group>();
  panel.place(RANK);
  const auto before = context.player.generals.getMilitaryRank(result.starsBefore),
             now = context.player.generals.getMilitaryRank(result.stars);
  const int step = now.row->sort - before.row->sort;
  const int fives = result.stars / 5 - result.starsBefore / 5;
  if (result.kind == DuelResult::won) panel.add<Picture>("gui/kit/laurels", Vec{250, 211}).y = 22;
  panel.add<Picture>("gui/popup-win-new/pogony/" + now.pic, Vec{0, 150}).y = 40;

  const auto name = [&](const store::dict::MilitaryRank& rank) -> kit::Label& {
    auto& text = panel.add<kit::Label>(
        rank.name.text,
        engine::TextStyle{.size = 28, .colour = result.kind == DuelResult::lost ? PALE : AMBER});
    text.y = 146;
    text.fit(270);
    return text;
  };
  auto& old = name(*before.row);
  if (step) {
    old.to({.alpha = 0}, {.time = 500, .delay = 1000});
    name(*now.row).from({.alpha = 0}, {.time = 500, .delay = 1000});
  }

  const auto sheet = panel.app().pictures.sheet("gui/popup-win-new/stars");
  const auto frame = [sheet](int star, bool isLit) {
    return sheet->find("star-" + std::to_string(star) + (isLit ? "-2" : "-1"));
  };
  constexpr Vec ARC[] = {{-106, -62}, {-60, -92}, {0, -106}, {60, -92}, {106, -62}};
  for (int star = 1; star <= 5; ++star) {
    auto& holder = panel.add<engine::Group>();
    holder.place(ARC[star - 1]);
    holder.scale(0.62f);
    const bool wasLit = star <= before.stars, isLit = star <= now.stars;
    auto& picture = holder.add<Picture>(sheet, frame(star, wasLit));
    const auto pop = [&holder, &picture, sheet](double delay, int next) {
      holder.to({.scale = 0.87f}, {.time = 400, .delay = delay, .ease = engine::ease::inOutCubic},
                [&holder, &picture, sheet, next] {
                  picture.set(sheet, next);
                  holder.to({.scale = 0.62f}, {.time = 250, .ease = engine::ease::inOutCubic});
                });
    };
    const double turn = 150.0 * (result.kind == DuelResult::lost ? 6 - star : star);
    if (fives) {
      pop(100 + turn, frame(star, fives > 0));
      pop(1300 + turn, frame(star, isLit));
    } else {
      pop(100 + turn, frame(star, isLit));
    }
  }
  if (result.stars != result.starsBefore) addChange(panel, result.stars - result.starsBefore);
}
}

namespace {
// Tells why the battle has ended. Empty if a player has surrendered or disappeared.
std::string reasonOf(const core::Texts& texts, const OpenDuel& duel, battle::EndReason reason) {
  using enum battle::EndReason;
  const char* text = nullptr;
  if (reason == winTime || reason == failTime) text = duel.hunt ? "army_time_out" : "duel_zones_held";
  if (reason == winZones || reason == failZones) text = "duel_zones_taken";
  if (reason == draw) text = "army_time_out";
  if (reason == winArmy) text = "enemy_army_destroyed";
  if (reason == loseArmy || reason == failArmy)
    text = duel.hunt ? "army_fully_destroyed" : "brought_army_destroyed";
  return text ? texts[text] : "";
}
}

void showDuelResult(kit::Context& context, engine::App& app, const OpenDuel& duel, const DuelResult& result) {
  const bool isWon = result.kind == DuelResult::won, isLost = result.kind == DuelResult::lost;
  const char* title = result.kind == DuelResult::drawn  ? "draw"
                      : result.kind == DuelResult::open ? "network_problems"
                      : result.hasSurrendered           ? (isWon ? "enemy_surrended" : "you_surrended")
                      : isWon                           ? "network_win_title"
                                                        : "network_lose_title";
  // A victory after the end of the war doesn't count in the war.
  const bool isLate = isWon && duel.warEnd > 0 && context.player.now() > duel.warEnd;
  const std::string reason = isLate               ? context.texts["duel_after_war"]
                             : duel.hunt && isWon ? ""
                                                  : reasonOf(context.texts, duel, result.reason);
  kit::Popup& popup = campaign::resultFrame(
      context, app, isWon ? campaign::Result::victory : campaign::Result::offer, context.texts[title],
      duel.opponent.name + (reason.empty() ? "" : " · " + reason), false);
  addLosses(popup.body(), context, result);
  addRank(popup.body(), context, result);

  const float low = popup.frame().y / 2 - 76;
  const bool hasPrize = result.hasPrize() && context.windows.has<kit::open::BattlePrize>();
  popup.body()
      .add<kit::Button>(context,
                        kit::plateButton(context.texts[hasPrize ? "receive_reward" : "continue_real"],
                                         isLost ? kit::ButtonColour::grey : kit::ButtonColour::green),
                        [&popup, &context, hasPrize] {
                          engine::Node* prize =
                              hasPrize ? context.windows.open(kit::open::BattlePrize{}) : nullptr;
                          if (!prize) return popup.hide();
                          prize->onRemove([popup = engine::Ref<kit::Popup>(popup)] {
                            if (popup) popup->hide();
                          });
                        })
      .place({0, low});
  popup.closed = [&app] { app.scenes.go(base::OpenBase{.isFromBattle = true}); };
}

}
