// Icon draws a currency, a unit, a general, a gadget, a building or a research. Avatar draws a round portrait.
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
  // `pin` and `bigPin` show a soldier only from the head to the chest. `big` and `bigPin` make a unit larger.
  // `pin` makes a research smaller.
  IconMode mode = IconMode::plain;
  float scale = 1;
  bool hasBackground = false;  // adds a plate behind a unit, or a frame around a general
};

// The icon's origin is the middle of its picture. An unknown id gives an empty icon.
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

// Enlarges or shrinks a picture until it just fits into a box, and puts its centre at `middle`.
void fitInto(Node& picture, Vec box, Vec middle = {});

// The name of a unit's picture, and the size that the picture has in an Icon of scale 1.
std::string unitPicture(const store::dict::Unit&, IconMode = IconMode::plain);
Vec unitPictureSize(const store::dict::Unit&, IconMode = IconMode::plain);
// The name of a building's picture at a level, without the folder "buildings-upg-screen/". If the dictionary
// has no such picture: "lab1".
std::string_view buildingPicture(const store::Dictionary&, int kind, int level);

enum class Metal { bronze, silver, gold };
Metal metalOf(const store::dict::Gadget&);
std::string_view metalName(Metal);  // "bronze", "silver" or "gold", for names of pictures

// The unit with the greatest `fire_damage`; of equal units, the last in the list. Null if the list is empty.
const store::dict::Unit* strongestUnit(const store::Dictionary&, const std::vector<const player::Unit*>&);

}
