// The chat of all players, or of one clan. It polls the server every ten seconds.
#pragma once
#include "api/chat.h"
#include "engine/widgets.h"
#include "kit/overlays.h"

namespace clans {

class Chat : public kit::Group {
 public:
  Chat(kit::Parent, kit::Context&, kit::Vec size);
  void open(std::int64_t clan);  // 0: the chat of all players

 private:
  void load();
  void show(const api::GetMessages::Answer&);
  float add(const api::ChatMessage&, float y);  // returns the y of the next message
  void send();
  kit::Context& context;
  const kit::Vec size;
  engine::ScrollView& view;
  kit::Label* title;
  engine::TextField* field;
  engine::Ref<kit::Spinner> spinner;
  std::int64_t clan = 0, newest = 0;  // newest: id of the last message shown
  api::GetMessages::Answer arrived;   // the messages that the server has sent
  bool isShown = false;
  float end = 0;  // y below the last message
};

}
