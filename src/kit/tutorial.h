// The officer who teaches: his portrait before a dimmed screen, and a cloud with the text of one lesson.
#pragma once
#include "kit/button.h"
#include "kit/info_bar.h"
#include "store/dictionary.h"

namespace kit {

class Tutorial : public Group {  // place it at the screen's centre, above the rest
 public:
  enum Kind {
    base = 1,     // lessons of base and battle: one page
    mission = 2,  // lessons of campaign missions: two pages
  };
  enum Event { open, close };
  Tutorial(Parent, Context&, Kind = base, std::function<void(Event)> listener = {});

  // Lesson numbers are rows of the dictionary; without a row nothing happens.
  void show(int lesson, Ms delay = 0);
  void hide();  // ends the lesson: sends TutorialStep "ended"
  bool showing() const { return lesson != 0; }
  Vec way() const;  // onwards: on the screen, the button that a reader presses next

 private:
  struct Row;
  Row row(int lesson) const;
  void build(const Row&);
  void appear(bool isWide, int opened);  // as many windows as had been opened before the lesson was due
  void turn();                           // to the next page, or the end
  void turnAt(engine::Node& part);       // when it is tapped, in the wide layout
  void page(int number);
  void askToSkip();
  Context& context;
  const Kind kind;
  const std::function<void(Event)> listener;
  int lesson = 0, shownPage = 1;
  bool turnsAnywhere = false;
  Vec plate;       // size of the cloud
  float size = 1;  // its scale
  engine::Task waiting;
  engine::Picture* portrait;
  Group* window = nullptr;
  Group* content = nullptr;  // text and picture of the page
  Button* next = nullptr;
  Button* corner = nullptr;
  Button* cross = nullptr;  // closes
  BlackoutScreen* blackout = nullptr;
};

// First row of a campaign mission's lesson; 0: the mission has none.
int missionLesson(const store::Dictionary&, int mission);

}
