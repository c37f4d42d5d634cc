/*
 * Downloads the client pack behind a loading screen and goes on to the base. Showing the scene
 * starts the download, whose progress moves a bar and a percentage. Success leads straight to
 * play, while failure swaps the bar for two buttons, one of which starts the download again. A
 * separate node creates such a pack and reports the result.
 */
#include "devtools/pack_scene.h"

#include <cmath>

#include "api/server.h"
#include "base/open_base.h"
#include "kit/button.h"
#include "kit/loading_screen.h"
#include "kit/text.h"
#include "player/player.h"

namespace devtools {

using engine::Vec;

namespace {
constexpr float BAR = 178;  // width of the progress bar
const std::string SKILLBAR = "gui/loading/skillbar-";
}

PackScene::PackScene(engine::Parent parent, kit::Context& context, const OpenPack&)
    : Scene(parent), context(context), pack(app(), context.server.address(), context.player.edition.party) {
  add<kit::LoadingScreen>(context, false).showPlates();
  auto& page = add<engine::Group>();
  page.place(app().stage().centre());
  page.add<kit::Label>("ИДЕТ ЗАГРУЗКА ФАЙЛОВ", engine::TextStyle{.font = "RussiaBlack", .size = 30})
      .place({0, 285});

  line = &page.add<engine::Group>();
  line->place({0, 340});
  line->add<engine::Picture>(SKILLBAR + "wide-shadow");
  line->add<engine::Picture>(SKILLBAR + "wide-bg");
  // Cuts off whatever of the fill lies outside, so moving the fill sideways is enough to show
  // progress.
  auto& window = line->add<engine::Clip>(Vec{BAR, 40});
  bar = &window.add<engine::Group>();
  bar->add<engine::Picture>(SKILLBAR + "fill-blue");
  line->add<engine::Picture>(SKILLBAR + "wide-frame");
  line->add<engine::Picture>(SKILLBAR + "wide-light-add");
  figure = &line->add<engine::Text>(
      "", engine::TextStyle{.font = "RussiaBlack", .size = 22, .shadow = engine::rgb(0)});
  buttons = &page.add<engine::Group>();
  buttons->place({0, 343});
  // Needs bar and figure, so it comes after both are made.
  show(0);
}

void PackScene::didShow() { fetch(); }

void PackScene::fetch() {
  // On a retry, this removes the two buttons before the bar returns to nearly the same place.
  buttons->clear();
  line->visible = true;
  pack.fetch([this](double part) { show(part); },
             [this](bool isThere) {
               if (isThere)
                 play();
               else
                 offer();
             });
}

void PackScene::offer() {
  line->visible = false;
  buttons->add<kit::Button>(context, kit::plateButton("RETRY"), [this] { fetch(); }).place({-150, 0});
  buttons
      ->add<kit::Button>(context, kit::plateButton("PLAY WITHOUT", kit::ButtonColour::grey),
                         [this] { play(); })
      .place({150, 0});
}

void PackScene::play() {
  show(1);
  app().scenes.go(base::OpenBase{}, engine::Change::fade);
}

// Rounds up, so the first bytes already show 1%. At 0.5, the fill stands at -178 + 1.78 * 50 =
// -89, half of it visible; at 1 it stands at 0.
void PackScene::show(double part) {
  const int percent = int(std::ceil(part * 100));
  bar->x = -BAR + BAR / 100 * float(percent);
  figure->set(std::to_string(percent) + "%");
}

PackBuilder::PackBuilder(engine::Parent parent, kit::Context& context)
    : Group(parent), pack(app(), context.server.address(), context.player.edition.party) {
  // The pack is a member, so this node has to stay until the callback has run.
  pack.create([this](bool isDone) {
    app().ports().system.alert(isDone ? "Success" : "Fail", isDone ? "ZIP is ready" : "Error creating ZIP");
    remove();
  });
}

}
