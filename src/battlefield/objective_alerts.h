// Messages about the places of the main objective: taken, lost, in danger, and how many are left.
#pragma once
#include <functional>
#include <map>
#include <utility>
#include <vector>

#include "battlefield/field.h"

namespace battlefield {

// Also announces the time limit for a fast victory, reveals the last defenders of a place that the player's
// units have reached, and reminds of the secondary objective before victory ends the battle.
class ObjectiveAlerts : public engine::Group {
 public:
  ObjectiveAlerts(engine::Parent, kit::Context&, Field&);
  std::function<void()> placeTaken;  // called after the message about it

 private:
  struct Place {
    bool isOurs = false;  // the last message about this place said that it was taken
    int seconds = 0;      // since the place changed hands; 0: the last message is still true
  };
  void checkPlaces();
  void warn();
  void tellTimeLimit();
  void remindOfSecondary();
  void tellOfStar();  // the secondary objective is reached
  // Shows arrows for a while. An arrow disappears earlier if its place isn't among `places` any more.
  void pointAt(std::function<std::vector<PointedPlace>()> places);
  void tell(const char* sound, std::string text);
  kit::Context& context;
  Field& field;
  std::vector<Place> places;
  engine::Ref<engine::Group> line;
  // When the player was last warned about each place. The bool is true for an attack, false for enemies that
  // gather.
  std::map<std::pair<core::Cell, bool>, engine::Ms> warned;
  bool isTimeTold = false;
  engine::Task pointing;
  static constexpr engine::Ms NEVER = -1e9;
  engine::Ms lastReminder = NEVER;
  bool isStarSought = false;  // the last reminder isn't answered yet
};

}
