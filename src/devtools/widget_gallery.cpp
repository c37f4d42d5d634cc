/*
 * Fills a scene with samples of the game's widgets, one page at a time. The constructor draws a
 * background, looks for the wanted name in KIT_PAGES and calls the plain function beside it, which
 * adds widgets at fixed places or opens a window. Several pages call hud() first, to have a full
 * screen behind what they show. Pages work on the context's own player and can change it:
 * ensureTask() may start a quest, and tasks() writes a setting and the quest's result.
 */
#include "devtools/widget_gallery.h"

#include "base/scene/battle_button.h"
#include "base/scene/destroy_area.h"
#include "base/scene/hud_buttons.h"
#include "base/scene/pin.h"
#include "base/scene/task_panel.h"
#include "base/windows/amount_slider.h"
#include "kit/animations.h"
#include "kit/blackout.h"
#include "kit/card.h"
#include "kit/card_box.h"
#include "kit/conveyer.h"
#include "kit/currency_bar.h"
#include "kit/fit.h"
#include "kit/input_box.h"
#include "kit/loading_screen.h"
#include "kit/message_box.h"
#include "kit/overlays.h"
#include "kit/press.h"
#include "kit/tabs.h"
#include "kit/tutor.h"
#include "kit/window.h"
#include "player/player.h"
#include "player/quests.h"
#include "player/wallet.h"
#include "progress/skill_bar.h"
#include "store/goods.h"

