// An editor for units. On the unit's picture, the developer sets the pivots of turrets and, for each direction,
// the muzzle and the hull's outline.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "devtools/editor_page.h"
#include "devtools/saver.h"
#include "devtools/unit_model.h"
#include "store/dict_units.h"

namespace devtools {

struct OpenUnitEditor {
  int id = 1;
};

class UnitEditor : public EditorPage {
 public:
  UnitEditor(engine::Parent, kit::Context&, const OpenUnitEditor&);

 private:
  // The edited values. Each list has an entry for each of 16 directions. For soldiers, `muzzles` has 8
  // entries for standing and 8 for lying soldiers. `angles` rotate the muzzle flash; the list is empty if the
  // unit has a second turret.
  struct Shape {
    float pivot = 0, pivotY = 0, secondPivot = 0, secondPivotY = 0;
    store::dict::Points muzzles, upperMuzzles;
    std::vector<int> angles;
    std::vector<store::dict::Points> outline;
    float trenchScale = 1;
  };
  void buildControls();
  void buildHolds();
  void load(int id);
  static Shape shapeOf(const store::dict::Unit&, bool hasTwoTurrets);
  void addTurretHandle(bool isSecond);
  void addCorner(Vec at);
  void turn(int steps);
  void show();
  void toggleRaised(), toggleLying(), toggleTurret(), toggleSpinning();
  void storeOutline();
  store::dict::Points& muzzles();  // the list that the developer edits now
  store::dict::Point& muzzlePoint();
  bool hasAngles() const;  // otherwise battles turn the muzzle flash by the unit's facing
  int facingOf(int direction) const;
  int directions() const;
  static nlohmann::json cellsOf(const Shape&);  // by column of the table
  std::string unsavedWork() const override;
  void save();

  Saver saver;
  store::dict::Unit row;  // of `model`; a copy, because saving replaces the dictionary
  Shape shape, loaded;
  UnitModel* model = nullptr;  // null: there is no unit with the typed number
  const battle::UnitType* withTurret = nullptr;
  battle::UnitType withoutTurret;  // the same unit without its turret
  engine::Picture* trench = nullptr;
  engine::Group* muzzle = nullptr;
  std::array<engine::Group*, 2> turrets{};
  std::vector<engine::Group*> corners;
  engine::Text* position;
  engine::TextField* number;
  engine::Group* ground;
  engine::Task spinning;
  int direction = 1;
  bool isRaised = false, hasTrench = true, hasTurret = true;
};

}
