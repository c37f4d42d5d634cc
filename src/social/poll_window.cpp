#include "social/poll_window.h"

#include <algorithm>

#include "api/server.h"
#include "kit/colours.h"
#include "kit/message_box.h"
#include "kit/open_windows.h"
#include "kit/pane.h"
#include "kit/text.h"
#include "player/player.h"
#include "player/wallet.h"
#include "shop/shop_widgets.h"

namespace social {

using namespace engine;
using kit::CREAM, kit::GOLD, kit::write;

PollWindow::PollWindow(Parent parent, kit::Context& context, api::CheckPoll::Poll newPoll)
    : Popup(parent, context, {.frame = "gui/basescene/popup-914x711", .title = context.texts["poll"]}),
      poll(std::move(newPoll)) {
  body()
      .add<kit::RichText>(poll.question,
                          kit::RichStyle{.size = 28, .width = 760, .height = 110, .colour = CREAM})
      .y = -190;
  rows = &body().add<Group>();
  rebuild();
}

void PollWindow::rebuild() {
  rows->clear();
  kit::Pane list(*rows, {740, 340}, {0, 40});
  const float share = list.height() / float(std::max<std::size_t>(poll.answers.size(), 1));
  for (std::size_t i = 0; i < poll.answers.size(); ++i) {
    const bool isChosen = std::ranges::find(chosen, int(i) + 1) != chosen.end();
    Group& row = list.top(share).add<Group>();
    kit::Pane rest(row, {740, std::min(share - 8, 76.f)});
    rest.darken(isChosen ? 0.4f : 0.2f);
    const kit::Pane box = rest.left(80);
    box.add<Picture>("gui/kit/check-bg", Vec{44, 44});
    if (isChosen) box.add<Picture>("gui/kit/check", Vec{36, 36});
    rest.right(40);
    rest.text(poll.answers[i].name, {.size = 25, .align = Align::left, .colour = isChosen ? GOLD : CREAM});
    kit::onPress(context, row, [this, number = int(i) + 1] { choose(number); });
  }
  auto& button = shop::addMedalsButton(*rows, context, context.texts["send"] + "  +1", [this] { send(); });
  button.y = 268;
  button.setActive(!chosen.empty() && !isSent);
}

void PollWindow::choose(int answer) {
  const auto known = std::ranges::find(chosen, answer);
  if (poll.selectable == 1)
    chosen = {answer};
  else if (known != chosen.end())
    chosen.erase(known);
  else if (int(chosen.size()) < poll.selectable)
    chosen.push_back(answer);
  after(0, [this] { rebuild(); });  // later, because rebuild() deletes the row that handles this press
}

void PollWindow::send() {
  if (chosen.empty() || std::exchange(isSent, true)) return;
  // The medal is credited even if the window was closed meanwhile.
  context.server.ask(app().stage(), api::PollSendAnswer{poll.id, chosen},
                     [&player = context.player,
                      self = Ref<PollWindow>(*this)](const api::Result<api::PollSendAnswer>& answer) {
                       if (answer && answer->result == 1)
                         std::ignore = player.wallet.credit({{store::Goods::badges, 1}});
                       if (!self) return;
                       if (answer.isHeard()) return self->hide();
                       self->isSent = false;  // the player can send it again
                       self->rebuild();
                       kit::showMessageWindow(self->context, self->app(), kit::Message::disconnect);
                     });
}

// Asks for the poll only when its window can open, because the server offers it at most once a day.
static void offerPoll(kit::Context& context, Group& view) {
  context.windows.whenFree(view, [&context, &view] {
    context.server.ask(view, api::CheckPoll{}, [&context, &view](const api::Result<api::CheckPoll>& answer) {
      if (!answer || answer->result != 1 || !answer->poll) return;
      context.windows.whenFree(
          view, [&context, &view, poll = *answer->poll] { view.add<PollWindow>(context, poll); });
    });
  });
}

void addPollWindow(kit::Context& context) {
  context.windows.add<kit::open::Poll>([&context](Group& view, const kit::open::Poll&) -> Node* {
    view.after(0, [&context, &view] { offerPoll(context, view); });  // other news may open a window first
    return nullptr;
  });
}

}
