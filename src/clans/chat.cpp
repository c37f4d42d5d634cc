#include "clans/chat.h"

#include "api/server.h"
#include "clans/page_widgets.h"
#include "core/format.h"
#include "kit/animations.h"
#include "kit/press.h"
#include "player/generals.h"
#include "player/player.h"

namespace clans {

using namespace engine;

namespace {

constexpr float HEAD = 44, INPUT = 62, GAP = 10;
constexpr Ms CHAT_PERIOD = 10'000;

struct Look {
  Colour head, text, box;
};
constexpr Look ADMIN{rgb(0x996249), rgb(0xDF583D), rgb(0x3F2A1A)},
    OTHER{rgb(0x8A8770), rgb(0xD6D09E), rgb(0x403D1E)}, OWN{rgb(0x8A8770), rgb(0xD6D09E), rgb(0x302B1F)};

// Turns "2024-12-31 09:05:00" (UTC) into the player's local time; an empty text means now. Messages of
// another day show their date, too.
std::string timeOfMessage(const kit::Context& context, const std::string& date) {
  const player::Player& player = context.player;
  const auto time = date.empty() ? player.now() : core::parseDateTime(date, core::utc);
  if (!time) return "";
  const core::DateText written = core::formatDate(*time, player.zone);
  const std::string clock = written.time.substr(0, 2) + ':' + written.time.substr(3, 2);
  return written.date == core::formatDate(player.now(), player.zone).date
             ? clock
             : context.texts.date(written.date) + ' ' + clock;
}

}

Chat::Chat(Parent parent, kit::Context& context, Vec size)
    : Group(parent),
      context(context),
      size(size),
      view(Group::add<ScrollView>(Vec{size.x - 24, size.y - HEAD - INPUT - 14})) {
  Pane rest(*this, size);
  addDarkBox(rest).toBack();
  view.y = (HEAD - INPUT) / 2;
  title = &rest.top(HEAD + 4).inside(20).write("", 26, GOLD);
  Pane input = rest.bottom(INPUT + 4).inside(12);
  auto& button = input.right(60, 8).add<Group>();
  input.add<Box>(Vec{input.width(), 48}, rgb(0x1E1C10), 8);
  field = &input.add<TextField>(Vec{input.width() - 20, 44},
                                TextStyle{.size = 24, .colour = rgb(0xFFBC3B), .align = Align::left});
  field->hint = context.texts["input_message"];
  // On a phone, the keyboard would go on covering the chat.
  field->staysOpen = app().ports().device.platform == Platform::desktop;
  field->onEdit([this](TextField::Event event) {
    if (event == TextField::submitted) send();
    if (event == TextField::changed && field->get().size() > api::LONGEST_MESSAGE)
      field->set(std::string(engine::cut(field->get(), api::LONGEST_MESSAGE)));
  });
  button.add<Picture>("gui/kit/btn-round-green", Vec{54, 55});
  button.add<Picture>("gui/popups/send-icon", Vec{30, 28}).y = -1;
  kit::onPress(context, button, [this] { send(); }, kit::Press::push);
  every(CHAT_PERIOD, [this](int) { load(); });
}

void Chat::open(std::int64_t newClan) {
  if (isShown && newClan == clan) return;
  if (newClan != clan) field->leave();  // the player may have been expelled while typing
  clan = newClan;
  isShown = false;
  newest = 0;
  title->setText(context.texts[clan ? "clan_chat" : "common_chat"]);
  view.content().clear();
  if (spinner) spinner->remove();
  spinner = Group::add<kit::Spinner>(context);
  load();
}

void Chat::load() {
  context.server.ask(*this, api::GetMessages{clan},
                     [this, requestedClan = clan](const api::Result<api::GetMessages>& messages) {
                       if (requestedClan != clan) return;
                       if (messages)
                         show(*messages);
                       else if (spinner)
                         spinner->giveUp(size.x - 60);
                     });
}

void Chat::show(const api::GetMessages::Answer& messages) {
  const std::int64_t last = messages.empty() ? 0 : messages.back().id;
  if (isShown && last == newest) return;  // a redraw would hide a message that is still being sent
  isShown = true;
  newest = last;
  arrived = messages;
  if (spinner) spinner->remove();
  view.content().clear();
  end = 7;
  for (const api::ChatMessage& message : messages) end = add(message, end);
  view.length = end;
  view.jumpTo(view.range());
}

float Chat::add(const api::ChatMessage& message, float y) {
  constexpr float SIGN = 34, PADDING = 14;
  const bool isOwn = message.player == context.player.getSetting("id"),
             isAdmin = message.player == api::ADMINISTRATOR;
  const Look& look = isAdmin ? ADMIN : isOwn ? OWN : OTHER;
  Group& place = view.content().add<Group>();
  place.y = y;
  const float width = view.size.x;

  if (message.stars)
    if (const auto rank = context.player.generals.getMilitaryRank(*message.stars); rank.row)
      place.add<Picture>("gui/popup-win-new/pogony/" + rank.row->pic, Vec{0, 30})
          .place({isOwn ? width - SIGN / 2 : SIGN / 2, 18});
  const std::string sender = isAdmin ? context.texts["admin"] : isOwn ? context.texts["you"] : message.name;
  write(place, sender + ' ' + timeOfMessage(context, message.time), 19,
        {isOwn ? width - SIGN - 6 : SIGN + 6, 10}, look.head, 240, isOwn ? Align::right : Align::left);

  auto& text = place.add<Text>(
      message.text,
      TextStyle{
          .size = 24, .colour = look.text, .align = Align::left, .width = width - 2 * SIGN - 2 * PADDING});
  text.anchor = {0, 0.5f};
  const Vec extent{text.width, text.height};
  const Vec box{extent.x + 2 * PADDING, extent.y + 14};
  const float left = isOwn ? width - SIGN - box.x : SIGN;
  text.place({left + PADDING, 24 + box.y / 2});
  auto& ground = place.add<Box>(box, look.box, 8);
  ground.place({left + box.x / 2, 24 + box.y / 2});
  ground.toBack();
  if (!isOwn && !isAdmin) {  // a tap complains about the message; the server hides it after some complaints
    auto& sign = place.add<Picture>("gui/kit/excl", Vec{16, 16});
    sign.place({left + box.x - 6, 28});
    kit::onPress(
        context, ground,
        [this, id = message.id, &sign] {
          if (field->focused()) return field->leave();  // many players tap the messages to hide the keyboard
          sign.look.saturation = 0;
          context.server.send(api::ClaimMessage{id});
        },
        kit::Press::press, &place);
  }
  return y + 24 + box.y + GAP;
}

void Chat::send() {
  std::string text(engine::cut(field->get(), api::LONGEST_MESSAGE));
  if (!field->staysOpen) field->leave();
  if (text.find_first_not_of(' ') == std::string::npos) return;
  field->set("");
  if (isShown) {
    end = add({.player = context.player.getSetting("id"), .text = text}, end);
    view.length = end;
    view.jumpTo(view.range());
  }
  context.server.ask(*this, api::SendMessage{clan, text},
                     [this, text, to = clan](const api::Result<api::SendMessage>& answer) {
                       if (!answer && to == clan) {  // the player can send it again
                         const bool isRefused = answer.isHeard();
                         if (isRefused && field->rotation == 0) kit::flutter(*field, 150, 4);
                         field->putBefore(field->get().empty() ? text : text + ' ');
                         newest = -1;  // so that show() draws the list again, without this message
                         if (isShown) show(std::exchange(arrived, {}));
                       }
                       load();
                     });
}

}
