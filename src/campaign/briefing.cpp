#include "campaign/briefing.h"

#include <cmath>

#include "store/dictionary.h"

namespace campaign {

namespace {
constexpr float SHADOW_DROP = 14, SHADOW_ALPHA = 0.4f, ENEMY_HUE = 135;
}

Briefing::Briefing(engine::Parent parent, const store::dict::Mission& mission)
    : Group(parent), mission(mission), pieces([this]() -> engine::Group& {
        add<engine::Picture>("gui/missions/map-bg", engine::Vec{991, 552});
        return add<engine::Group>();
      }()) {
  auto& map = add<engine::Picture>("maps/" + mission.pic, engine::Vec{926, 507});
  map.from({.y = -100, .alpha = 0}, {.time = 300, .delay = 300});
  pieces.toFront();
  pieces.yScale = 0.5f;
  if (mission.animation.empty()) return;
  arrange();
  play();
}

void Briefing::arrange() {
  for (const auto& state : mission.animation.front()) {
    auto [found, isNew] = byId.try_emplace(state.objectId);
    Piece& piece = found->second;
    if (isNew) {
      const std::string picture = "gui/missions/front" + std::to_string(state.type);
      piece.shadow = &pieces.add<engine::Picture>(picture);
      piece.shadow->look.tint = engine::rgb(0);
      piece.front = &pieces.add<engine::Picture>(picture);
      if (state.alliance == 2) piece.front->look.hue = ENEMY_HUE;
    }
    // An arrow that points left would lie on its back.
    const float turn = std::fmod(std::fmod(float(state.rotation), 360.f) + 360, 360.f);
    if (state.type == 1 && turn > 90 && turn < 270) piece.flip = -1;
    const float alpha = state.visibility == 0 ? 0 : 1;
    for (engine::Picture* picture : {piece.shadow, piece.front}) {
      picture->place({float(state.x), float(state.y) + (picture == piece.shadow ? SHADOW_DROP : 0)});
      picture->xScale = float(state.xScale);
      picture->yScale = float(state.yScale) * piece.flip;
      picture->rotation = float(state.rotation);
      picture->alpha = alpha * (picture == piece.shadow ? SHADOW_ALPHA : 1);
    }
  }
}

void Briefing::play() {
  const int frames = int(mission.animation.size());
  every(
      2000,
      [this, frames](int n) {
        if (n >= 2) {
          for (const auto& state : mission.animation[std::size_t(n - 1)]) {
            const auto found = byId.find(state.objectId);
            if (found == byId.end()) continue;
            const Piece& piece = found->second;
            const float alpha = state.visibility == 0 ? 0 : 1;
            engine::Pose pose{.x = float(state.x),
                              .y = float(state.y),
                              .xScale = float(state.xScale),
                              .yScale = float(state.yScale) * piece.flip,
                              .rotation = float(state.rotation),
                              .alpha = alpha};
            piece.front->to(pose, {.time = 1900});
            pose.y = float(state.y) + SHADOW_DROP;
            pose.alpha = alpha * SHADOW_ALPHA;
            piece.shadow->to(pose, {.time = 1900});
          }
        }
        if (n == frames)
          after(3000, [this] {
            arrange();
            play();
          });
      },
      frames);
}

}
