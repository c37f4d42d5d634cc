#include "campaign/results.h"

#include "api/reports.h"
#include "api/server.h"
#include "base/open_base.h"
#include "battlefield/objectives.h"
#include "campaign/guide.h"
#include "campaign/look.h"
#include "campaign/open_campaign.h"
#include "kit/icon.h"
#include "kit/press.h"
#include "kit/sounds.h"
#include "kit/windows.h"
#include "player/player.h"
#include "player/records.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace campaign {

using engine::Align, engine::Picture, engine::rgb, engine::Vec;

namespace {

constexpr float FRAME_TOP = -345;
const engine::Colour DIM = rgb(0x9A947F);

void comeIn(engine::Node& row, int number) {
  row.from({.scale = 1.2f, .alpha = 0}, {.time = 300, .delay = 400 + 100.0 * number});
}

void addRows(engine::Group& body, kit::Context& context, const battlefield::OpenBattle& battle,
             const battle::Outcome& outcome) {
  const auto reached = context.player.records.getMissionGoals(battle.mission, battle.isPacked);
  const auto texts = battlefield::objectiveTexts(context, battle.mission, battle.isPacked);
  for (std::size_t i = 0; i < texts.size(); ++i) {
    auto& row = body.add<engine::Group>();
    row.place({-118, FRAME_TOP + 218 + 75.f * float(i)});
    row.add<Picture>("gui/popup-win-new/row-bg", Vec{560, 74});
    const bool isNew = std::ranges::find(outcome.newGoals, int(i) + 1) != outcome.newGoals.end();
    row.add<Picture>(isNew ? "gui/missions/medal-big" : "gui/missions/medal-bw-big", Vec{50, 51}).x = -242;
    auto& title = row.add<kit::TextShadow>(
        texts[i].title,
        engine::TextStyle{.size = 18, .colour = reached[i] ? AMBER : DIM, .align = Align::left});
    title.place({-204, -12});
    title.fit(400);
    auto& text = row.add<kit::TextShadow>(
        texts[i].text,
        engine::TextStyle{.size = 21, .colour = reached[i] ? PALE : DIM, .align = Align::left});
    text.place({-204, 9});
    text.fit(400);
    if (reached[i]) row.add<Picture>("gui/missions/check", Vec{40, 38}).x = 242;
    comeIn(row, int(i) + 1);
  }
}

void addReason(kit::Popup& popup, const std::string& reason, float y, bool isGoal = false) {
  auto& panel = popup.body().add<engine::Group>();
  panel.y = y;
  panel.add<Picture>("gui/popup-win-new/row-bg", Vec{640, 90});
  if (isGoal) panel.add<Picture>("gui/missions/medal-bw-big", Vec{68, 70}).x = -270;
  auto& text = panel.add<kit::TextShadow>(reason, engine::TextStyle{.size = 30, .colour = PALE});
  text.x = isGoal ? 30 : 0;
  text.fit(520);
}

}

kit::Popup& resultFrame(kit::Context& context, engine::App& app, const char* picture,
                        const std::string& headline, const std::string& below, bool isWon) {
  // In the scene: whatever it opens, such as the prize wheel, lies above it.
  auto& popup = context.windows.present().add<kit::Popup>(
      context, kit::PopupStyle{.frame = picture, .hideCloseButton = !isWon});
  popup.place(app.stage().centre());
  const float top = -popup.frame().y / 2;
  auto& title = popup.body().add<kit::TextShadow>(headline, engine::TextStyle{.size = 46, .colour = AMBER});
  title.place({0, top + 79});
  title.fit(600);
  auto& second = popup.body().add<kit::TextShadow>(below, engine::TextStyle{.size = 26, .colour = PALE});
  second.place({0, top + 150});
  second.fit(680);
  return popup;
}

