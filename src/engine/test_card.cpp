#include "engine/test_card.h"

#include <cmath>
#include <numbers>

#include "engine/widgets.h"

namespace engine {

static const TextStyle SMALL{.size = 17, .colour = rgb(0xc8ccb8)};
static constexpr const char* BUTTON = "gui/kit/btn-green";

static void caption(Group& group, Vec at, std::string text) {
  group.add<Text>(std::move(text), SMALL).place(at + Vec{0, 32});
}

TestCard::TestCard(Parent parent, const OpenTestCard&) : Scene(parent) {
  const Stage& stage = app().stage();
  Box& ground = add<Box>(Vec{stage.width, stage.height}, rgb(0x39402f));
  ground.place(stage.centre());
  ground.lower = rgb(0x1c2018);
  const float wide = (stage.width - 40) / 2;
  pictures(panel({10, 10}, {wide, 245}, "Pictures and looks"));
  cuts(panel({10, 265}, {wide, 150}, "Masks, wipes, clips"));
  texts(panel({10, 425}, {wide, 333}, "Texts"));
  shapes(panel({30 + wide, 10}, {wide, 245}, "Shapes"));
  sprites(panel({30 + wide, 265}, {wide, 150}, "Sprites, tweens, a still group"));
  widgets(panel({30 + wide, 425}, {wide, 333}, "Widgets"));
}

Group& TestCard::panel(Vec corner, Vec size, std::string title) {
  Group& group = add<Group>();
  group.place(corner);
  Box& frame = group.add<Box>(size, rgb(0, 0.35f), 10);
  frame.place(size * 0.5f);
  frame.stroke = {rgb(0x8a8f6a), 1.5f};
  Text& text =
      group.add<Text>(std::move(title), TextStyle{.size = 20, .colour = rgb(0xffc322), .shadow = rgb(0)});
  text.anchor = {0, 0};
  text.place({12, 4});
  return group;
}

void TestCard::pictures(Group& group) {
  struct Case {
    const char* name;
    Look look;
    float turn = 0;
    Vec scale{1, 1};
  };
  const std::vector<Case> cases{{"plain", {}},
                                {"tint", {.tint = rgb(0xff9090)}},
                                {"alpha", {.tint = rgb(0xffffff, 0.4f)}},
                                {"grey", {.saturation = 0}},
                                {"hue 120", {.hue = 120}},
                                {"hue -75", {.hue = -75}},
                                {"exposure 1", {.exposure = 1}},
                                {"exposure -1", {.exposure = -1}},
                                {"contrast", {.contrast = 1.8f}},
                                {"brightness", {.brightness = 0.3f}},
                                {"added", {.blend = Blend::add}},
                                {"multiplied", {.blend = Blend::multiply}},
                                {"mirrored", {}, 0, {-1, 1}},
                                {"upside down", {}, 0, {1, -1}},
                                {"turned 20", {}, 20}};
  for (std::size_t i = 0; i < cases.size(); ++i) {
    const Vec at{75 + 125 * float(i % 5), 60 + 70 * float(i / 5)};
    Picture& picture = group.add<Picture>(BUTTON, Vec{90, 34});
    picture.place(at);
    picture.look = cases[i].look;
    picture.rotation = cases[i].turn;
    picture.width *= cases[i].scale.x, picture.height *= cases[i].scale.y;
    caption(group, at, cases[i].name);
  }
}

void TestCard::cuts(Group& group) {
  const auto button = [&](int column, std::string name) -> Picture& {
    const Vec at{60 + 92 * float(column), 75};
    Picture& picture = group.add<Picture>(BUTTON, Vec{80, 50});
    picture.place(at);
    caption(group, at + Vec{0, 10}, std::move(name));
    return picture;
  };
  button(0, "linear").wipe = {Wipe::linear, 0.6f};
  button(1, "soft, 45").wipe = {Wipe::linear, 0.5f, 45, 0.4f};
  button(2, "radial").wipe = {Wipe::radial, 0.65f};
  button(3, "mask").mask = {"gui/hq/avatar-mask", {}, 0.4f};
  Box& clock = group.add<Box>(Vec{60, 60}, rgb(0xff8040));
  clock.place({60 + 92 * 4, 75});
  clock.wipe = {Wipe::radial, 0};
  clock.to({.shown = 1}, {.time = 4000});
  caption(group, clock.toLocal({}) * -1 + Vec{-group.x, -group.y + 10}, "running");
  Clip& clip = group.add<Clip>(Vec{70, 40});
  clip.place({60 + 92 * 5, 75});
  clip.add<Picture>(BUTTON, Vec{160, 100}).rotation = 30;
  caption(group, {clip.x, 85}, "clip");
  group.add<Picture>("no/such picture", Vec{40, 40}).place({60 + 92 * 6, 75});
  caption(group, {60 + 92 * 6, 85}, "missing");
}

void TestCard::shapes(Group& group) {
  Box& round = group.add<Box>(Vec{120, 60}, rgb(0x3c78a0), 16);
  round.place({80, 75});
  round.stroke = {rgb(0xffffff), 3};
  Box& soft = group.add<Box>(Vec{120, 60}, rgb(0xffc322), 30);
  soft.place({220, 75});
  soft.lower = rgb(0xa02020);
  Circle& circle = group.add<Circle>(32, rgb(0x50a050));
  circle.place({335, 75});
  circle.stroke = {rgb(0xffffff, 0.5f), 6};
  group.add<Circle>(32, rgb(0xffffff, 0.5f)).place({370, 75});

  std::vector<Vec> star, wave;
  for (int i = 0; i < 10; ++i) {
    const float angle = std::numbers::pi_v<float> * float(i) / 5, reach = i % 2 ? 16.f : 38.f;
    star.push_back({std::sin(angle) * reach, -std::cos(angle) * reach});
  }
  Polygon& polygon = group.add<Polygon>(star, rgb(0xd8c060));
  polygon.place({460, 75});
  polygon.stroke = {rgb(0x403010), 2};
  for (int i = 0; i <= 60; ++i) wave.push_back({float(i) * 5, std::sin(float(i) / 5) * 22});
  group.add<Line>(wave, Stroke{rgb(0x80d0ff), 4}).place({20, 170});
  group.add<Line>(std::vector<Vec>{{0, 0}, {90, 40}, {130, -20}, {220, 10}}, Stroke{rgb(0xff6040), 5, true})
      .place({350, 170});
  Box& turned = group.add<Box>(Vec{50, 50}, rgb(0x9060c0));
  turned.place({560, 75});
  turned.rotation = 30;

  Mesh& mesh = group.add<Mesh>();
  mesh.place({610, 170});
  mesh.corners = {{{0, 0}, rgb(0xffffff)}, {{40, 0}, rgb(0xff0000, 0)}};
  for (std::uint32_t i = 1; i <= 12; ++i) {
    const float angle = std::numbers::pi_v<float> * float(i) / 6;
    mesh.corners.push_back({{std::cos(angle) * 40, std::sin(angle) * 40}, rgb(0xff0000, 0)});
    mesh.triangles.insert(mesh.triangles.end(), {0, i, i + 1});
  }
}

void TestCard::texts(Group& group) {
  const auto line = [&](float y, std::string text, TextStyle style, Vec anchor = {0, 0}, float x = 15) {
    Text& made = group.add<Text>(std::move(text), std::move(style));
    made.anchor = anchor;
    made.place({x, y});
  };
  line(35, "Kit text 40, with shadow", {.size = 40, .shadow = rgb(0)});
  line(88,
       "\u00c4\u00d6\u00dc\u00df \u00e9\u00e8\u00ea \u0141\u0105\u017c \u0151\u0171 \u011f\u0131\u015f "
       "\u00f1 \u010d\u0159 \u2013 \u00ab\u00bb",
       {.size = 26});
  line(120,
       "\u0422\u0430\u043d\u043a\u0438 \u0432\u043f\u0435\u0440\u0451\u0434! \u2116 5, 100 %  \u4e2d\u6587 "
       "\u0939",
       {.size = 26});
  line(152, "Small text at 14 must stay readable: 0123456789", {.size = 14});
  line(175, "02:45:19", {.font = "DSDigital", .size = 36, .colour = rgb(0x80ff80)});
  line(175, "Russia", {.font = "RussiaBlack", .size = 36, .colour = rgb(0xff8060)}, {0, 0}, 170);
  line(175, "Pepsi", {.font = "Pepsi", .size = 36}, {0, 0}, 320);
  const std::string words = "A text with a width wraps at its words and keeps its lines together.";
  const Align sides[]{Align::left, Align::centre, Align::right};
  for (int i = 0; i < 3; ++i) {
    Box& box = group.add<Box>(Vec{200, 96}, rgb(0, 0.3f));
    box.place({115 + 212 * float(i), 275});
    line(275, words, {.size = 18, .align = sides[i], .width = 190}, {0.5f, 0.5f}, box.x);
  }
  Text& turned = group.add<Text>("turned", TextStyle{.size = 30, .colour = rgb(0xffc322)});
  turned.place({590, 90});
  turned.rotation = -20;
}

void TestCard::sprites(Group& group) {
  const auto sprite = [&](const char* name, Vec at, Ms time) -> Sprite& {
    const auto sheet = app().pictures.sheet(name);
    Sprite& made =
        group.add<Sprite>(Sequence{"all", frameRange(1, int(sheet->frames.size())), time, 0, false, sheet});
    made.place(at);
    made.scale(90 / std::max(made.height, 1.f));
    made.play();
    return made;
  };
  sprite("particles/fire", {50, 85}, 1000);
  sprite("particles/exp1", {130, 85}, 1500);
  sprite("vehicles/berge", {215, 85}, 4000);

  struct Move {
    const char* name;
    Easing ease;
  };
  float y = 45;
  for (const Move& move : {Move{"linear", ease::linear},
                           {"in out", ease::inOutCubic},
                           {"back", ease::outBack},
                           {"bounce", ease::outBounce},
                           {"elastic", ease::outElastic}}) {
    Circle& dot = group.add<Circle>(7, rgb(0xffc322));
    dot.place({340, y});
    dot.every(3000, [&dot, move](int n) {
      dot.to({.x = n % 2 ? 450.f : 340.f}, {.time = 1500, .ease = move.ease});
    });
    Text& name = group.add<Text>(move.name, SMALL);
    name.anchor = {1, 0.5f};
    name.place({325, y});
    y += 22;
  }

  Group& land = group.add<Group>();
  land.still = true;
  land.place({480, 40});
  for (int i = 0; i < 60; ++i) {
    Picture& tile = land.add<Picture>("01", Vec{32, 16});
    tile.place({float(i % 10) * 16 + 8, float(i / 10) * 16 + (i % 2 ? 8.f : 0.f)});
  }
}

void TestCard::widgets(Group& group) {
  ListView& list = group.add<ListView>(Vec{190, 270});
  list.place({110, 180});
  list.rows(std::vector<float>(200, 44.f), [](Group& row, int index) {
    Box& box = row.add<Box>(Vec{184, 40}, rgb(index % 2 ? 0x505a40 : 0x404834), 6);
    box.place({95, 22});
    row.add<Text>("Row " + std::to_string(index + 1), TextStyle{.size = 22}).place({95, 22});
  });
  list.onRow([this, &list](int index, ListView::Event event) {
    if (Group* row = event == ListView::tapped ? list.row(index) : nullptr) {
      row->from({.alpha = 0.3f}, {.time = 300});
      app().sounds.play("button-1.mp3");
    }
  });

  ListView& band =
      group.add<ListView>(Vec{420, 90}, ScrollStyle{.across = true, .bounce = true},
                          RowStyle{.ground = rgb(0x303624), .pressed = rgb(0x606a48), .line = rgb(0x8a8f6a)});
  band.place({440, 90});
  band.rows(std::vector<float>(12, 110.f), [](Group& column, int index) {
    column.add<Picture>(index % 2 ? "gui/kit/btn-orange" : "gui/kit/btn-blue", Vec{90, 36}).place({55, 45});
  });
  band.onRow([&band](int index, ListView::Event event) {
    if (event == ListView::swipedUp) band.erase({index}, 250, 250);
  });
  const auto field = [&](float y, std::string text, bool secret) {
    Box& box = group.add<Box>(Vec{420, 46}, rgb(0x101010), 8);
    box.place({440, y});
    box.stroke = {rgb(0x8a8f6a), 2};
    TextField& made =
        group.add<TextField>(Vec{400, 46}, TextStyle{.size = 24, .align = Align::left}, std::move(text));
    made.place({440, y});
    made.secret = secret;
    made.hint = "Type here";
  };
  field(175, "A text field", false);
  field(230, "secret", true);
  field(285, "", false);
}

}
