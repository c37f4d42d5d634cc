#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/app.h"
#include "engine/drawable.h"

namespace battlefield {

using engine::Vec;

// A picture or an image sheet, ready to be printed as often as wanted. A battle shows a thousand things that
// all move: instead of an object in the display tree for each of them, there is one for each picture file.
struct SpriteImage {
  engine::Drawable* drawn = nullptr;
  engine::Picture* picture = nullptr;          // of sheets
  std::shared_ptr<const engine::Sheet> sheet;  // none: a single picture
  Vec size;                                    // of the single picture, in units
  engine::Look look;                           // where a print has none

  Vec frameSize(int frame) const;
  int frames() const { return sheet ? int(sheet->frames.size()) : 1; }
};

struct SpriteInstance {
  const SpriteImage* image = nullptr;
  int frame = 1;
  Vec at;  // on the map
  Vec scale{1, 1};
  float rotation = 0, alpha = 1;
  Vec anchor{0.5f, 0.5f};
  const engine::Look* look = nullptr;
  float depth = 0;  // of sorted prints: greater ones lie in front
  int order = 0;    // set by the canvas: equal depths keep their order
};

class SpriteImages {
 public:
  explicit SpriteImages(engine::Group& home);  // an invisible group that keeps them
  const SpriteImage& picture(const std::string& name);
  const SpriteImage& sheet(const std::string& name);
  const SpriteImage& text(const std::string& words);     // red figures of damage
  const SpriteImage& ring(engine::Colour, float width);  // around a disc
  // Dark inside: who can't tell red from green knows it from the bright ring of one's own units.
  const SpriteImage& enemyRing(float width = 5) {
    return shape("disc", {0, 0, 0, 0.45f}, {engine::rgb(0xF0281C), width});
  }

 private:
  const SpriteImage& shape(const std::string& name, engine::Colour area, engine::Stroke);
  engine::Group& home;
  std::map<std::string, std::unique_ptr<SpriteImage>> made;
};

// Shows what was printed on it since the last clear(), in that order.
class SpriteBatch : public engine::Node {
 public:
  using Node::Node;
  void draw(const SpriteInstance& instance) {
    instances.push_back(instance);
    instances.back().order = int(instances.size());
  }
  void clear() { instances.clear(); }
  std::size_t size() const { return instances.size(); }
  void sortFrom(std::size_t first);  // by depth
  void draw(engine::Painter&) override;
  bool hit(Vec) const override { return false; }

 private:
  std::vector<SpriteInstance> instances;
};

}
