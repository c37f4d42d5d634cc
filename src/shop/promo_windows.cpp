#include "shop/promo_windows.h"

#include <algorithm>

#include "kit/animations.h"
#include "kit/colours.h"
#include "kit/countdown.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/overlays.h"
#include "player/offers.h"
#include "player/player.h"
#include "shop/shop_widgets.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace shop {

using namespace engine;
using player::Promo, kit::Label;
using Prize = store::dict::PromoPrizeType;

namespace {

using kit::CREAM, kit::GOLD, kit::INK;
constexpr Colour RED = rgb(0x9D2800), GREEN = rgb(0x4F6A00), NONE{0, 0, 0, 0};
constexpr int CODE_LETTERS = 30;
const std::string PICTURES = "gui/about/promo/";

// Writes a line. Dark letters are ink on a ticket and have no shadow.
Label& print(Group& to, std::string text, float size, Vec at, Colour colour, float width) {
  const bool isInk = colour == INK || colour == RED || colour == GREEN;
  TextStyle style{.size = size, .colour = colour};
  if (isInk) style.shadow = NONE;
  auto& label = to.add<Label>(std::move(text), style);
  label.place(at);
  label.fit(width);
  return label;
}

const Prize& prizeOf(const kit::Context& context, const Promo& code) {
  return context.player.dict.promo_prize_type[code.prize_dict_id];
}

// Returns the prize with its amount. In "Units of @name@", the name of the unit or general replaces "@name@".
std::string prizeName(const kit::Context& context, const Promo& code) {
  const auto& dict = context.player.dict;
  const auto& prize = prizeOf(context, code);
  std::string name = prize.prize_name;
  const auto start = name.find('@');
  const auto end = start == std::string::npos ? start : name.find('@', start + 1);
  if (end != std::string::npos && (prize.type == Prize::general || prize.type == Prize::units))
    name.replace(start, end - start + 1,
                 std::string(prize.type == Prize::general ? dict.generals[prize.dict_id].name
                                                          : dict.units[prize.dict_id].name));
  if (code.prize_number <= 0) return name;
  if (prize.type == Prize::general) return name + ", " + kit::daysText(context.texts, code.prize_number);
  return name + " × " + std::to_string(code.prize_number);  // needs no plural in any language
}

void addPrize(Group& to, kit::Context& context, const Promo& code, Vec at, float size) {
  const auto& prize = prizeOf(context, code);
  Group& icon = to.add<Group>();
  switch (prize.type) {
    case Prize::premiumDays:
      icon.add<Picture>(PICTURES + "promo-premium", Vec{120, 116});
      break;
    case Prize::coins:
    case Prize::medals:
    case Prize::steel:
    case Prize::soldiers: {
      constexpr store::Currency CURRENCIES[] = {store::Currency::balance, store::Currency::badges,
                                                store::Currency::steel, store::Currency::soldiers};
      icon.add<kit::Icon>(context, CURRENCIES[prize.type - Prize::coins]);
      break;
    }
    case Prize::general:
      icon.add<kit::Avatar>(context.player.dict.generals[prize.dict_id].pic);
      break;
    case Prize::units:
      icon.add<kit::Icon>(context, kit::Icon::unit, prize.dict_id,
                          kit::IconStyle{.mode = kit::IconMode::big});
      break;
    case Prize::horns:
      icon.add<Picture>(PICTURES + "promo-speedup", Vec{120, 116});
      break;
  }
  kit::fitInto(icon, {size, size}, at);
}

void addValidity(Group& to, const kit::Context& context, const Promo& code, float size, Vec at, float width) {
  const auto& texts = context.texts;
  if (code.time <= 0) {
    print(to, texts["indefinitely"], size, at, GREEN, width);
    return;
  }
  const std::string date = core::formatDate(code.date + code.time, context.player.zone).date;
  print(to, texts["until"] + ' ' + texts.date(date), size, at, RED, width);
}

}

// --- the ticket

PromoTicketWindow::PromoTicketWindow(Parent parent, kit::Context& context, const Promo& code)
    : Window(parent, context,
             {.kind = kit::WindowKind::big_empty, .title = context.texts["congratulations"]}) {
  print(body(), context.texts["you_got_promo"], 32, {0, -234}, CREAM, 700);
  print(body(), prizeName(context, code), 46, {0, -186}, GOLD, 760);
  Group& ticket = body().add<Group>();
  ticket.y = -40;
  ticket.add<Picture>(PICTURES + "promo-popup", Vec{440, 236});
  addPrize(ticket, context, code, {-130, 0}, 124);
  print(ticket, code.number, 40, {72, -18}, INK, 230);
  addValidity(ticket, context, code, 25, {72, 30}, 230);
  addSteps(code);
}

