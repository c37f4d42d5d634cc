/*
 * Plays script lines as input events, waits and checks. Each call of step() first looks whether a
 * wait is over, then does at most one thing: it feeds a queued event, begins the next line, or
 * quits after the last one. act() interprets a line and either sets `until` or fills `gestures`,
 * so a gesture is spread over several frames. follow() and stray() fill the same queue while their
 * time runs. After fail() no further step begins.
 */
#include "engine/ui_script.h"

#include <algorithm>
#include <cmath>
#include <iostream>
#include <sstream>

#include "engine/files.h"

namespace engine {

UiScript::UiScript(const Options& options, App& app, GlScreen& screen)
    : app(app), screen(screen), lessonTarget(options.lessonTarget), chance(options.seed.value_or(1)) {
  isTyped = options.drive == "-";
  if (isTyped) return;
  const auto text = readFile(options.drive);
  if (!text) fail("Can't read " + options.drive.string());
  if (!text) return;
  std::istringstream in(*text);
  for (std::string line; std::getline(in, line);) add(std::move(line));
}

void UiScript::add(std::string line) {
  // Empty lines and comments count too, so that a message names the line number that an editor
  // shows.
  ++lines;
  if (line.ends_with('\r')) line.pop_back();
  const auto start = line.find_first_not_of(" \t");
  if (start != std::string::npos && line[start] != '#') steps.push_back({lines, line.substr(start)});
}

void UiScript::step() {
  if (!awaited.empty()) {
    // The name alone isn't enough: while scenes are changing, the script keeps waiting. Setting
    // `until` to 0 ends the wait early, so the next step can begin in this same frame.
    if (awaited == app.scenes.name() && !app.scenes.changing()) {
      awaited.clear();
      until = 0;
    } else if (app.now() >= until) {
      fail("The scene \"" + awaited + "\" doesn't come; this is \"" + app.scenes.name() + '"');
    }
  }
  if (app.now() < until && follows) follow();
  if (app.now() < until && strays) stray();
  const bool isFree = app.now() >= until;
  if (isFree) follows = strays = false;
  // A plain wait feeds nothing. When the time of "follow" or "stray" is over, queued events still
  // go first, so a touch that has begun also ends before the next line.
  if ((!isFree && !follows && !strays) || hasFailed) return;
  // Reading blocks the program, so it happens only when all earlier steps and gestures are done.
  // The new line is played at the next call. At the end of the input, control goes on to quit().
  if (isFree && isTyped && gestures.empty() && at == steps.size())
    if (std::string line; std::getline(std::cin, line)) return add(std::move(line));
  if (!gestures.empty()) {
    app.feed(gestures.front());
    gestures.erase(gestures.begin());
  } else if (isFree && at < steps.size()) {
    // These names refer into `steps`, so act() must not add steps.
    const auto& [line, text] = steps[at++];
    if (!act(text)) fail("Line " + std::to_string(line) + " makes no sense: " + text);
  } else if (isFree) {
    app.quit();
  }
}

void UiScript::fail(std::string why) {
  app.log(why, Level::error);
  hasFailed = true;
  app.quit(1);
}

// Taps what a lesson points at, like a player who looks first: the place must stand still for a moment.
void UiScript::follow() {
  constexpr Ms LOOKING = 700;
  std::optional<Vec> now = lessonTarget ? lessonTarget(app) : std::nullopt;
  if (now && !isInPicture(*now)) now.reset();
  // `shown` keeps the first place, so slow movement adds up: once the target is more than 4 units
  // away, the 700 ms begin again.
  if (!now || !shown || std::hypot(now->x - shown->x, now->y - shown->y) > 4) {
    shown = now;
    shownSince = app.now();
  } else if (app.now() - shownSince > LOOKING) {
    app.log("Taps " + std::to_string(int(now->x)) + ' ' + std::to_string(int(now->y)));
    tap(*now);
    // Makes the next tap wait the full time again, even if the lesson still points at the same
    // place.
    shown.reset();
  }
}

// Half of the taps and drags begin on an object that can be touched, the others anywhere.
void UiScript::stray() {
  // A new gesture waits until the queue is empty, otherwise its touch would begin before the last
  // one has ended.
  if (app.now() < nextStray || !gestures.empty()) return;
  nextStray = app.now() + leastPause + (mostPause - leastPause) * chance.share();
  const auto anywhere = [&] {
    const float x = float(chance.share()), y = float(chance.share());
    return Vec{x * app.stage().width, y * app.stage().height};
  };
  Vec from = anywhere();
  auto things = app.input.touchable();
  // An object may reach beyond the picture. If its centre is outside, a tap there would miss the
  // screen.
  std::erase_if(things, [&](const Rect& thing) { return !isInPicture(thing.centre()); });
  if (!things.empty() && chance.whole(0, 1) == 1)
    from = things[std::size_t(chance.whole(0, std::int64_t(things.size()) - 1))].centre();
  // Five of six gestures are taps, the sixth is a drag of 20 moves.
  if (chance.whole(1, 6) > 1) return tap(from);
  drag(from, anywhere(), 20);
}

bool UiScript::isInPicture(Vec at) const {
  return at.x >= 0 && at.y >= 0 && at.x < app.stage().width && at.y < app.stage().height;
}

void UiScript::touch(Touch::Phase phase, Vec where) {
  gestures.push_back({.kind = InputEvent::touch, .phase = phase, .at = where});
}
void UiScript::tap(Vec where) {
  touch(Touch::began, where);
  touch(Touch::ended, where);
}
void UiScript::drag(Vec from, Vec to, int frames) {
  touch(Touch::began, from);
  for (int i = 1; i <= frames; ++i) touch(Touch::moved, from + (to - from) * (float(i) / float(frames)));
  touch(Touch::ended, to);
}

bool UiScript::gesture(const std::string& word, std::istringstream& in) {
  Vec from, to;
  double seconds = 0;
  float steps = 0;
  std::string rest;
  if (word == "tap") {
    if (!(in >> from.x >> from.y)) return false;
    tap(from);
  } else if (word == "drag") {
    if (!(in >> from.x >> from.y >> to.x >> to.y >> seconds)) return false;
    // The duration counts in frames of 1/60 s: 0.5 seconds give 30 moves.
    drag(from, to, std::max(2, int(seconds * 60)));
  } else if (word == "wheel") {
    if (!(in >> from.x >> from.y >> steps)) return false;
    gestures.push_back({.kind = InputEvent::wheel, .at = from, .steps = steps});
  } else if (!std::getline(in >> std::ws, rest)) {
    // "key" and "type" take the whole rest of the line, so a text may contain spaces. A step
    // without it is invalid.
    return false;
  } else if (word == "type") {
    gestures.push_back({.kind = InputEvent::text, .name = rest});
  } else {
    gestures.push_back({.kind = InputEvent::key, .phase = Touch::began, .name = rest});
    gestures.push_back({.kind = InputEvent::key, .phase = Touch::ended, .name = rest});
  }
  return true;
}

// The steps "expect", "await" and "follow".
bool UiScript::judge(const std::string& word, std::istringstream& in) {
  double seconds = 0;
  if (word == "expect") {
    std::string scene;
    in >> scene;
    if (scene != app.scenes.name())
      fail("Expected the scene \"" + scene + "\", but this is \"" + app.scenes.name() + '"');
    return true;
  }
  const auto start = in.tellg();
  follows = word == "follow";
  // "follow 20" has only a time, "follow map 20" a scene as well. If no number can be read, the
  // stream is reset to the place after the word and read again as scene and time.
  if (!follows || !(in >> seconds)) {
    in.clear();
    in.seekg(start);
    if (!(in >> awaited >> seconds)) return false;
  }
  until = app.now() + seconds * 1000;
  return true;
}

bool UiScript::act(const std::string& text) {
  std::istringstream in(text);
  std::string word, rest;
  in >> word;
  double seconds = 0;
  if (word == "wait" || word == "stray") {
    if (!(in >> seconds)) return false;
    strays = word == "stray";
    double least = 0.3, most = 1.2;
    // "stray 10" keeps the defaults, because the line ends before another number begins. "stray 10
    // 0.5" is invalid: the two pauses come together or not at all.
    if (strays && in >> least && !(in >> most)) return false;
    leastPause = least * 1000, mostPause = most * 1000;
    // "wait 1" ends 999 ms from now, so a frame that comes slightly early still ends it.
    until = app.now() + seconds * 1000 - (strays ? 0 : 1);
  } else if (word == "shot") {
    if (!std::getline(in >> std::ws, rest)) return false;
    screen.saveScreenshot(rest);
  } else if (word == "quit") {
    app.quit();
  } else if (word == "expect" || word == "await" || word == "follow") {
    return judge(word, in);
  } else if (word == "tap" || word == "drag" || word == "wheel" || word == "key" || word == "type") {
    return gesture(word, in);
  } else {
    return false;
  }
  return true;
}

}
