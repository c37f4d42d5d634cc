// The chat of all players, or of one clan. It polls the server every ten seconds.
#pragma once
#include <deque>
#include <map>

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
  void takeBack(const std::string& text);
  // Removes the clan's first draft and returns it. Without a draft, returns an empty text.
  std::string takeDraft(std::int64_t of);
  kit::Context& context;
  const kit::Vec size;
  engine::ScrollView& view;
  kit::TextShadow* title;
  engine::TextField* field;
  engine::Ref<kit::Spinner> spinner;
  api::GetMessages::Answer known;     // from the server, without messages that are still being sent
  std::int64_t clan = 0, newest = 0;  // newest: id of the last message shown
  bool isShown = false;
  float end = 0;  // y below the last message
  // For each clan, the player's texts that still have to be sent. 0: the chat of all players.
  std::map<std::int64_t, std::deque<std::string>> drafts;
};

}
