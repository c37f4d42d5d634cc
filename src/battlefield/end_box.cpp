#include "battlefield/end_box.h"

namespace battlefield {

std::string reasonOf(const core::Texts& texts, battle::EndReason reason) {
  using enum battle::EndReason;
  switch (reason) {
    case failArmy:
    case loseArmy:
      return texts["army_fully_destroyed"];
    case failTimeout:
      return texts["army_time_out"];
    case failPrimary:
    case failZones:
    case failTime:
      return texts["primary_fail"];
    default:
      return texts["you_surrended"];
  }
}

EndBox::EndBox(engine::Parent parent, kit::Context& context, std::string title, const std::string& reason,
               std::function<void()> again, std::function<void()> home)
    : Popup(parent, context, {.title = std::move(title)}) {
  place(app().stage().centre());
  auto& text = body().add<kit::Label>(reason, engine::TextStyle{.size = 24});
  text.y = -110;
  text.fit(420);
  closed = std::move(home);
  body()
      .add<kit::Button>(context, kit::plateButton(context.texts["retry"]),
                        [this, again = std::move(again)] {
                          closed = again;
                          hide();
                        })
      .place({0, -30});
  body()
      .add<kit::Button>(context, kit::plateButton(context.texts["continue"], kit::ButtonColour::grey),
                        [this] { hide(); })
      .place({0, 70});
}

}
