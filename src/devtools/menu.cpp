/*
 * Builds two pages of buttons that lead developers to scenes, windows and widgets, and a BACK
 * button on the stage. What a button does is a Press, a function that receives the context and the
 * page. Small factories make presses that go to a scene, start one by name or open a window; the
 * functions beside them prepare special cases. Both pages run their presses through pressOn, which
 * can report afterwards that nothing has appeared. The BACK button belongs to the stage and not to
 * a page, so it is added once and found again by its type.
 */
#include "devtools/menu.h"

#include "api/clans.h"
#include "api/goods.h"
#include "api/server.h"
#include "base/open_base.h"
#include "base/scene/battle_button.h"
#include "base/scene/hud_buttons.h"
#include "base/scene/task_panel.h"
#include "base/windows/readiness_window.h"
#include "battlefield/open_battle.h"
#include "campaign/open_campaign.h"
#include "devtools/building_editor.h"
#include "devtools/front_editor.h"
#include "devtools/image_list.h"
#include "devtools/memory_scene.h"
#include "devtools/pack_scene.h"
#include "devtools/path_maker.h"
#include "devtools/sample_wars.h"
#include "devtools/test_battle.h"
#include "devtools/test_funds.h"
#include "devtools/tow_editor.h"
#include "devtools/unit_editor.h"
#include "devtools/widget_gallery.h"
#include "devtools/window_page.h"
#include "kit/open_windows.h"
#include "kit/overlays.h"
#include "kit/press.h"
#include "kit/tutor.h"
#include "online/open_army.h"
#include "player/offers.h"
#include "player/player.h"
#include "player/quests.h"
#include "progress/general_screens.h"
#include "shop/open_shop.h"

