#include "kit/tutor.h"

#include "api/reports.h"
#include "api/server.h"
#include "kit/lessons.h"
#include "kit/spotlight.h"
#include "kit/tutorial.h"

namespace kit {

void Tutor::say(Group& host, Talk talk) {
  if (!isOn() || !Tutorial::exists(context, talk)) return;
  stop();
  Light next{.target = talk.target, .size = talk.size, .words = talk.words};
  talk.ended = [this, place = Ref<Group>(host), lesson = talk.isMission ? 0 : talk.lesson,
                next = std::move(next), ended = std::move(talk.ended)](LessonEnd how) {
    if (how == LessonEnd::sentAway) unwanted.insert(lesson);
    context.server.send(api::LastTutorialStep2{});
    if (ended) ended(how);
    if (how == LessonEnd::read && next.size > 0 && next.target.control && place && !isBusy())
      this->light(*place, next);
  };
  present = host.add<Tutorial>(context, Key(), host, std::move(talk));
}

void Tutor::light(Group& host, Light light) {
  if (!isOn()) return;
  stop();
  present = host.add<Spotlight>(context, Key(), host, std::move(light));
}

void Tutor::stop() {
  if (isBusy()) present->end(LessonEnd::lost);
}

bool Tutor::isOn() const { return !isTutorialOff(context.player); }
bool Tutor::isBusy() const { return present && !present->isOver(); }
bool Tutor::wasSentAway(int lesson) const { return unwanted.contains(lesson); }

}
