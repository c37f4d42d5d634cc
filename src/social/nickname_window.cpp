#include "social/nickname_window.h"

#include "api/server.h"
#include "kit/message_box.h"
#include "kit/overlays.h"
#include "kit/pane.h"
#include "player/player.h"

namespace social {

using namespace engine;

NicknameWindow::NicknameWindow(Parent parent, kit::Context& context, Reason renameReason)
    : Window(parent, context, {.kind = kit::WindowKind::notice, .title = context.texts["nickname_change"]}),
      reason(std::move(renameReason)) {
  kit::Pane field(body(), {472, 232}, {0, -32});
  const kit::Pane line = field.top(120);
  name = &line.add<kit::InputBox>(
      context, kit::InputStyle{.placeholder = context.texts["input_nickname"], .limit = 20});
  name->submitted = [this] { send(); };
  cover = &line.add<Box>(Vec{440, 80}, Colour{0, 0, 0, 0});
  kit::blockTouches(*cover);
  field.left(44, 12).add<Picture>("gui/basescene/info-icon", Vec{44, 44});
  // Whoever has saved the game needs the new name to load it.
  const char* usual =
      context.player.getSetting("is_password_set") == 1 ? "name_is_login" : "nickname_will_change";
  field.text(reason.text.empty() ? context.texts[usual] : reason.text,
             {.size = 24, .height = 104, .align = Align::left, .colour = rgb(0xFFF2BD)});

  constexpr float BAR = 164;
  sendBar = &body().add<Group>();
  sendBar->y = BAR;
  button = &sendBar->add<kit::Button>(context, kit::plateButton(context.texts["send"]), [this] { send(); });
  button->add<Picture>("gui/popups/send-icon", Vec{44, 41}).place({-88, -4});
  spinner = &sendBar->add<kit::Spinner>(context, kit::Spinner::yellow);

  moderationBar = &body().add<Group>();
  moderationBar->y = BAR;
  moderationBar->add<Picture>("gui/kit/btn-grey", Vec{300, 79});
  moderationBar->add<Picture>("gui/basescene/clock-icon-blue", Vec{0, 42}).place({-116, -3});
  kit::write(*moderationBar, context.texts["on_moderation"], 25, {22, -4}, rgb(0xD3D3D3), 220);
  setMode(context.player.getSetting("rename_pending") == 1 ? moderation : edit);
}

void NicknameWindow::setMode(Mode mode) {
  moderationBar->visible = mode == moderation;
  sendBar->visible = mode != moderation;
  button->visible = mode == edit;
  spinner->visible = mode == wait;
  cover->visible = mode != edit;
}

void NicknameWindow::send() {
  if (!button->visible || !sendBar->visible || !name->finish()) return;
  setMode(wait);
  context.server.ask(*this, api::RenameRequest{name->value()},
                     [this](const api::Result<api::RenameRequest>& answer) { handle(answer); });
}

void NicknameWindow::handle(const api::Result<api::RenameRequest>& answer) {
  if (!answer.isHeard()) {
    setMode(edit);
    kit::showMessageWindow(context, app(), kit::Message::disconnect);
    return;
  }
  using Answer = api::RenameRequest::Answer;
  const Answer::Result result = answer ? answer->result : Answer::refused;
  if (result != Answer::given)
    return askAgain(context.texts[result == Answer::taken ? "name_already_used" : "name_not_allowed"]);
  context.server.updateMyData([self = Ref<NicknameWindow>(*this)](api::Outcome) {
    if (!self) return;
    // The window stays open only if a moderator has to check the name.
    const bool isPending = self->context.player.getSetting("rename_pending") == 1;
    self->setMode(moderation);
    if (isPending) return;
    self->hide();
    if (self->reason.named) self->reason.named();
  });
}

void NicknameWindow::askAgain(const std::string& why) {
  setMode(edit);
  kit::showNotice(context, app(),
                  {.title = context.texts["nickname_change"], .text = why, .button = context.texts["retry"]});
}

}
