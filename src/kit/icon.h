// Small pictures for money, units, generals, gadgets and buildings.
#pragma once
#include "kit/context.h"
#include "kit/currency.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace player {
struct Unit;
}

namespace kit {

enum class IconMode { plain, pin, big, bigPin };

struct IconStyle {
  // `pin`: only the head and shoulders of a soldier, or a small picture of a research. `big`, `bigPin`: large
  // pictures of units.
  IconMode mode = IconMode::plain;
  float scale = 1;
  bool hasBackground = false;  // adds a plate behind a unit, or a frame around a general
};

// The group's origin is the middle of the picture. An unknown id gives an empty icon.
class Icon : public Group {
 public:
  enum Kind { unit, general, gadget, building, research };
  Icon(Parent, Context&, store::Currency, float scale = 1);
  Icon(Parent, Context&, Kind, int dictID, IconStyle = {});

 private:
  void drawUnit(Context&, int dictID, const IconStyle&);
  void drawGeneral(Context&, int dictID, const IconStyle&);
  void drawGadget(Context&, int dictID);
};

// Round portrait: a general's `pic`, or a player's avatar ("1" to "20").
class Avatar : public Group {
 public:
  Avatar(Parent, std::string_view pic, float diameter = 121);
};

// Scales a picture so that it just fits into a box, and centres it at `middle`.
void fitInto(Node& picture, Vec box, Vec middle = {});

// Names and sizes of unit pictures, for code that draws the pictures itself.
std::string unitPicture(const store::dict::Unit&, IconMode = IconMode::plain);
Vec unitPictureSize(const store::dict::Unit&, IconMode = IconMode::plain);
// The name of a building's picture at a level; "lab1" if the dictionary has none.
std::string_view getBuildingPicByLevel(const store::Dictionary&, int dictBuildingId, int level);

enum class Metal { bronze, silver, gold };
Metal metalOf(const store::dict::Gadget&);
std::string_view name(Metal);  // "bronze", "silver" or "gold", for names of pictures

// The unit with the strongest weapon; of equal ones, the last. Null if the list is empty.
const store::dict::Unit* strongestUnit(const store::Dictionary&, const std::vector<const player::Unit*>&);

}