namespace devtools {

using engine::rgb, kit::Context;
namespace open = kit::open;

namespace {

constexpr engine::Colour PLATE = rgb(0x6b5a3c);

using Press = std::function<void(Context&, Group&)>;

// The scene's request is copied into the press, since the button is tapped long after the table
// has been built.
template <class Scene>
Press go(Scene scene = {}) {
  return [scene](Context&, Group& view) { view.app().scenes.go(scene, engine::Change::fade); };
}

void tellMissing(Context& context, Group& view) {
  view.add<kit::Hint>(context, "That isn't to be had here", 2500);
}

// Opens a scene of devtools.cpp by its name.
Press openScene(std::string name, std::map<std::string, std::string> options = {}) {
  // Name and options are copied for the later tap. If start reports failure, the hint appears at
  // once, without the wait in pressOn.
  return [name, options](Context& context, Group& view) {
    if (!start(view.app().scenes, name, core::StartOptions(options))) tellMissing(context, view);
  };
}

// Asks first whether a window is registered for this type of request, and shows a hint if there is
// none. Requests that need no settings can be left out: window<open::HQPack>() uses a default one.
template <class Request>
Press window(Request request = {}) {
  return [request](Context& context, Group& view) {
    if (!context.windows.has<Request>()) return tellMissing(context, view);
    context.windows.open(request, &view);
  };
}

Press award(open::Award::Occasion occasion) {
  return [occasion](Context& context, Group& view) { openAward(context, view, occasion); };
}

// Does nothing if no offer is running; the text in the menu's table then tells the user so.
void openOffer(Context& context, Group& view) {
  if (const auto offer = context.player.offers.getCurrentSpecialOffer())
    context.windows.open(open::SpecialOffer{.offer = *offer}, &view);
}

// Makes up an offer that ends 100'000 after the player's present time, so the shop can be seen
// without a real one. If product 78 isn't in the dictionary, the offer keeps its default product.
void openTechShop(Context& context, Group& view) {
  player::Offer offer{.type = player::Offer::premiumEnds, .time_end = context.player.now() + 100'000};
  if (const auto* product = context.player.dict.products.find(78)) offer.product = *product;
  context.windows.open(open::UnitsShop{.offer = offer}, &view);
}

void openNoMoney(Context& context, Group& view) {
  engine::Node* window = context.windows.open(open::NoMoney{.missing = 100}, &view);
  // The window closes itself after five seconds. The timer is the window's own, and the check is
  // needed because open can return null.
  if (window) window->after(5000, [window] { window->remove(); });
}

void openBoost(Context& context, Group& view) {
  // The confirmation can come after the menu is gone, so the press keeps a Ref, which can be
  // tested, and not the plain reference.
  const engine::Ref<Group> menu(view);
  context.windows.open(open::Boost{.confirmed =
                                       [&context, menu] {
                                         if (!menu) return;
                                         auto& horn = menu->add<kit::Horn>(context);
                                         horn.place(menu->app().stage().centre() + Vec{300, 0});
                                         horn.rise();
                                       }},
                       &view);
}

void showTask(Context& context, Group& view) {
  auto& quests = context.player.quests;
  // Starts a new daily task only if none is set. The hint appears when that fails as well, because
  // the panel would have no task to show.
  if (!quests.dailyTask().row && !quests.startNextDailyTask())
    return void(view.add<kit::Hint>(context, "There is no task for this player now", 2500));
  auto& panel = view.add<base::TaskPanel>(context, [] {});
  panel.place({55, view.app().stage().centre().y});
  // Updates the panel once more after three seconds, with the panel's own timer.
  panel.after(3000, [&panel] { panel.update(); });
}

void showLesson(Context& context, Group& view) { context.tutor.say(view, {.lesson = 42, .delay = 100}); }

void showHint(Context& context, Group& view) {
  view.add<kit::Hint>(context, context.texts["reached_limit_oil"], 2500);
}

void showPromoCodes(Context& context, Group& view) {
  auto& page = view.add<Group>();  // instead of the settings window, which shows the promo codes in the game
  page.place(view.app().stage().centre());
  // The plate blocks touches, so that taps beside the promo codes don't reach the menu's buttons
  // beneath.
  kit::blockTouches(page.add<engine::Box>(Vec{860, 620}, PLATE));
  context.windows.open(shop::OpenPromoCodes{}, &page);
}

// The builder is put on the stage and not into the menu, as it has to exist until the pack is
// finished. It removes itself then.
void createPack(Context& context, Group& view) { view.app().stage().add<PackBuilder>(context); }

void listPictures(Context& context, Group& view) {
  const std::string file = listImages(view.app(), "");
  view.add<kit::Hint>(context, file.empty() ? "The list couldn't be written" : file, 2500);
}

// Adds the window only if a milestone was missed; otherwise the entry's text in tests() explains
// why nothing opened.
void showReadiness(Context& context, Group& view) {
  if (const store::dict::HForce* missed = home::missedMilestone(context.player))
    view.add<base::ReadinessWindow>(context, *missed);
}

void endPremium(Context& context, Group&) {
  // A negative number of days takes premium time away. The player's data is requested afterwards,
  // so that the game learns of the change.
  context.server.send(api::GetPremium{.days = -1000});
  context.server.updateMyData();
}

open::MorePrizes gadgetPrize() { return {.prize = {.kind = store::Goods::gadget, .number = 10, .id = 1}}; }

}

// The list is static: it is built at the first call and stays in place, which lets Menu keep
// references to its entries. Places are offsets from the middle of the screen, in columns and rows
// 100 apart. The column at x = 0 gets wide buttons. A fourth value is the text for a press that
// opens nothing; for "DEL\nPREM", which opens no window, it serves as the confirmation.
const std::vector<MenuEntry>& menuEntries() {
  static const std::vector<MenuEntry> entries{
      {"ЛОББИ", {0, -300}, openScene("lobby")},
      {"БАЗА", {0, -200}, go<base::OpenBase>()},
      {"ФРОНТ", {0, -100}, go<battlefield::OpenBattle>()},
      {"РЕДАКТОР ЮНИТОВ", {0, 0}, go<OpenUnitEditor>()},
      {"РЕДАКТОР ЗДАНИЙ", {0, 100}, go<OpenBuildingEditor>()},
      {"РЕДАКТОР СТРАТЕГИИ", {0, 200}, go<OpenFrontEditor>()},
      {"ВЫБОР МИССИИ", {0, 300}, go<campaign::OpenMissions>()},
      {"RW\nOFFER", {-500, -300}, window<open::RailwayOffer>()},
      {"BUY\nGIFT", {-500, -200}, window<open::SendGift>()},
      {"GET\nGIFT", {-500, -100}, window<open::ReceiveGift>(), "Nobody has sent a gift"},
      {"OFFER", {-400, -300}, openOffer, "No special offer is running"},
      {"TASK", {-400, -200}, showTask},
      {"ROYAL", {-400, -100}, openRoyalBattle},
      {"TANK &\nSUBCR", {-400, 0}, window<open::TanksOffer>()},
      {"FREE\nPREM", {-400, 100}, window<shop::OpenFreePremium>()},
      {"MORE\nPRIZES", {-400, 200}, window(gadgetPrize())},
      {"NO\nMONEY", {-400, 300}, openNoMoney},
      {"MP\nWND", {-300, -300}, window(open::OnlineWindow{open::OnlineWindow::game})},
      {"AWARD", {-300, -200}, award(open::Award::netplay)},
      {"ДОП\nШТАБ", {-300, -100}, window<open::HQPack>()},
      {"MULTI", {-300, 0}, go<online::OpenArmy>()},
      {"МАГАЗ", {-300, 100}, window(open::Shop{open::Shop::medals})},
      {"UNITS\nSHOP", {-300, 200}, openTechShop},
      {"BOOST", {-300, 300}, openBoost},
      {"TRANS", {300, -300}, window<open::Translate>(), "There is nothing to translate into this language"},
      {"CLANS", {300, -200}, window(open::OnlineWindow{open::OnlineWindow::clans})},
      {"BONUSES", {300, -100}, window<open::PremiumBonuses>()},
      {"ГАДЖЕТЫ", {300, 0}, window<progress::OpenGadgetBoxes>()},
      {"ГОНКА", {300, 100}, openRace},
      {"БУКСИРЫ", {300, 200}, go<OpenTowEditor>()},
      {"LEVEL\nCACHES", {300, 300}, go<OpenPathMaker>()},
      {"CLAN\nAWARD", {400, -300}, award(open::Award::task)},
      {"TUTR", {400, -200}, showLesson},
      {"HINT", {400, -100}, showHint},
      {"BEST", {400, 0}, openBattleOfTheBest},
      {"ПРЕМ", {400, 100}, window<open::Premium>()},
      {"VAZU", {400, 200}, openScene("arena")},
      {"ДУЭЛЬ", {400, 300}, window<open::Challenges>()},
      {"ЧЕМП\nРЕГ", {500, -300}, openRecruitment},
      {"ЧЕМП\nГЛАВ", {500, -200}, window(open::OnlineWindow{open::OnlineWindow::cup})},
      {"PROMO", {500, -100}, window<open::PromoTicket>(), "The server has given no promo code"},
      {"PROMO\nALL", {500, 0}, showPromoCodes},
      {"CREATE\nZIP", {500, 100}, createPack},
      {"VIDEO\nEDITOR", {500, 200}, openScene("staging")},
      {"DEL\nPREM", {-633, -334}, endPremium, "The server was told to end premium"},
      {"TESTS", {500, 300}, go<OpenTests>()},
  };
  return entries;
}

namespace {

constexpr engine::Ms ANSWER = 1500;

// Does what a button of the menu does. If nothing has opened after the time ANSWER, shows `missingText`.
void pressOn(kit::Context& context, Group& view, const Press& press, const char* missingText) {
  // Counted before the press, to compare later. Windows may land in the page or on the stage, so
  // both counts are needed: if the page grows from 5 children to 6, no hint is shown.
  const int inScene = view.count(), above = view.app().stage().count();
  press(context, view);
  // Presses without a text, such as those that change the scene, need no check.
  if (!missingText) return;
  view.after(ANSWER,
             [&, inScene, above, missingText] {  // some buttons ask the server before they open a window
               if (view.count() == inScene && view.app().stage().count() == above)
                 view.add<kit::Hint>(context, missingText, 2500);
             });
}

// Stays on the stage while scenes change beneath it, and logs the name of each new scene.
class BackButton : public Group {
 public:
  explicit BackButton(engine::Parent parent) : Group(parent) {
    addSquare(*this, {app().stage().width / 2 - 200, 20}, {50, 25}, PLATE, "BACK", [this] {
      // An editor may object to leaving, for which mayLeave is asked. Scenes that aren't an
      // EditorPage are left at once.
      auto* editor = dynamic_cast<EditorPage*>(app().scenes.current());
      if (!editor || editor->mayLeave()) app().scenes.go(OpenMenu{});
    });
    eachFrame([this](engine::Ms) {
      // The assignment inside the log call remembers the name, so a scene is logged once and not
      // in every frame.
      if (app().scenes.name() != scene) app().log("scene: " + (scene = app().scenes.name()));
    });
  }

