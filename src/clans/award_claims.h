// Claims awards for wars and cups from the server. It asks when the online window opens, and again when that
// window has received news about a war or the cup. An award is paid as soon as the server has confirmed it,
// even if the window is closed by then. Several awards are shown one after the other.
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
  void ask(kit::Group& view);  // asks for an award, and shows it on this view

  // The next stage that the player has won without a reward, from 1; 0: none. It counts as rewarded from now
  // on.
  static int takeStage(player::Player&, const api::GetTournamentInfo::Answer&);

 private:
  void askForStage(engine::Ref<kit::Group> view);
  // False: the prize couldn't be saved.
  bool show(engine::Ref<kit::Group> view, std::string_view battle, int place,
            const store::GoodsList& goods = {}, std::optional<int> reached = {});
  kit::Context& context;
  shop::Checkout& checkout;
  bool isAsking = false;
  engine::Ref<engine::Node> shown;  // the last award, or its placeholder
};

}
