/*
 * Shows the player's name, number and currencies as one centred text, read anew from the data
 * whenever a setting changes.
 */
#include "app/player_scene.h"

namespace app {

PlayerScene::PlayerScene(engine::Parent parent, kit::Context& context, const OpenPlayer&)
    : Scene(parent), data(context.data) {
  const engine::Stage& stage = app().stage();
  // Added before the text, so that it lies behind it.
  auto& ground = add<engine::Box>(engine::Vec{stage.width, stage.height}, engine::rgb(0x1C2418));
  ground.x = stage.centre().x, ground.y = stage.centre().y;
  lines = &add<engine::Text>("", engine::TextStyle{.font = "assets/fonts/corvessa.ttf",
                                                   .size = 40,
                                                   .colour = engine::rgb(0xE8E2C8),
                                                   .align = engine::Align::centre,
                                                   .width = 900});
  lines->x = stage.centre().x, lines->y = stage.centre().y;
  // The listener below hears only of later changes, so the first text is written here.
  write();
  listen<data::SettingChanged>([this](const data::SettingChanged&) { write(); });
}

void PlayerScene::write() {
  std::string text = data.getText("username") + '\n';
  const std::int64_t id = data.getSetting("id");
  // As long as the id is 0, the player has no number and dots take its place; an id of 57 gives
  // "No. 57".
  text += id ? "No. " + std::to_string(id) : "...";
  text += '\n';
  // Shown from top to bottom in this order. Two words differ from the names in the data: "coins"
  // are the balance, "medals" the badges.
  const std::pair<const char*, data::Currency> purses[] = {{"coins", data::Currency::balance},
                                                           {"steel", data::Currency::steel},
                                                           {"soldiers", data::Currency::soldiers},
                                                           {"medals", data::Currency::badges},
                                                           {"horns", data::Currency::horns}};
  for (const auto& [name, currency] : purses)
    text += '\n' + core::formatNumber(data.amount(currency)) + ' ' + name;
  lines->set(text);
}

}
