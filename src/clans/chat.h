#pragma once
#include <map>

#include "api/chat.h"
#include "engine/widgets.h"
#include "kit/overlays.h"

namespace clans {

// What players write: to all, or to their clan. Asks for news every ten seconds as long as it exists.
class Chat : public kit::Group {
 public:
  Chat(kit::Parent, kit::Context&, kit::Vec size);
  void open(std::int64_t clan);  // 0: the chat of all

 private:
  void load();
  void show(const api::GetMessages::Answer&);
  float add(const api::ChatMessage&, float y);  // answers where the next one begins
  void send();
  void takeBack(const std::string& text);
  kit::Context& context;
  const kit::Vec size;
  engine::ScrollView& view;
  kit::TextShadow* title;
  engine::TextField* field;
  engine::Ref<kit::Spinner> spinner;
  api::GetMessages::Answer known;     // what the server has, without what is on its way
  std::int64_t clan = 0, newest = 0;  // newest: the message that stands last
  bool isShown = false;
  float end = 0;  // of what is written
  // Half messages: what is meant for one clan isn't meant for another, nor for all.
  std::map<std::int64_t, std::string> drafts;
};

}