namespace devtools {

using namespace engine;
using namespace kit;

namespace {

// `fill` is a plain function pointer, so a page can't carry data of its own. `name` only views its
// text, which has to outlive the table, as the string literals in KIT_PAGES do.
struct Page {
  std::string_view name;
  void (*fill)(WidgetGallery&, Context&);
};

// The running `y` puts each block below the one before: three rows of plates take it from 80 to
// 350, and later steps to 480 and 550. A new row moves everything after it.
void buttons(WidgetGallery& gallery, Context& context) {
  float y = 80;
  for (ButtonSize size : {ButtonSize::normal, ButtonSize::small, ButtonSize::wide}) {
    float x = 140;
    for (ButtonColour colour : {ButtonColour::green, ButtonColour::orange, ButtonColour::blue,
                                ButtonColour::red, ButtonColour::grey}) {
      gallery.add<Button>(context, plateButton(context.texts["pick_up_reward"], colour, size)).place({x, y});
      x += size == ButtonSize::wide ? 265 : 250;
    }
    y += 90;
  }
  auto& dim = gallery.add<Button>(context, plateButton(context.texts["upgrade"]));
  dim.place({140, y});
  dim.setActive(false);
  auto& bw = gallery.add<Button>(context, plateButton(context.texts["upgrade"]));
  bw.place({390, y});
  bw.setGrey(true);
  gallery.add<Button>(context, ButtonStyle{.image = {"basescene/build-btn"}}).place({600, y + 20});
  gallery.add<Button>(context, ButtonStyle{.image = {"basescene/settings-btn"}}).place({720, y + 10});
  gallery
      .add<Button>(context, ButtonStyle{.image = {"basescene/netplay-btn"},
                                        .label = context.texts["online_game"],
                                        .yShift = 37})
      .place({860, y + 20});
  gallery
      .add<Button>(context, ButtonStyle{.image = {"basescene/commanders-btn"},
                                        .label = context.texts["generals"],
                                        .yShift = 25})
      .place({1060, y + 20});
  gallery.add<DebugButton>(context, "DEV", 40).place({1230, y});

  y += 130;
  for (int value : {0, 30, 100})
    gallery.add<base::AmountSlider>(context, base::AmountSlider::Style{.value = value})
        .place({150 + float(value) * 4.4f + (value == 30 ? 170.f : 0.f), y});
  gallery.add<CountdownPlate>(context).place({850, y});
  auto& timer = gallery.add<CountdownPlate>(context);
  timer.place({1000, y});
  timer.start(3725);
  auto& late = gallery.add<CountdownPlate>(context);
  late.place({1150, y});
  late.start(45);
  y += 70;
  gallery.add<Spinner>(context).place({60, y});
  gallery.add<Spinner>(context, Spinner::yellow).place({130, y});
  float x = 220;
  for (const char* kind : {"def", "gold", "silver", "bronze"}) {
    auto& trophy = gallery.add<Trophy>(context, TrophyStyle{.kind = kind, .width = 62, .height = 60});
    trophy.place({x, y});
    trophy.shine();
    x += 80;
  }
  auto& grey = gallery.add<Trophy>(context, TrophyStyle{.width = 62, .height = 60});
  grey.place({x, y});
  grey.setGrey(true);
}

void texts(WidgetGallery& gallery, Context&) {
  float y = 60;
  for (float size : {20.f, 28.f, 40.f, 65.f}) {
    gallery.add<Label>("To battle! 1.234.567 ЖДЁМ ÜÉŐŻ", TextStyle{.size = size, .align = Align::left})
        .place({40, y});
    // The step grows with the letters: size 20 moves the next line down by 40, size 40 by 64. With
    // a fixed step, big lines would overlap.
    y += size * 1.2f + 16;
  }
  const core::Placeholder values[] = {{"##1", "Fire support"}, {"##2", "12 tanks"}, {"#", "5"}};
  float x = 180;
  for (Align align : {Align::left, Align::centre, Align::right}) {
    gallery.add<Box>(Vec{300, 210}, rgb(0x202018, 0.5f)).place({x, 440});
    gallery
        .add<RichText>(
            "The general asks for ##1 ##< : @double@ strength, and ##2 before noon. ##N Days left: @#@ !",
            RichStyle{.size = 28, .width = 300, .align = align}, values)
        .place({x, 440});
    x += 330;
  }
  gallery.add<Box>(Vec{300, 210}, rgb(0x202018, 0.5f)).place({x, 440});
  gallery
      .add<RichText>(
          "Words flow around a picture in the corner, and below it they have the whole width again.",
          RichStyle{.size = 26, .width = 300, .align = Align::left, .gap = {100, 80}})
      .place({x, 440});
  // `gap` only keeps room free in the text; the picture is a separate node that must be fitted
  // into it by hand. The column is 300 wide around x = 1170, so it starts at 1020 and the gap ends
  // at 1120. The picture, 90 wide around 1070, covers 1025 to 1115.
  gallery.add<Box>(Vec{90, 70}, rgb(0xc08030)).place({x - 100, 390});
  auto& fitted = gallery.add<Label>("A long label that shrinks until it fits", TextStyle{.size = 40});
  fitted.place({300, 640});
  fitted.fit(400);
  gallery.add<Label>("Plain text on several lines, wrapped by measure", TextStyle{.size = 30, .width = 300})
      .place({760, 650});
}

void languages(WidgetGallery& gallery, Context&) {
  float y = 60;
  // The Arabic sample runs from right to left but has digits and Latin letters inside, which run
  // the other way. Thai, Chinese and Japanese put no spaces between words, so a wrap that looks
  // only for spaces finds too few places to break.
  for (const char* text : {"Chỉ huy trưởng, đội xe tăng số 34", "مرحبا أيها القائد، 12 دبابة T-34 وصلت",
                           "ผู้บัญชาการ รถถังพร้อมรบแล้ว", "指挥官，十二辆坦克已经到达。",
                           "司令官、戦車が到着しました。", "지휘관님, 전차가 도착했습니다"}) {
    gallery.add<Label>(text, TextStyle{.size = 40}).place({360, y});
    gallery.add<Text>(text, TextStyle{.font = "RussiaBlack", .size = 24, .width = 300}).place({950, y});
    y += 110;
  }
}

void fitting(WidgetGallery& gallery, Context& context) {
  float x = 160;
  // The first way gives only a width. The last two differ only in `alignX`, so side by side they
  // show which part of the picture a crop keeps.
  for (const Fit& way : {Fit{.size = {200, 0}}, Fit{.size = {200, 200}, .mode = Fit::contain},
                         Fit{.size = {200, 200}, .mode = Fit::fill, .isCropped = true},
                         Fit{.size = {200, 200}, .mode = Fit::fill, .isCropped = true, .alignX = -1}}) {
    gallery.add<Box>(Vec{200, 200}, rgb(0x202018, 0.5f)).place({x, 180});
    auto& picture = gallery.add<Picture>("maps/level1");
    picture.place({x, 180});
    fit(picture, way);
    x += 260;
  }
  auto& band = gallery.add<Conveyer>(
      Conveyer::Style{.length = 1600, .width = 120, .speed = 0.2f, .isGroundVisible = true});
  band.place({600, 460});
  // Eight trophies, 200 apart, match the band's length of 1600: they stand at 100, 300 and so on
  // up to 1500, half a gap from either end.
  for (int i = 0; i < 8; ++i)
    band.put(gallery.add<Trophy>(context, TrophyStyle{.kind = "gold"}), 100 + float(i) * 200);
  band.forward();
}

// The task panel needs a task. False: this player has none left.
bool ensureTask(Context& context) {
  // || stops at the first true operand, so a new task starts only if there is none yet. Opening a
  // page again doesn't move the player on to another task.
  return context.player.quests.dailyTask().row || context.player.quests.startNextDailyTask();
}

// Also the background of the lesson, spotlight and loading pages, so a change here shows there
// too. Widgets on the right are placed from the stage's width `w` and keep their distance from
// that edge on wider screens.
void hud(WidgetGallery& gallery, Context& context) {
  const float w = gallery.app().stage().width;
  float y = 60;
  for (auto kind : {store::Currency::balance, store::Currency::steel, store::Currency::soldiers,
                    store::Currency::badges}) {
    // The <= relies on the order of the Currency values: kinds up to steel get a limit of 5000,
    // later ones 0. Reordering them changes which bars have a limit.
    auto& bar = gallery.add<CurrencyBar>(
        context, CurrencyBar::Style{.currency = kind,
                                    .value = context.player.wallet.amount(kind),
                                    .limit = kind <= store::Currency::steel ? 5000 : 0});
    bar.place({130, y});
    if (kind == store::Currency::badges) bar.showMark(true);
    y += 82;
  }
  auto& battle = gallery.add<base::BattleButton>(context);
  battle.place({130, 650});
  battle.openPanel();
  gallery.add<Button>(context, ButtonStyle{.image = {"basescene/build-btn"}}).place({80, 480});
  if (ensureTask(context)) gallery.add<base::TaskPanel>(context, [] {}).place({160, 440});
  gallery.add<base::ArmyButton>(context).place({w - 100, 560});
  gallery.add<base::MegaTaskButton>(context).place({w - 90, 420});
  auto& shop = gallery.add<base::UnitsShopBtn>(context);
  shop.place({w - 90, 270});
  shop.setMode(base::UnitsShopBtn::red, 7260);
  gallery.add<base::UnitsShopBtn>(context).place({w - 260, 270});
  gallery.add<base::ClansButton>(context).place({w / 2, 6});
  gallery.add<base::ExtendButton>(context, Vec{900, 400});
  auto& award = gallery.add<base::DailyAwardBtn>(context);
  award.place({700, 400});
  award.update();
  float x = 420;
  for (base::Pin::Kind kind : {base::Pin::money, base::Pin::metal, base::Pin::sol, base::Pin::tech,
                               base::Pin::research, base::Pin::gadget}) {
    gallery
        .add<base::Pin>(
            context,
            base::Pin::Style{.kind = kind, .id = kind == base::Pin::tech ? 1 : 0, .value = 25, .info = 1},
            [](int) {})
        .place({x, 290});
    x += 110;
  }
  auto& area =
      gallery.add<base::BuildingDestroyArea>(context, [](base::BuildingDestroyArea::Answer, Node&) {});
  area.place({w - 380, 0});
  area.show();
}

void cards(WidgetGallery& gallery, Context& context) {
  using P = Card::Props;
  const P props[] = {{P::resource, store::Currency::balance, 0, 250},
                     {P::resource, store::Currency::steel, 0, 40},
                     {P::resource, store::Currency::soldiers, 0, 8},
                     {P::resource, store::Currency::badges, 0, 3},
                     {P::resource, store::Currency::horns, 0, 5},
                     {P::unit, {}, 31, 5},
                     {P::unit, {}, 5, 2},
                     {P::gadget, {}, 1, 4},
                     {P::building, {}, 26, {}},
                     {P::general, {}, 5, 24},
                     {P::reward, {}, 1, {}}};
  float x = 110, y = 130;
  for (const P& p : props) {
    auto& group = gallery.add<Group>();
    group.place({x, y});
    group.scale(Card::evenScale(p.kind));
    group.add<Card>(context, p).pulseAmount();
    x += 205;
    // Six cards fit in a row: the sixth is at 1135, and a seventh would be at 1340. The eleven
    // cards so make rows at y = 130 and 350, and the shorter second row leaves room for the skill
    // bars.
    if (x > 1300) {
      x = 110;
      y += 220;
    }
  }
  gallery.add<progress::SkillBar>(context, progress::SkillBar::wide, 20, 15, 10).place({1240, 320});
  gallery.add<progress::SkillBar>(context, progress::SkillBar::narrow, 150, 100, 0).place({1240, 360});
  x = 80;
  for (int id : {1, 5, 20, 31, 39, 45, 60}) {
    gallery.add<Icon>(context, Icon::unit, id, IconStyle{.hasBackground = true}).place({x, 560});
    gallery.add<Icon>(context, Icon::unit, id, IconStyle{.mode = IconMode::pin}).place({x, 670});
    x += 120;
  }
  gallery.add<Icon>(context, Icon::general, 5, IconStyle{.hasBackground = true}).place({x + 20, 560});
  gallery.add<Icon>(context, Icon::general, 6).place({x + 160, 560});
  gallery.add<Icon>(context, Icon::gadget, 2, IconStyle{.scale = 0.5f}).place({x + 300, 560});
  for (auto kind : {store::Currency::balance, store::Currency::steel, store::Currency::soldiers,
                    store::Currency::badges, store::Currency::horns, store::Currency::gold}) {
    gallery.add<Icon>(context, kind, 0.8f).place({x, 680});
    x += 80;
  }
}

// The kind is a template argument because a Page can only hold a function that takes the gallery
// and the context. Each window<...> in KIT_PAGES is a separate function of that form.
template <WindowKind KIND>
void window(WidgetGallery& gallery, Context& context) {
  auto& w = gallery.add<Window>(context, WindowStyle{.kind = KIND, .title = context.texts["generals"]});
  w.body().add<Button>(context, plateButton(context.texts["upgrade"])).y = w.frame().y / 2 - 66;
  w.show();
}

// Shows one task in two states, although the player has just one row for it. The first panel is
// built before anything is counted, the second while the task counts as finished. Then the result
// drops to half, and only the first panel is updated. The panels differ because of this order, and
// the player's task stays at half afterwards.
void tasks(WidgetGallery& gallery, Context& context) {
  if (!ensureTask(context)) return;
  auto& panel = gallery.add<base::TaskPanel>(context, [] {});
  panel.place({20, 150});
  // Where this setting is in use it holds a time, such as now + 3600, so 1 is a moment long past.
  context.player.setSetting("premium_end", 1);
  const auto quest = context.player.quests.dailyTask();
  const int reached = quest.dictRow->mission_count;
  const auto count = [&](int result) {
    std::ignore = context.player.quests.quests_local.update(
        quest.row->id, [&](player::LocalQuest& row) { row.result = result; });
  };
  count(reached);
  gallery.add<base::TaskPanel>(context, [] {}).place({20, 400});
  // This is integer division: a task of 5 missions is set to 2, a task of one mission to 0.
  count(reached / 2);
  panel.update();
}

void shop(WidgetGallery& gallery, Context& context) {
  gallery.add<Tabs>(context, std::vector<std::string>{"Tanks", "Artillery", "Aircraft"}, [](int) {})
      .place({400, 90});
  gallery.add<InputBox>(context, InputStyle{.placeholder = context.texts["commander"]}).place({1000, 55});
}

void message(WidgetGallery& gallery, Context& context) {
  // Static, because the window gets the address of the limit and can stay open after this function
  // has returned.
  static const store::dict::MissionLimit limit{1, 1, 0, 1, 12};
  showMessageWindow(context, gallery.app(), Message::units_missing, {.limit = &limit});
}
void network(WidgetGallery& gallery, Context& context) {
  showMessageWindow(context, gallery.app(), Message::disconnect);
}

void lesson(WidgetGallery& gallery, Context& context) {
  hud(gallery, context);
  context.tutor.say(gallery, {.lesson = 1});
}
void wideLesson(WidgetGallery& gallery, Context& context) {
  hud(gallery, context);
  context.tutor.say(gallery, {.lesson = 17});
}
void missionLesson(WidgetGallery& gallery, Context& context) {
  hud(gallery, context);
  context.tutor.say(gallery, {.lesson = 1, .isMission = true});
}
void spotlight(WidgetGallery& gallery, Context& context) {
  hud(gallery, context);
  // {130, 650} is where hud() puts the battle button. If one of them moves, the other has to
  // follow.
  context.tutor.light(gallery,
                      {.target = {gallery, {130, 650}}, .size = 0.16f, .words = context.texts["to_battle"]});
  gallery.add<Hint>(context, context.texts["message_header_no_units"], 100000);
  auto& horn = gallery.add<Horn>(context);
  horn.place({700, 300});
  horn.rise(3000);
}
void loading(WidgetGallery& gallery, Context& context) {
  hud(gallery, context);
  auto& loader = gallery.app().stage().add<LoadingScreen>(context);
  loader.show();
  // Nothing is given to load, so the wait of 1000 keeps the screen up long enough to be seen.
  loader.run({}, [&loader] { loader.after(1000, [&loader] { loader.hide(true); }); });
}
void box(WidgetGallery& gallery, Context& context) {
  using P = Card::Props;
  auto& prizes = gallery.add<CardBox>(context, std::vector<P>{{P::resource, store::Currency::balance, 0, 250},
                                                              {P::unit, {}, 31, 5},
                                                              {P::gadget, {}, 1, 4}});
  prizes.place({gallery.app().stage().width / 2, 520});
  prizes.showNextCard();
}

void motion(WidgetGallery& gallery, Context& context) {
  const Vec size = gallery.app().stage().centre() * 2;
  // Added before the plates, so that they lie above it and get their own taps, while a swipe on
  // the free space still reaches it.
  Box& ground = gallery.add<Box>(size, rgb(0, 0));  // invisible; gets the swipes
  ground.place(size * 0.5f);
  ground.touchWhenHidden = true;
  auto& heard = gallery.add<Label>("Swipe here", TextStyle{.size = 40});
  heard.place({size.x / 2, 560});
  onSwipe(ground, [&heard](const Swipe& swipe) {
    // Indexed by the number of the direction, so the order must be that of the enumerators: right
    // is 0, then clockwise by eighths, so bottom is 2 and top is 6.
    constexpr const char* NAMES[] = {"right", "bottomRight", "bottom", "bottomLeft",
                                     "left",  "topLeft",     "top",    "topRight"};
    heard.setText(NAMES[int(swipe.direction)], TextAnimation::bounce);
  });

  constexpr std::pair<const char*, kit::Press> PRESSES[] = {{"sink", kit::Press::sink},
                                                            {"push", kit::Press::push},
                                                            {"press", kit::Press::press},
                                                            {"slide", kit::Press::slide}};
  // Lambdas without captures turn into plain function pointers, so effects with different
  // parameters fit into one table, with their sample values fixed here.
  constexpr std::pair<const char*, void (*)(Node&)> MOTIONS[] = {
      {"pulse", [](Node& node) { pulse(node, {.time = 500}); }},
      {"bounce", [](Node& node) { bounce(node, {.time = 100}); }},
      {"shake", [](Node& node) { shake(node, 60, {6, 0}); }},
      {"flutter", [](Node& node) { flutter(node, 300, 12); }},
      {"blink", [](Node& node) { blink(node, 500); }}};
  const auto plate = [&](Vec at, const char* name) -> Group& {
    Group& group = gallery.add<Group>();
    group.place(at);
    group.add<Picture>("gui/kit/btn-green", Vec{200, 76});
    group.add<Label>(name, TextStyle{.size = 30});
    return group;
  };
  onPress(context, plate({1160, 140}, "blur"), [&gallery] {
    Group& veil = coverWithBlur(gallery);
    veil.after(2000, [&veil] { fadeOut(veil, 400, true); });
  });
  float x = 160;
  for (const auto& [name, kind] : PRESSES) {
    onPress(context, plate({x, 140}, name), [] {}, kind);
    x += 250;
  }
  x = 160;
  for (const auto& [name, move] : MOTIONS) {
    Group& group = plate({x, 320}, name);
    group.onTap([&group, move](const Tap&) {
      // A tap can come in the middle of the previous animation. Without the stop and the reset, an
      // interrupted blink could leave the plate faint, or a pulse could leave it at a wrong size,
      // and the next run would start from there.
      group.stop();
      group.alpha = 1;
      group.scale(1);
      move(group);
      return true;
    });
    x += 250;
  }
}

// The order here is also the order of pages(). OpenWidgetGallery asks for "buttons" by default, so
// that name has to stay. Names must differ: the constructor doesn't stop at the first match, so
// two pages with one name would be drawn over each other.
constexpr Page KIT_PAGES[] = {
    {"buttons", buttons},
    {"texts", texts},
    {"languages", languages},
    {"fitting", fitting},
    {"motion", motion},
    {"hud", hud},
    {"cards", cards},
    {"tasks", tasks},
    {"shop", shop},
    {"big", window<WindowKind::big>},
    {"small", window<WindowKind::small>},
    {"notice", window<WindowKind::notice>},
    {"info", window<WindowKind::info>},
    {"royal", window<WindowKind::royal>},
    {"premium", window<WindowKind::premium>},
    {"message", message},
    {"network", network},
    {"lesson", lesson},
    {"wide-lesson", wideLesson},
    {"mission-lesson", missionLesson},
    {"spotlight", spotlight},
    {"loading", loading},
    {"box", box},
};

}

// A page name that isn't in KIT_PAGES is no error; the scene then has only its background.
WidgetGallery::WidgetGallery(Parent parent, Context& context, const OpenWidgetGallery& open) : Scene(parent) {
  const auto& stage = app().stage();
  auto& ground = add<Box>(Vec{stage.width, stage.height}, rgb(0x6d7a4e));
  ground.place(stage.centre());
  ground.lower = rgb(0x4c5838);
  for (const Page& page : KIT_PAGES)
    if (page.name == open.page) page.fill(*this, context);
  // Child 0 is the ground, which was added first; starting at 1 keeps it in place. What a page
  // adds to the stage, such as the loading screen, is no child of the gallery and isn't made
  // movable here.
  if (context.isDeveloper)
    for (int i = 1; i < count(); ++i) makeMovable(child(i));
}

std::vector<std::string_view> WidgetGallery::pages() {
  std::vector<std::string_view> names;
  for (const Page& page : KIT_PAGES) names.push_back(page.name);
  return names;
}

}
