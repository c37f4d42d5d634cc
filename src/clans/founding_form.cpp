#include "clans/founding_form.h"

#include "api/clans.h"
#include "clans/page_widgets.h"
#include "core/tuning.h"
#include "kit/animations.h"
#include "kit/emblems.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/price_button.h"
#include "kit/windows.h"
#include "player/player.h"
#include "player/wallet.h"

namespace clans {

using namespace engine;

FoundingForm::FoundingForm(Parent parent, kit::Context& context, Founding& founding, Vec size,
                           std::function<void()> founded, Question isSure)
    : Group(parent),
      context(context),
      founding(founding),
      founded(std::move(founded)),
      isSure(std::move(isSure)) {
  add<Box>(size, FIELD, 12);
  const float top = -size.y / 2;
  write(*this, context.texts["creating_new_clan"], 30, {0, top + 32}, GOLD, size.x - 40);
  addLogos({size.x - 20, 150}, top + 134);
  name = &add<kit::InputBox>(
      context, kit::InputStyle{.placeholder = context.texts["clan_name"], .limit = 20, .width = size.x - 50});
  name->y = top + 250;
  add<Picture>("gui/basescene/info-icon", Vec{40, 41}).place({44 - size.x / 2, top + 340});
  add<kit::RichText>(
      context.texts["clan_create_info"],
      kit::RichStyle{.size = 24, .width = size.x - 110, .height = 96, .align = Align::left, .colour = CREAM})
      .place({32, top + 340});

  button = &add<kit::PriceButton>(
      context, kit::PriceStyle{.size = {320, 79}, .words = context.texts["create_clan"], .takes = false},
      store::Price{context.player.tuning.clan_create_price, store::Currency::badges}, [this] { found(); });
  button->y = -top - 76;
  spinner = &add<kit::Spinner>(context, kit::Spinner::yellow);
  spinner->y = button->y;
  wait(false);
}

// Flags and coats of arms take turns as long as there are flags.
void FoundingForm::addLogos(Vec size, float y) {
  constexpr float STEP = 143;
  const int coats = context.player.tuning.clan_coats_num, flags = context.player.tuning.clan_flags_num;
  for (int coat = 1, flag = coats + 1; coat <= coats || flag <= coats + flags;) {
    if (flag <= coats + flags) logos.push_back(flag++);
    if (coat <= coats) logos.push_back(coat++);
  }
  chosen = logos.empty() ? 0 : logos.front();
  strip = &add<ListView>(size, ScrollStyle{.across = true, .bounce = true});
  strip->y = y;
  strip->rows(std::vector<float>(logos.size(), STEP), [this, size](Group& row, int i) {
    const int logo = logos[std::size_t(i)];
    row.add<kit::ClanLogo>(context, logo, 128, logo == chosen).place({STEP / 2, size.y / 2});
  });
  // More of them lie that way.
  Picture* arrows[2];
  for (const int side : {0, 1}) {
    arrows[side] = &add<Picture>(side ? "gui/kit/arrow-right" : "gui/kit/arrow-left", Vec{30, 30});
    arrows[side]->place({(side ? 1 : -1) * (size.x / 2 - 12), y});
  }
  const auto point = [this, arrows = std::to_array(arrows)](ScrollView::Event = ScrollView::rested) {
    constexpr float NEAR = 10;
    arrows[0]->visible = strip->position() > NEAR;
    arrows[1]->visible = strip->position() < strip->range() - NEAR;
  };
  point();
  strip->onScroll(point);
  strip->onRow([this](int row, ListView::Event event) {
    if (event != ListView::tapped && event != ListView::released) return;
    chosen = logos[std::size_t(row)];
    strip->redraw();
  });
}

void FoundingForm::wait(bool isWaiting) {
  button->visible = !isWaiting;
  spinner->visible = isWaiting;
}

void FoundingForm::found() {
  if (spinner->visible || !name->finish()) return;
  player::Player& player = context.player;
  const store::Price price{player.tuning.clan_create_price, store::Currency::badges};
  if (const std::int64_t missing = player.wallet.missing(price)) {
    context.windows.open(kit::open::NoMoney{
        .currency = store::Currency::badges, .needValue = missing, .offer = kit::open::NoMoney::packsAlone});
    return;
  }
  isSure ? isSure([this, price] { send(price); }) : send(price);
}

void FoundingForm::send(store::Price price) {
  wait(true);
  founding.ask({chosen, name->value()}, price,
               [form = Ref<FoundingForm>(*this)](const api::Result<api::NewClan>& clan) {
                 if (form) form->answered(clan.isHeard(), clan ? clan->result : 0);
               });
}

void FoundingForm::answered(bool isHeard, int result) {
  wait(false);
  if (result > 0) return founded();
  if (!isHeard) {
    kit::showMessageWindow(context, app(), kit::Message::disconnect);
    return;
  }
  kit::showNotice(
      context, app(),
      {.title = context.texts["clan_name"],
       .text = context.texts[result == api::NewClan::TAKEN ? "name_already_used" : "name_not_allowed"],
       .button = context.texts["retry"]});
}

}
