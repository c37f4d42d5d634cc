#pragma once
#include <map>
#include <utility>

#include "battlefield/field.h"

namespace battlefield {

// Says how soon a fast victory has to be, and watches the places of the main objective, if it has any. Of those to be
// taken it says which is ours or lost again and how many are left, shows who hides from the player's men where they
// stand, and reminds of a star that victory would put out of reach; of those to be held, that one is in danger.
class ObjectiveAlerts : public engine::Group {
 public:
  ObjectiveAlerts(engine::Parent, kit::Context&, Field&);
  std::function<void()> told;

 private:
  struct Place {
    bool isOurs = false;  // as the player has been told
    int seconds = 0;      // for which that has been wrong
  };
  void look();
  void warn();
  void tellTime();
  void remind();
  void point(const std::vector<core::MapPoint>& at);  // for a while
  void tell(const char* sound, std::string text);
  kit::Context& context;
  Field& field;
  std::vector<Place> places;
  engine::Ref<engine::Group> line;
  std::map<std::pair<core::Cell, bool>, engine::Ms> warned;  // of each place: they gather; they come
  bool isTimeTold = false;
  engine::Task pointing;
  engine::Ms reminded = -1e9;
};

}
