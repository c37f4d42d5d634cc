/*
 * Builds a staged battle for the chosen level and runs it. The constructor only prepares the
 * setup; didShow() loads the map, and its single step turns the setup into a battle, then puts the
 * staging, the field and the panel on top of it. Choosing another level opens a new scene.
 */
#include "devtools/staging_scene.h"

#include "battlefield/load_battle.h"
#include "kit/overlays.h"
#include "player/player.h"

namespace devtools {

StagingScene::StagingScene(engine::Parent parent, kit::Context& context, const OpenStaging& open)
    : Scene(parent),
      context(context),
      level(open.level),
      setup(battlefield::setupFor(app(), context.player, battle::stagingRules())) {}

void StagingScene::didShow() {
  battlefield::loadBattle(
      *this, context, setup,
      {.map = level.name(context.player.dict),
       .isOnline = level.isOnlineMap(),
       .isCovered = true,
       .steps = {[this] {
         // The battle comes first because the staging, the field and the panel are built on it.
         // The move uses up `setup`.
         battle = std::make_unique<battle::Battle>(std::move(setup));
         staging = std::make_unique<battle::Staging>(*battle);
         // This battle has no fog, but the ground outside the map is darker: units can't stand there.
         field =
             &add<battlefield::Field>(context, *battle, battlefield::FieldOptions{.fog = {.darkness = 0.2f}});
         add<StagingPanel>(context, *field, *staging, level,
                           [this](const LevelChoice& next) { app().scenes.go(OpenStaging{next}); });
       }},
       .done = [this] { eachFrame([this](engine::Ms elapsed) { field->run(elapsed); }); },
       .failed =
           [this](const std::string& problem) {
             app().stage().add<kit::Hint>(context, problem, 5000);
             app().scenes.go(OpenMenu{});
           }});
}

void StagingScene::willHide() {
  endAll();
  // The clock belongs to the shared context, so it is set going for the next scene.
  context.gameClock.start();
}

}
