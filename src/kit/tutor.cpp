#include "kit/tutor.h"

#include <algorithm>

#include "api/reports.h"
#include "api/server.h"
#include "kit/speech.h"
#include "kit/spotlight.h"
#include "player/lessons.h"
#include "player/player.h"

namespace kit {

bool Tutor::say(Group& host, Talk talk) {
  const int lesson = talk.isMission ? 0 : talk.lesson;
  if (!isOn() || wasDismissed(lesson) || !Speech::exists(context, talk)) return false;
  stop();
  Light next{.lesson = lesson, .target = talk.target, .size = talk.size, .words = talk.words};
  talk.ended = [this, place = Ref<Group>(host), next = std::move(next),
                ended = std::move(talk.ended)](LessonEnd how) {
    remember(next.lesson, how);
    context.server.send(api::LastTutorialStep2{});
    if (ended) ended(how);
    if (how == LessonEnd::read && next.size > 0 && next.target.control && place && !isBusy())
      this->light(*place, next);
  };
  present = host.add<Speech>(context, Key(), host, std::move(talk));
  return true;
}

bool Tutor::light(Group& host, Light light) {
  if (!isOn() || wasDismissed(light.lesson)) return false;
  stop();
  light.ended = [this, lesson = light.lesson, ended = std::move(light.ended)](LessonEnd how) {
    remember(lesson, how);
    if (ended) ended(how);
  };
  present = host.add<Spotlight>(context, Key(), host, std::move(light));
  return true;
}

void Tutor::remember(int lesson, LessonEnd how) {
  if (lesson && how == LessonEnd::dismissed) context.player.lessons.dismiss(lesson);
}

void Tutor::stop() {
  if (isBusy()) present->end(LessonEnd::lost);
}

bool Tutor::isOn() const { return context.player.getSetting("no_tutorial") != 1; }
bool Tutor::isBusy() const { return present && !present->isOver(); }
bool Tutor::wasDismissed(int lesson) const { return lesson && context.player.lessons.isDismissed(lesson); }

void Tutor::addExit(const Node& control) {
  std::erase_if(exits, [](const auto& exit) { return !exit; });
  exits.emplace_back(control);
}

std::vector<engine::Rect> Tutor::exitAreas() const {
  std::vector<engine::Rect> open;
  for (const Ref<const Node>& exit : exits)
    if (exit && exit->app().input.reaches(*exit)) open.push_back(exit->boundsOnScreen());
  return open;
}

}
