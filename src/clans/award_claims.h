#pragma once
#include "online/lobby.h"
#include "store/goods.h"

namespace shop {
class Checkout;
}

namespace clans {

// Awards for wars and cups. Whenever the online window opens, or has news of a war or cup, the server is
// asked whether one waits. It is the player's as soon as the server has handed it over, whether he still
// looks or not. Whoever was away for long gets several, one after the other.
class AwardClaims : public engine::Owner {
 public:
  AwardClaims(engine::App&, kit::Context&, shop::Checkout&);
  void ask(kit::Group& view);  // on which the award is shown

  // The last stage that the player has won in this cup and wasn't rewarded for, from 1; 0: none. Counts as
  // rewarded from now on.
  static int takeStage(player::Player&, const api::GetTournamentInfo::Answer&);

 private:
  void askForStage(engine::Ref<kit::Group> view);
  // False: his prize couldn't be saved.
  bool show(engine::Ref<kit::Group> view, std::string_view battle, int place,
            const store::GoodsList& goods = {}, std::optional<int> reached = {});
  kit::Context& context;
  shop::Checkout& checkout;
  bool isAsking = false;
  engine::Ref<engine::Node> shown;  // the last award
};

}
