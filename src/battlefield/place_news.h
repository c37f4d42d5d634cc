#pragma once
#include "battlefield/field.h"

namespace battlefield {

// Watches the places that have to be taken: says which is ours or lost again and how many are left, and shows
// the player who hides from his men in a place where they stand.
class PlaceNews : public engine::Group {
 public:
  PlaceNews(engine::Parent, kit::Context&, Field&);
  std::function<void()> told;

 private:
  struct Place {
    bool isOurs = false;  // as the player has been told
    int seconds = 0;      // for which that has been wrong
  };
  void look();
  void tell(bool isWon, int left);
  kit::Context& context;
  Field& field;
  std::vector<Place> places;
  engine::Ref<engine::Group> line;
};

}
