// The clans page of the online window. It shows the war, the ratings and the chat; or one clan with its
// members; or the form for a new clan.
#pragma once
#include "clans/chat.h"
#include "clans/clan_card.h"
#include "clans/clan_leaderboard.h"
#include "clans/founding_form.h"
#include "clans/members_list.h"
#include "clans/war_board.h"
#include "online/online_window.h"
#include "player/player.h"

namespace clans {

class ClansPage : public online::Page {
 public:
  ClansPage(kit::Parent, kit::Context&, online::OnlineWindow&, Founding&);
  void load() override;

 private:
  enum State { list, own, other, form };
  void addTitle();
  void show(State);
  void showWar();
  void poll(), reload();
  void loadAll(), loadWar(), loadRatings(), loadOwn(), loadMembers();
  void keepOwn(const api::GetClanFullInfo::Answer&);
  void open(const api::ClanPlace&);
  void join(), sendJoin();
  // Calls the function. A player who is in a clan must first agree to leave it.
  void confirmLeaving(std::function<void()>);
  void search();
  void searchFor(kit::Window& box, kit::InputBox& name);
  std::int64_t userClan() const { return context.player.getSetting("clan_id"); }
  kit::Context& context;
  online::OnlineWindow& window;
  State state = list;

  kit::Label* title;
  kit::CountdownPlate* timer;
  kit::Group *backButton, *searchButton, *newClanButton;
  WarBoard* board;
  Chat* chat;
  ClanLeaderboard* ratings;
  ClanCard* card;
  MembersList* members;
  FoundingForm* founding;

  engine::Task reloading;
  std::optional<api::GetCurrentWarInfo::Answer> war;
  std::optional<api::GetClanRatings::Answer> latestRatings;
  std::optional<api::ClanPlace> ownClan;  // the player's clan; stands above the ratings
  std::optional<api::ClanPlace> shownClan;
};

}
