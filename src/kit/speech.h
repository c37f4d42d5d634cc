// The officer who explains a lesson: his portrait, and a speech bubble with the text.
#pragma once
#include <array>

#include "kit/button.h"
#include "kit/lesson.h"
#include "store/dictionary.h"

namespace kit {

class Speech : public Lesson {
 public:
  Speech(Parent, Context&, Tutor::Key, Group& host, Talk);
  static bool exists(const Context&, const Talk&);  // the dictionary has a text for the lesson
  Vec tapPoint() const override;

 private:
  struct Row;
  static Row rowOf(const Context&, const Talk&);
  void appear() override;
  void tapped() override;
  bool isUnderBubble(Vec) const override;
  void build();
  engine::Rect targetArea() const;  // the screen area of the control or place that the lesson points at
  void standAside(engine::Picture& plate);
  void nextPage();  // shows the next page, or ends
  void showPage(int number);
  void addSkip(Group&, Vec at);
  void askToSkip();
  const Talk talk;
  // True: a small officer at the lower edge; a tap anywhere continues. False: a large one on a darkened
  // screen, with a button.
  const bool isWide;
  bool isAside = false;
  int shownPage = 1;
  Vec bubbleSize;  // before it is scaled
  float bubbleScale = 1;
  engine::Picture* portrait;
  Group* bubble = nullptr;
  Group* content = nullptr;  // text and picture of the page
  Button* next = nullptr;
};

// The id of the lesson about a campaign mission; 0: there is none.
int missionLesson(const store::Dictionary&, int mission);

}
