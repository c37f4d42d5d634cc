// The form for a new clan: its logo, its name and the price in medals.
#pragma once
#include "clans/founding.h"
#include "engine/widgets.h"
#include "kit/input_box.h"
#include "kit/overlays.h"
#include "kit/pane.h"

namespace clans {

class FoundingForm : public kit::Group {
 public:
  // `confirm` asks the player, and calls `yes` if they want to found the clan. Nobody can change its name later.
  using Question = std::function<void(const std::string& name, std::function<void()> yes)>;
  FoundingForm(kit::Parent, kit::Context&, Founding&, kit::Vec size, std::function<void()> founded,
               Question confirm);

 private:
  void addLogos(kit::Pane);
  void submit();
  void wait(bool);
  void send();
  void answered(const api::Result<api::NewClan>&);
  kit::Context& context;
  Founding& founding;
  const std::function<void()> founded;
  const Question confirm;
  std::vector<int> logos;  // in the order in which they are shown
  engine::ListView* strip = nullptr;
  kit::InputBox* name;
  kit::Button* button;
  kit::Spinner* spinner;
  int chosen = 0;
};

}