void showVictory(kit::Context& context, engine::App& app, const battlefield::OpenBattle& battle,
                 const battle::Outcome& outcome, const Rewards& rewards) {
  context.sounds.play("victory");
  kit::Popup& popup = resultFrame(context, app, "gui/popup-win-new/popup-win",
                                  context.texts["congratulations"], context.texts["mission_completed"], true);
  addRows(popup.body(), context, battle, outcome);

  auto& heading = popup.body().add<kit::TextShadow>(context.texts["reward_header"],
                                                    engine::TextStyle{.size = 26, .colour = AMBER});
  heading.place({286, FRAME_TOP + 186});
  heading.fit(190);
  const std::pair<store::Currency, int> paid[] = {{store::Currency::badges, rewards.medals},
                                                  {store::Currency::steel, rewards.steel},
                                                  {store::Currency::soldiers, rewards.soldiers}};
  for (int i = 0; i < 3; ++i) {
    auto& row = popup.body().add<engine::Group>();
    row.place({286, FRAME_TOP + 248 + 98.f * float(i)});
    row.add<Picture>("gui/popup-win-new/reward-bg", Vec{176, 88});
    row.add<kit::Icon>(context, paid[i].first, 0.72f).x = -44;
    row.add<kit::TextShadow>(std::to_string(paid[i].second), engine::TextStyle{.size = 38}).x = 36;
    comeIn(row, i + 1);
  }

  auto& next = popup.body().add<kit::Button>(context, kit::plateButton(context.texts["continue"]),
                                             [&popup] { popup.hide(); });
  next.place({0, popup.frame().y / 2 - 76});
  const bool isFirst = battle.mission == 1 && !battle.isPacked &&
                       std::ranges::find(outcome.newGoals, 1) != outcome.newGoals.end();
  popup.closed = [&context, &app, missions = OpenMissions{battle.mission, battle.isPacked}, isFirst] {
    if (isFirst) {
      context.player.setSetting("last_tutorial_step2", 10);
      context.server.send(api::LastTutorialStep2{});
    }
    app.scenes.go(missions);
  };
}

void showDefeat(kit::Context& context, engine::App& app, const battlefield::OpenBattle& battle,
                const battle::Outcome& outcome) {
  context.sounds.play("lose");
  const bool isFifth = context.player.getSetting("loses_show") % 5 == 0;
  const bool isGoalLost = outcome.reason == battle::EndReason::failPrimary;
  kit::Popup& popup = resultFrame(
      context, app, isFifth ? "gui/popup-win-new/popup-defeat2" : "gui/popup-win-new/popup-defeat",
      context.texts["mission_failed"], context.texts[isGoalLost ? "primary_fail" : "fail_reason"], false);
  const store::dict::Mission& mission = context.player.dict.missionsOf(battle.isPacked)[battle.mission];
  const std::string reason =
      isGoalLost                                         ? std::string(mission.target1_name)
      : outcome.reason == battle::EndReason::failArmy    ? context.texts["army_fully_destroyed"]
      : outcome.reason == battle::EndReason::failTimeout ? context.texts["army_time_out"]
                                                         : context.texts["you_surrended"];
  addReason(popup, reason, isFifth ? -90 : -20, isGoalLost);

  const auto openMissions = [&app, missions = OpenMissions{battle.mission, battle.isPacked}] {
    app.scenes.go(missions);
  };
  popup.closed = openMissions;
  const float bottom = popup.frame().y / 2 - 86;
  popup.body()
      .add<kit::Button>(context, kit::plateButton(context.texts["continue"], kit::ButtonColour::grey),
                        [&popup] { popup.hide(); })
      .place({-140, bottom});
  auto& retry = popup.body().add<kit::Button>(
      context, kit::plateButton(context.texts["retry"]), [&context, &app, &popup, battle] {
        context.server.send(api::SendStats{battle.mission, "replays"});
        popup.closed = [&app, battle = battlefield::OpenBattle(battle)]() mutable {
          battle.isRestart = true;
          app.scenes.go(battle);
        };
        popup.hide();
      });
  retry.place({140, bottom});

  if (isFifth) {
    popup.body()
        .add<kit::Button>(
            context,
            kit::plateButton(context.texts["get_backups"], kit::ButtonColour::orange, kit::ButtonSize::wide),
            [&app] { app.bus.send(battlefield::ReinforcementsWanted{}); })
        .place({0, 60});
  } else if (context.player.getSetting("battles") <= 2 && context.player.getSetting("no_tutorial") == 0) {
    popup.after(1000, [&popup, &context, &app, target = engine::Ref<kit::Button>(retry)] {
      auto& board = app.stage().add<kit::Tutorial>(
          context, kit::Tutorial::base, [&app, &context, target](kit::Tutorial::Event event) {
            if (event == kit::Tutorial::close && target)
              app.stage().add<kit::Spotlight>(context).direct(*target, 0.15f);
          });
      board.place(app.stage().centre());
      board.show(18, 300);
      (void)popup;
    });
  }
}

void showDisconnect(kit::Context& context, engine::App& app) {
  context.sounds.play("lose");
  kit::Popup& popup = resultFrame(context, app, "gui/popup-win-new/popup-defeat",
                                  context.texts["network_problems"], context.texts["mission_failed"], false);
  addReason(popup, context.texts["network_problems_desc"], -20);
  popup.closed = [&app] { app.scenes.go(base::OpenBase{.isFromBattle = true}); };
  popup.body()
      .add<kit::Button>(context, kit::plateButton(context.texts["continue"], kit::ButtonColour::grey),
                        [&popup] { popup.hide(); })
      .place({0, popup.frame().y / 2 - 86});
}

}
