// The settings window: sound, backup, help, the makers, promo codes.
#pragma once
#include <functional>
#include <vector>

#include "kit/pane.h"
#include "kit/window.h"
#include "social/social.h"

namespace social {

// The tab for promo codes and the button to restore purchases only appear if `shop` has registered the
// windows for them.
class SettingsWindow : public kit::Popup {
 public:
  SettingsWindow(kit::Parent, kit::Context&, net::Client&, const Addresses&);

 private:
  struct Row {
    const char *text, *button;  // names of texts
    std::function<void()> action;
  };
  static std::vector<Row> buttonRows(kit::Context&, engine::App&, const Addresses&);

  struct Tile {
    kit::Group& group;
    engine::Picture& picture;
    kit::Label& label;
  };
  Tile addTile(const kit::Pane&, const char* picture, const char* label);
  void addSound(const kit::Pane&);
  void addSave(const kit::Pane&);
  void addRestore(const kit::Pane&);
  kit::Group& addRow(const Row&, kit::Group& line, kit::Colour);
  void addCredits();
  void addTabs();

  // What can be heard: 0 nothing, 1 effects, 2 effects and music.
  int soundMode() const;
  void setSoundMode(int);

  net::Client& client;
  kit::Group *codes = nullptr, *settings = nullptr, *credits = nullptr;
  engine::Task soundLock;
};

}
