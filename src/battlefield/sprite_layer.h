// SpriteLayer draws many sprites with few display objects: all sprites with the same picture share one object.
#pragma once
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/app.h"
#include "engine/drawable.h"

namespace battlefield {

using engine::Vec;

// A picture, sprite sheet, text or circle, which SpriteLayer can draw at many places.
struct SpriteImage {
  engine::Drawable* drawn = nullptr;
  engine::Picture* picture = nullptr;          // only for sprite sheets: the same object as `drawn`
  std::shared_ptr<const engine::Sheet> sheet;  // only for sprite sheets
  Vec size;                                    // (0, 0) for sprite sheets
  engine::Look look;                           // for instances that have none of their own

  Vec frameSize(int frame) const;
  int frames() const { return sheet ? int(sheet->frames.size()) : 1; }
};

// A line on the map through `at`. `slope`: how far it falls per pixel to the right.
struct Edge {
  Vec at;
  float slope = 0;
};

struct SpriteInstance {
  const SpriteImage* image = nullptr;
  int frame = 1;
  Vec at;  // in the coordinates of the layer
  Vec scale{1, 1};
  float rotation = 0, alpha = 1;
  Vec anchor{0.5f, 0.5f};
  const engine::Look* look = nullptr;
  float depth = 0;  // after SpriteLayer::sortFrom(), sprites with a greater depth cover the others
  int order = 0;    // set by the layer, so that instances of equal depth keep their order
  std::optional<Edge> hiddenBelow;  // the part of the sprite below this edge isn't drawn
};

class SpriteImages {
 public:
  // The images' display objects are in `home`, which is hidden: only SpriteLayer draws them.
  explicit SpriteImages(engine::Group& home);
  bool has(const std::string& name) const { return home.app().pictures.exists(name); }
  const SpriteImage& picture(const std::string& name);
  const SpriteImage& sheet(const std::string& name);
  const SpriteImage& text(const std::string& words);  // red text, for the numbers that show damage
  const SpriteImage& ring(engine::Colour, float width);
  // An enemy's ring. Its dark inside helps players who can't tell red from green.
  const SpriteImage& enemyRing(float width = 5) {
    return circle({0, 0, 0, 0.45f}, {engine::rgb(0xF0281C), width});
  }
  const SpriteImage& allyRing(float width = 4) {
    return circle({0, 0, 0, 0.3f}, {engine::rgb(0x4DB2FF), width});
  }

 private:
  const SpriteImage& circle(engine::Colour area, engine::Stroke);
  engine::Group& home;
  std::map<std::string, std::unique_ptr<SpriteImage>> made;
  std::deque<SpriteImage> circles;
};

// Draws the instances that were added since the last clear(): in the order of the calls, or as sortFrom() has
// sorted them.
class SpriteLayer : public engine::Node {
 public:
  using Node::Node;
  void draw(const SpriteInstance& instance) {
    instances.push_back(instance);
    instances.back().order = int(instances.size());
  }
  void clear() { instances.clear(); }
  std::size_t size() const { return instances.size(); }
  void sortFrom(std::size_t first);  // sorts the instances by depth, starting at the index `first`
  void draw(engine::Painter&) override;
  bool hit(Vec) const override { return false; }

 private:
  std::vector<SpriteInstance> instances;
};

}