void PromoTicketWindow::addSteps(const Promo& code) {
  print(body(), context.texts["prize_conditions"], 28, {0, 108}, CREAM, 700);
  constexpr Vec FRAME{230, 150};
  constexpr float Y = 226, APART = 292;
  Pane steps(body(), {3 * APART, FRAME.y}, {0, Y});
  const auto addStep = [&](const char* picture, std::string_view text) {
    const Pane step = steps.left(APART);
    step.add<Picture>(PICTURES + picture, FRAME);
    step.inside(46).text(text, {.size = 27, .height = 124, .colour = INK, .highlight = INK, .shadow = NONE});
  };
  addStep("help-input-code", context.texts["input_promo_code"]);
  addStep("help-input-condition", context.player.dict.promo_targets[code.target_dict_id].text.text);
  addPrize(body(), context, code, {APART, Y}, 130);
  for (const float x : {-APART / 2, APART / 2}) {
    auto& arrow = body().add<Picture>("gui/netplay/arrow", Vec{48, 42});
    arrow.place({x, Y});
    kit::shake(arrow, 1000, {2, 0});
  }
}

// --- all codes

PromoCodesView::PromoCodesView(Parent parent, kit::Context& context, Promoter& promoter)
    : Group(parent), context(context), promoter(promoter) {
  addInput();
  addList(active, Promo::active, "activated_promo_codes", {-206, 0}, {408, 196}, &PromoCodesView::drawActive);
  addList(fresh, Promo::fresh, "inactive_prom_codes", {216, 0}, {388, 100}, &PromoCodesView::drawNew);
}

void PromoCodesView::addInput() {
  constexpr float Y = -206;
  print(*this, context.texts["input_promo_code"], 28, {-318, Y}, CREAM, 170);
  auto& arrow = add<Picture>("gui/netplay/arrow", Vec{48, 42});
  arrow.place({-202, Y});
  kit::shake(arrow, 1000, {4, 0});
  input = &add<kit::InputBox>(context, kit::InputStyle{.limit = CODE_LETTERS, .width = 372});
  input->place({14, Y});
  useButton = &add<kit::Button>(
      context, kit::plateButton(context.texts["repay"], kit::ButtonColour::green, kit::ButtonSize::small),
      [this] { activate(); });
  useButton->place({310, Y});
  useButton->setActive(false);
  input->changed = [this] { useButton->setActive(!input->value().empty() && !fresh.cover); };
  input->submitted = [this] { activate(); };
}

void PromoCodesView::addList(Codes& codes, int status, const char* heading, Vec at, Vec ticket, Draw draw) {
  constexpr float TOP = -122, BOTTOM = 262;
  print(*this, context.texts[heading], 26, {at.x, TOP - 20}, GOLD, ticket.x);
  codes.view = &add<ListView>(Vec{ticket.x, BOTTOM - TOP});
  codes.view->place({at.x, (TOP + BOTTOM) / 2});
  codes.pitch = ticket.y;
  for (const Promo& code : context.player.offers.promo)
    if (code.status == status) codes.numbers.push_back(code.number);
  codes.emptyText = &print(*this, context.texts["none_so_far"], 24, {at.x, TOP + 100}, CREAM, ticket.x);
  codes.emptyText->visible = codes.numbers.empty();
  codes.view->rows(std::vector<float>(codes.numbers.size(), ticket.y),
                   [this, &codes, ticket, draw](Group& row, int index) {
                     const auto& number = codes.numbers[std::size_t(index)];
                     const Promo* code = context.player.offers.promo.find(&Promo::number, number);
                     Group& middle = row.add<Group>();
                     middle.place(ticket * 0.5f);
                     if (code) (this->*draw)(middle, *code);
                   });
}

void PromoCodesView::drawActive(Group& ticket, const Promo& code) {
  const bool isReady = isTargetMet(context.player, code);
  ticket.add<Picture>(PICTURES + (isReady ? "promo-big2" : "promo-big"), Vec{400, 190});
  addPrize(ticket, context, code, {-112, -14}, 100);
  print(ticket, std::to_string(code.prize_number), 28, {-112, 58}, INK, 130);
  ticket
      .add<kit::RichText>(
          context.player.dict.promo_targets[code.target_dict_id].text.text,
          kit::RichStyle{
              .size = 24, .width = 186, .height = 92, .colour = INK, .highlight = INK, .shadow = NONE})
      .place({56, -36});
  auto& number = print(ticket, code.number, 20, {168, 0}, INK, 150);
  number.rotation = -90;

  if (isReady) {
    auto& button = ticket.add<kit::Button>(
        context,
        kit::ButtonStyle{
            .image = {PICTURES + "btn-get", 168, 55}, .label = context.texts["get"], .labelSize = 26},
        [this, number = code.number] { take(number); });
    button.place({56, 50});
    kit::pulse(button, {.time = 1200, .range = 0.04f});
    // A code without a condition is ready before its progress is 100. The player can also tap its whole
    // ticket.
    if (code.progress < 100)
      kit::onPress(context, ticket, [this, number = code.number] { take(number); }, kit::Press::press);
    return;
  }
  constexpr float BAR = 140;
  ticket.add<Box>(Vec{BAR, 14}, rgb(0x8A7648), 7).place({46, 50});
  const float part = float(std::clamp(code.progress, 0, 100)) / 100;
  if (part > 0) {
    auto& fill = ticket.add<Box>(Vec{BAR * part, 14}, part < 0.5f ? rgb(0xCF3601) : rgb(0xA8B212), 7);
    fill.anchor = {0, 0.5f};
    fill.place({46 - BAR / 2, 50});
  }
  print(ticket, context.texts.percent(code.progress), 20, {140, 50}, part < 0.5f ? RED : GREEN, 50);
}

