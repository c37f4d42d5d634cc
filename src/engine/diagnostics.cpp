/*
 * Shows and logs how the running game behaves: its messages, frame rates, memory, coordinates and
 * the time of chosen sections of code. The overlays are groups in the game's own scene, and they
 * move to the front whenever they get something new, so that other nodes don't cover them for
 * long. programMemory() feeds both the frame meter and watchMemory(). Stopwatch stands apart:
 * start() and end() enclose a section, and round() counts the rounds and finally prints the sums.
 */
#include "engine/diagnostics.h"

#include <malloc.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numeric>

#include "engine/app.h"
#include "engine/screen.h"

namespace engine {

// The bytes that malloc has given out, from its heap and in blocks mapped one by one.
static double programMemory() {  // KB
  const auto heap = mallinfo2();
  return double(heap.uordblks + heap.hblkhd) / 1024;
}

// --- log

constexpr float METER = 25;  // height of the frame meter; the log begins below it
constexpr float SPACE = 8;   // between two messages

// The rows and add() must use the same style and width, or the measured height of a row wouldn't
// fit its text.
static TextStyle messageStyle(float width) { return {.size = 12, .align = Align::left, .width = width}; }

ScreenLog::ScreenLog(Parent parent)
    : ListView(parent, {parent.group.app().stage().width / 2, parent.group.app().stage().height - METER},
               {.letsTapsThrough = true}) {
  place({size.x / 2, METER + size.y / 2});
  rows({}, [this](Group& row, int index) {
    // Dark ground, so that the text is readable over the game.
    auto& back = row.add<Box>(Vec{size.x, 0}, rgb(0, 0.6f));
    auto& text = row.add<Text>(messages[std::size_t(index)], messageStyle(size.x * 0.95f));
    back.anchor = text.anchor = {0, 0};
    back.height = text.height + SPACE;
    text.x = 10;
    auto& end = row.add<Text>("---", TextStyle{.size = 5, .align = Align::left});
    end.anchor = {0, 0};
    end.place({10, text.height});
  });
}

void ScreenLog::add(std::string message) {
  // The message must be in `messages` before append(), because the row is built from there by its
  // index. Messages are only added at the end, so the indexes stay valid.
  messages.push_back(std::move(message));
  append({measure(app(), messages.back(), messageStyle(size.x * 0.95f)).y + SPACE});
  toFront();
  jumpTo(range());
}

// --- frames

constexpr int FRAMES = 60;  // the rate "CUR" on the screen is the average of the last FRAMES frames

FrameMeter::FrameMeter(Parent parent) : Group(parent) {
  constexpr float WIDTH = 640;
  Group& line = add<Group>();
  line.add<Box>(Vec{WIDTH, METER}, Colour{}).place({WIDTH / 2, METER / 2});
  line.touchWhenHidden = true;
  float x = 5;
  // Each text begins where the widths before it end: at 5, 45, 110, 175, 240, 400 and 515. The
  // last width is 0 because nothing follows.
  for (auto [text, width] : {std::pair{&label, 40.f},
                             {&current, 65.f},
                             {&average, 65.f},
                             {&least, 65.f},
                             {&second, 160.f},
                             {&textures, 115.f},
                             {&program, 0.f}}) {
    *text = &line.add<Text>("", TextStyle{.size = 15, .colour = rgb(0)});
    (*text)->anchor = {0, 0.5f};
    (*text)->place({x, METER / 2});
    x += width;
  }
  label->set("initializing...");
  line.onTap([&line](const Tap&) {
    line.alpha = line.alpha > 0 ? 0 : 1;
    return true;
  });
  // Counting begins after a second, so slow frames at the start don't lower the rates.
  after(1000, [this] {
    label->set("FPS: ");
    weigh();
    every(1000, [this](int) { weigh(); });
    eachFrame([this](Ms elapsed) { count(elapsed); });
  });
}

void FrameMeter::weigh() {
  textures->set(std::to_string(app().pictures.bytes() >> 20) + " MB TEXTURES");
  program->set(std::to_string(int(programMemory() / 1024)) + " MB PROGRAM");
}

void FrameMeter::count(Ms elapsed) {
  // A frame without time would lead to a division by zero in the rates below.
  if (elapsed <= 0) return;
  toFront();
  running.time += elapsed;
  ++running.frames;
  running.longest = std::max(running.longest, elapsed);
  if (running.time >= 1000) {
    // The slowest frame is given as a rate, at most 99: a longest frame of 40 ms shows 25.
    second->set(std::to_string(running.frames) + " IN 1 S, SLOWEST " +
                std::to_string(std::min(99, int(1000 / running.longest))));
    running = {};
  }
  period += elapsed;
  last.push_back(1000 / elapsed);
  if (last.size() > FRAMES) last.pop_front();
  if (last.size() < FRAMES) return;
  // This is the average of the rates, not the frames divided by the time. 30 frames of 10 ms and
  // 30 of 40 ms give (30 * 100 + 30 * 25) / 60 = 62.5, shown as 63, though 60 frames in 1.5 s are
  // 40 a second.
  const double rate = std::round(std::accumulate(last.begin(), last.end(), 0.0) / FRAMES);
  const auto show = [](Text& text, double value, const char* name) {
    text.set(std::to_string(int(value)) + name);
  };
  show(*current, rate, " CUR");
  sum += rate;
  ++rates;
  if (period >= 10'000) {
    show(*average, std::round(sum / rates), " AVG");
    sum = period = rates = 0;
  }
  // `lowest` starts at 60, so MIN stays empty until the rate falls below that.
  if (rate < lowest) show(*least, lowest = rate, " MIN");
}

// --- grid

Grid::Grid(Parent parent, Vec step, Colour colour) : Group(parent) {
  const Stage& stage = app().stage();
  const auto write = [&](float value, Vec at) {
    add<Text>(std::to_string(int(value)), TextStyle{.size = 10, .colour = colour, .shadow = rgb(0)})
        .place(at);
  };
  // The first line is one step inside the edge. `step` must be above 0 in both directions, or the
  // loops wouldn't end.
  for (float x = step.x; x < stage.width; x += step.x) {
    add<Box>(Vec{1, stage.height}, colour).place({x, stage.height / 2});
    write(x, {x, 5});
    write(x, {x, stage.height - 5});
  }
  for (float y = step.y; y < stage.height; y += step.y) {
    add<Box>(Vec{stage.width, 1}, colour).place({stage.width / 2, y});
    write(y, {10, y});
    write(y, {stage.width - 10, y});
  }

  const auto note = [](Group& group, const std::string& text) -> Text& {
    auto& back = group.add<Box>(Vec{}, rgb(0, 0.7f));
    auto& words =
        group.add<Text>(text, TextStyle{.size = 10, .colour = rgb(0xFFFFFF, 0.7f), .align = Align::left});
    back.width = words.width + 6, back.height = words.height + 5;
    back.anchor = words.anchor = {0, 0};
    words.place({3, 3});
    return words;
  };
  const Vec pixels = app().ports().screen.pixels();
  char sizes[80];
  std::snprintf(sizes, sizeof sizes, "content: %.0f x %.0f\npixel: %.0f x %.0f", stage.width, stage.height,
                pixels.x, pixels.y);
  note(add<Group>(), sizes);
  pointer = &add<Group>();
  // The dark ground gets its size from this text once, with room for four digits. Later point()
  // changes only the words.
  place = &note(*pointer, "x: 0000\ny: 0000");
  pointer->visible = false;
}

void Grid::point(Vec mouse) {
  toFront();
  pointer->visible = true;
  // Shows the coordinates on the side of the mouse that faces the middle of the screen, so that they stay
  // visible.
  pointer->place(mouse +
                 Vec{mouse.x > app().stage().centre().x ? -60.f : 15.f, mouse.y > 384 ? -40.f : 15.f});
  place->set("x: " + std::to_string(int(mouse.x)) + "\ny: " + std::to_string(int(mouse.y)));
}

// --- memory

Task watchMemory(Owner& owner) {
  // The lambda keeps the last values itself. They begin at 0, so the first line shows the whole
  // amount as growth.
  return owner.every(1000, [&app = owner.app(), ram = 0.0, texture = 0.0](int) mutable {
    const double nowRam = programMemory(), nowTexture = double(app.pictures.bytes()) / (1 << 20);
    if (nowRam == ram && nowTexture == texture) return;
    char line[160];
    std::snprintf(line, sizeof line, "RAM: %.3f KB (%.3f KB)   |   TEXTURE: %.2f MB (%.2f MB)", nowRam,
                  nowRam - ram, nowTexture, nowTexture - texture);
    app.log(line);
    ram = nowRam, texture = nowTexture;
  });
}

// --- stopwatch

Stopwatch::Stopwatch(std::function<void(const std::string&)> print, int rounds)
    : print(std::move(print)), wanted(rounds) {}

void Stopwatch::start(std::string_view name) {
  if (rounds > wanted) return;
  auto known = stretches.find(name);
  if (known == stretches.end()) known = stretches.try_emplace(std::string(name)).first;
  known->second.since = std::chrono::steady_clock::now();
}

void Stopwatch::end(std::string_view name) {
  const auto known = stretches.find(name);
  // An end() without a start() counts nothing. A second start() before the end() begins the
  // measurement anew.
  if (rounds > wanted || known == stretches.end() || !known->second.since) return;
  Stretch& stretch = known->second;
  stretch.total +=
      std::chrono::duration<Ms, std::milli>(std::chrono::steady_clock::now() - *stretch.since).count();
  stretch.since.reset();
  ++stretch.count;
}

void Stopwatch::round() {
  // With 100 rounds wanted, the 101st call prints. From then on `rounds` stays above `wanted`,
  // which also turns off start() and end().
  if (rounds > wanted || ++rounds <= wanted) return;
  print("--== BENCHMARK RESULTS (" + std::to_string(wanted) + " REQUESTS) ==--");
  for (const auto& [name, stretch] : stretches) {
    if (!stretch.count) continue;
    char line[200];
    // The sum comes first, then the mean scaled up to `wanted` measurements: 30 ms from 50
    // measurements, with 100 wanted, give 30 * 100 / 50 = 60 ms.
    std::snprintf(line, sizeof line, "%s %.3f %.3f msec", name.c_str(), stretch.total,
                  stretch.total * wanted / stretch.count);
    print(line);
  }
}

}