 private:
  std::string scene;
};

}

// Every Menu calls this, but the button of an earlier one is still on the stage; the search
// prevents a second.
void addMenuButton(engine::Stage& top) {
  for (int i = 0; i < top.count(); ++i)
    if (dynamic_cast<BackButton*>(&top.child(i))) return;
  top.add<BackButton>();
}

// Changes only the visibility, so the button keeps its place and its log. Without a button on the
// stage, nothing happens.
void showMenuButton(engine::Stage& top, bool isShown) {
  for (int i = 0; i < top.count(); ++i)
    if (auto* back = dynamic_cast<BackButton*>(&top.child(i))) back->visible = isShown;
}

Menu::Menu(engine::Parent parent, kit::Context& context, const OpenMenu& open) : EditorPage(parent, context) {
  if (open.hasFunds) giveTestFunds(context.player);
  // The clan is requested only when the menu was opened with funds and the player's clan_id is
  // above 0. The answer is merely logged.
  if (const int clan = context.player.getSetting("clan_id"); open.hasFunds && clan > 0)
    context.server.ask(*this, api::GetClanFullInfo{clan},
                       [this](const api::Result<api::GetClanFullInfo>& answer) {
                         if (answer) app().log("USER CLAN " + std::to_string(answer->id));
                       });
  // The menu is made for a screen that is 1366 wide. On a narrower screen, the menu is scaled down.
  const engine::Stage& screen = app().stage();
  constexpr float WIDE = 1366;
  // Never above 1, so wide screens don't enlarge the menu.
  const float part = std::min(1.f, screen.width / WIDE);
  // The width is divided by the scale because the controls multiply it again. On a screen 683
  // wide, part is 0.5 and x is 683, which is drawn at 341.5, the true middle.
  const Vec middle{screen.width / part / 2, screen.height / 2};
  controls.scale(part);
  // Makes up for the height, which wasn't divided: at a height of 768 and part 0.5, the middle 384
  // shrinks to 192, and this adds the other 192.
  controls.y = screen.height * (1 - part) / 2;
  // The press refers to the entry itself, which is allowed because menuEntries() returns a list
  // that lasts.
  for (const MenuEntry& entry : menuEntries())
    addSquare(controls, middle + entry.at, entry.at.x == 0 ? Vec{300, 60} : Vec{70, 60}, PLATE, entry.label,
              [this, &entry] { pressOn(this->context, *this, entry.press, entry.missingText); });
  controls.add<base::DailyAwardBtn>(context).place({100, screen.height - 50});
  controls.add<base::BattleButton>(context).place({100, screen.height - 200});
  controls.add<base::MegaTaskButton>(context).place({100, screen.height - 400});
  addMenuButton(app().stage());
  app().input.onKey(*this, [this](std::string_view key, bool isDown) {
    if (key == "back" && isDown) app().scenes.go(base::OpenBase{});
    // Claims both the press and the release of the back key, though only the press leads to the
    // base.
    return key == "back";
  });
}

// --- scenes without a button

namespace {

struct Test {
  std::string label;
  Press press;
  const char* missingText = nullptr;
};

std::vector<Test> tests() {
  std::vector<Test> all{
      {"memory", go<OpenMemory>()},
      {"client pack", go<OpenPack>()},
      {"packs shop", window<shop::OpenPacksShop>()},
      {"medals shop", window<shop::OpenMedalsShop>()},
      {"army outdated", showReadiness, "Nothing of this player's army is outdated"},
      {"list of pictures", listPictures},
      {"all windows", go<OpenWindows>()},
  };
  all.push_back({"first handshake", openScene("handshake")});
  all.push_back({"arena with a bot", openScene("arena", {{"bot", "1"}})});
  // One button for each test battle and, below, for each gallery page, so new ones appear here
  // without a change.
  for (const TestBattle& test : testBattles())
    all.push_back({"test: " + std::string(test.name), openScene("test", {{"scene", test.name}})});
  for (const std::string_view page : WidgetGallery::pages())
    all.push_back({"kit: " + std::string(page), go(OpenWidgetGallery{std::string(page)})});
  return all;
}

}

Tests::Tests(engine::Parent parent, kit::Context& context, const OpenTests&) : EditorPage(parent, context) {
  constexpr float LEFT = 140, TOP = 100, ACROSS = 215, DOWN = 62;
  Vec at{LEFT, TOP};
  for (const Test& test : tests()) {
    // The test is copied into the press, unlike in Menu, because the list from tests() ends with
    // this loop.
    addSquare(controls, at, {200, 50}, PLATE, test.label,
              [this, test] { pressOn(this->context, *this, test.press, test.missingText); });
    at.x += ACROSS;
    // Starts a new row when the next button would be too close to the right edge. On a screen 1366
    // wide, x runs from 140 to 1215, and the next, 1430, is beyond 1266: six buttons per row.
    if (at.x > app().stage().width - 100) at = {LEFT, at.y + DOWN};
  }
}

}
