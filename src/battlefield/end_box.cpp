#include "battlefield/end_box.h"

namespace battlefield {

EndBox::EndBox(engine::Parent parent, kit::Context& context, std::string text, std::function<void()> again,
               std::function<void()> home)
    : Popup(parent, context, {.title = std::move(text)}) {
  place(app().stage().centre());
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
