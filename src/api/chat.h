// The requests of the chats: one for all players, and one for each clan.
#pragma once
#include "api/request.h"

namespace api {

constexpr std::size_t LONGEST_MESSAGE = 150;    // bytes
constexpr std::int64_t ADMINISTRATOR = 70'615;  // stands for the administrator in ChatMessage::player

struct ChatMessage {
  std::int64_t id = 0, player = 0;
  std::string name, text, time;  // time: "2024-12-31 09:05:00", in UTC
  std::optional<int> stars;
};
inline void fields(Fields& f, ChatMessage& m) {
  f("id", m.id, 1)("player_id", m.player, 0)("name", m.name)("message", m.text, 1000);
  f.maybe("datetime", m.time)("stars", m.stars, 0);
}

struct GetMessages {
  static constexpr std::string_view NAME = "getMessages";
  using Answer = std::vector<ChatMessage>;  // the newest last
  std::int64_t clan = 0;                    // 0: the chat for all players
};
inline void fields(Fields& f, GetMessages& r) { f("clan_id", r.clan); }

struct SendMessage {
  static constexpr std::string_view NAME = "sendMessage";
  using Answer = Nothing;
  std::int64_t clan = 0;
  std::string text;
};
inline void fields(Fields& f, SendMessage& r) { f("clan_id", r.clan)("message", r.text, 1000); }

struct ClaimMessage {  // a complaint about a message
  static constexpr std::string_view NAME = "claimMessage";
  using Answer = Nothing;
  std::int64_t message = 0;
};
inline void fields(Fields& f, ClaimMessage& r) { f("message_id", r.message); }

}