void PromoCodesView::drawNew(Group& ticket, const Promo& code) {
  ticket.add<Picture>(PICTURES + "promo-small", Vec{376, 95});
  const bool isMany = code.prize_number > 0;
  addPrize(ticket, context, code, {-148, isMany ? -11.f : 0.f}, isMany ? 46 : 56);
  if (isMany) print(ticket, std::to_string(code.prize_number), 22, {-148, 27}, INK, 60);
  print(ticket, code.number, 30, {38, -15}, INK, 270);
  addValidity(ticket, context, code, 22, {38, 20}, 270);
  kit::onPress(
      context, ticket,
      [this, number = code.number] {
        input->leave();
        input->setValue(number);
        useButton->setActive(!fresh.cover);
      },
      kit::Press::press);
}

void PromoCodesView::removeCode(Codes& codes, const std::string& number) {
  const auto found = std::ranges::find(codes.numbers, number);
  if (found == codes.numbers.end()) return;
  const int index = int(found - codes.numbers.begin());
  codes.numbers.erase(found);
  codes.emptyText->visible = codes.numbers.empty();
  codes.view->erase(index);
}

void PromoCodesView::lock(Codes& codes, bool isLocked) {
  codes.view->locked = isLocked;
  if (codes.cover) codes.cover->remove();
  codes.cover = nullptr;
  if (!isLocked) return;
  codes.cover = &add<Group>();
  codes.cover->place({codes.view->x, codes.view->y});
  kit::blockTouches(codes.cover->add<Box>(codes.view->size, rgb(0, 0.6f), 10));
  codes.cover->add<kit::Spinner>(context, kit::Spinner::yellow).scale(0.65f);
}

void PromoCodesView::activate() {
  input->leave();
  std::string number = input->value();  // codes are written in capitals
  std::ranges::transform(number, number.begin(),
                         [](char c) { return c >= 'a' && c <= 'z' ? char(c - 32) : c; });
  if (number.empty() || fresh.cover) return;
  useButton->setActive(false);
  lock(fresh, true);
  promoter.activateCode(number, [this, self = Ref<PromoCodesView>(*this), number](Promoter::Answer answer) {
    if (!self) return;
    lock(fresh, false);
    if (answer != Promoter::unanswered) removeCode(fresh, number);
    if (answer != Promoter::accepted) {
      useButton->setActive(!input->value().empty());
      return showRefusal(answer);
    }
    input->setValue("");
    active.numbers.push_back(number);
    active.emptyText->visible = false;
    active.view->append({active.pitch});
    const int last = int(active.numbers.size()) - 1;
    active.view->scrollTo(active.pitch * float(last), {.time = 300}, [this, last] {
      if (Group* row = active.view->row(last)) kit::bounce(*row, {.time = 100, .range = 0.03f});
    });
  });
}

void PromoCodesView::take(const std::string& number) {
  if (active.cover) return;
  lock(active, true);
  promoter.takePrize(number, [this, self = Ref<PromoCodesView>(*this), number](Promoter::Answer answer) {
    if (!self) return;
    lock(active, false);
    if (answer != Promoter::unanswered) removeCode(active, number);
    if (answer != Promoter::accepted) return showRefusal(answer);
    if (const Promo* code = context.player.offers.promo.find(&Promo::number, number)) {
      showGoods(context, app(), prizeGoods(context.player, *code));
      if (prizeOf(context, *code).type == Prize::premiumDays) showPremium(context, app(), code->prize_number);
    }
  });
}

void PromoCodesView::showRefusal(Promoter::Answer answer) {
  if (answer == Promoter::unanswered) {
    kit::showMessageWindow(context, app(), kit::Message::disconnect);
    return;
  }
  kit::showNotice(
      context, app(),
      {.title = context.texts["warning"],
       .text = context.texts[answer == Promoter::usedOnce ? "promo_can_be_used_once" : "promo_already_used"],
       .button = context.texts["ok"]});
}

}
