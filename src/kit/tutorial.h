// The officer who teaches: his portrait before a dimmed screen, and a cloud with the text of one lesson.
#pragma once
#include <array>

#include "kit/button.h"
#include "kit/lesson.h"
#include "store/dictionary.h"

namespace kit {

class Tutorial : public Lesson {
 public:
  Tutorial(Parent, Context&, Tutor::Key, Group& host, Talk);
  static bool exists(const Context&, const Talk&);  // in the dictionary
  Vec way() const override;

 private:
  struct Row;
  static Row rowOf(const Context&, const Talk&);
  void appear() override;
  void tapped() override;
  bool hides(Vec) const override;
  void build();
  engine::Rect spokenOf() const;  // the target, on the screen
  void standAside(engine::Picture& cloud);
  void turn();  // to the next page, or the end
  void page(int number);
  void addSkip(Group&, Vec at);
  void askToSkip();
  const Talk talk;
  const bool isWide;  // small, at the lower edge: a tap anywhere goes on
  bool isAside = false;
  int shownPage = 1;
  Vec plate;       // size of the cloud
  float size = 1;  // its scale
  engine::Picture* portrait;
  Group* window = nullptr;
  Group* content = nullptr;  // text and picture of the page
  Button* next = nullptr;
};

// First row of a campaign mission's lesson; 0: the mission has none.
int missionLesson(const store::Dictionary&, int mission);

}
