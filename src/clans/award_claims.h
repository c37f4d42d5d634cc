// Claims awards for wars and cups from the server when the online window opens, and again when that window
// has received news about a war or the cup. An award is paid as soon as the server has confirmed it, even if
// the window is closed by then. Several awards are shown one after the other.
#pragma once
#include "online/lobby.h"
#include "store/goods.h"

namespace shop {
class Checkout;
}

namespace clans {

class AwardClaims : public engine::Owner {
 public:
  AwardClaims(engine::App&, kit::Context&, shop::Checkout&);
  void claimNext(kit::Group& view);  // asks for an award, and shows it on this view

  // Finds the next cup stage that the player has won but got no reward for yet, and saves it as rewarded in
  // settings. Returns its number, from 1, or 0 if there is none.
  static int takeStage(player::Player&, const api::GetTournamentInfo::Answer&);

 private:
  void askForStage(engine::Ref<kit::Group> view);
  // Shows prizes that the player has just got. Returns false if they couldn't be saved.
  bool show(engine::Ref<kit::Group> view, const std::optional<player::PrizeBoxes>&, const char* banner,
            std::string reached);
  kit::Context& context;
  shop::Checkout& checkout;
  bool isAsking = false;
  engine::Ref<engine::Node> shown;  // the last award's window, or a placeholder until it opens
};

}
