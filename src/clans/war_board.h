// A small board about the clan war. It shows the place of the player's clan, or the winner of the last war.
// When the player looks at another clan, it shows how many battles that clan has won in clan wars.
#pragma once
#include "api/clans.h"
#include "kit/overlays.h"
#include "kit/pane.h"

namespace clans {

class WarBoard : public kit::Group {
 public:
  WarBoard(kit::Parent, kit::Context&, kit::Vec size, std::function<void()> fight);
  void show(const api::GetCurrentWarInfo::Answer&);
  void showWins(const api::ClanPlace&);
  void wait();
  void fail();

 private:
  kit::Pane clear();
  void showWinner(const api::GetCurrentWarInfo::Answer&);
  void showPlace(int position);
  void addPrize(const kit::Pane&, api::ServerPrize::Type, int id = 0);
  kit::Context& context;
  const kit::Vec size;
  const std::function<void()> fight;
  kit::Group* face;
  engine::Ref<kit::Spinner> spinner;
};

}
