#include "campaign/front_line.h"

#include <cmath>

namespace campaign {

namespace {
constexpr float SHADOW_DROP = 14, SHADOW_ALPHA = 0.4f, ENEMY_HUE = 135;
}

FrontLine::FrontLine(engine::Parent parent, float hiddenAlpha) : Group(parent), hiddenAlpha(hiddenAlpha) {
  yScale = 0.5f;
}

void FrontLine::create(const Pieces& pieces) {
  clear();
  byId.clear();
  for (const auto& state : pieces) {
    const std::string picture = "gui/missions/front" + std::to_string(state.type);
    Piece& piece = byId[state.objectId];
    piece.shadow = &add<engine::Picture>(picture);
    piece.shadow->look.tint = engine::rgb(0);
    piece.picture = &add<engine::Picture>(picture);
    if (state.alliance == state.enemy) piece.picture->look.hue = ENEMY_HUE;
    const float turn = std::fmod(std::fmod(state.rotation, 360.f) + 360, 360.f);
    piece.flip = state.type == state.arrow && turn > 90 && turn < 270 ? -1 : 1;
  }
  show(pieces);
}

template <class Place>
void FrontLine::each(const Pieces& pieces, Place place) {
  for (const auto& state : pieces) {
    const auto found = byId.find(state.objectId);
    if (found == byId.end()) continue;
    engine::Pose pose{.x = state.x,
                      .y = state.y,
                      .xScale = state.xScale,
                      .yScale = state.yScale * found->second.flip,
                      .rotation = state.rotation,
                      .alpha = state.visibility == 0 ? hiddenAlpha : 1};
    place(*found->second.picture, pose);
    pose.y = state.y + SHADOW_DROP;
    pose.alpha = *pose.alpha * SHADOW_ALPHA;
    place(*found->second.shadow, pose);
  }
}

void FrontLine::show(const Pieces& pieces) {
  each(pieces, [](engine::Picture& picture, const engine::Pose& pose) {
    picture.stop();
    picture.place({*pose.x, *pose.y});
    picture.xScale = *pose.xScale, picture.yScale = *pose.yScale;
    picture.rotation = *pose.rotation;
    picture.alpha = *pose.alpha;
  });
}

void FrontLine::glideTo(const Pieces& pieces) {
  each(pieces, [](engine::Picture& picture, const engine::Pose& pose) { picture.to(pose, {.time = 1900}); });
}

engine::Picture* FrontLine::find(int objectId) const {
  const auto found = byId.find(objectId);
  return found == byId.end() ? nullptr : found->second.picture;
}

}
