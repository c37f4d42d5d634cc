#include "clans/founding_form.h"

#include "api/clans.h"
#include "clans/page_widgets.h"
#include "core/tuning.h"
#include "kit/animations.h"
#include "kit/emblems.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/price_button.h"
#include "kit/shade.h"
#include "player/player.h"

namespace clans {

using namespace engine;

FoundingForm::FoundingForm(Parent parent, kit::Context& context, Founding& founding, Vec size,
                           std::function<void()> founded, Question confirm)
    : Group(parent),
      context(context),
      founding(founding),
      founded(std::move(founded)),
      confirm(std::move(confirm)) {
  Pane rest(*this, size);
  addDarkBox(rest);
  rest.top(59).inside(20).write(context.texts["creating_new_clan"], 30, GOLD);
  addLogos(rest.top(150).inside(10));
  name = &rest.top(82).add<kit::InputBox>(
      context, kit::InputStyle{.placeholder = context.texts["clan_name"], .limit = 20, .width = size.x - 50});
  addExplanation(rest.top(98), context.texts["clan_create_info"]);
  const Pane foot = rest.bottom(152);
  button = &foot.add<kit::PriceButton>(
      context,
      kit::PriceStyle{.size = {320, 79}, .words = context.texts["create_clan"], .checksMoney = false},
      founding.price(), [this] { submit(); });
  spinner = &foot.add<kit::Spinner>(context, kit::Spinner::yellow);
  wait(false);
}

void FoundingForm::addLogos(Pane where) {
  constexpr float STEP = 143;
  const int coats = context.player.tuning.clan_coats_num, flags = context.player.tuning.clan_flags_num;
  for (int coat = 1, flag = coats + 1; coat <= coats || flag <= coats + flags;) {
    if (flag <= coats + flags) logos.push_back(flag++);
    if (coat <= coats) logos.push_back(coat++);
  }
  chosen = logos.empty() ? 0 : logos.front();
  strip = &where.add<ListView>(where.size(), ScrollStyle{.across = true, .bounce = true});
  strip->rows(std::vector<float>(logos.size(), STEP), [this](Group& row, int i) {
    const int logo = logos[std::size_t(i)];
    row.add<kit::ClanLogo>(context, logo, 128, logo == chosen).place({STEP / 2, strip->size.y / 2});
  });
  kit::shadeEnds(*strip);
  strip->onRowTap = [this](int row) {
    chosen = logos[std::size_t(row)];
    strip->redraw();
  };
}

void FoundingForm::wait(bool isWaiting) {
  button->visible = !isWaiting;
  spinner->visible = isWaiting;
}

void FoundingForm::submit() {
  if (spinner->visible || !name->finish()) return;
  if (kit::offerMissingMoney(context, founding.price(), kit::open::NoMoney::packsAlone)) return;
  confirm(name->value(), [this] { send(); });
}

void FoundingForm::send() {
  wait(true);
  founding.foundClan({chosen, name->value()},
                     [form = Ref<FoundingForm>(*this)](const api::Result<api::NewClan>& clan) {
                       if (form) form->answered(clan);
                     });
}

void FoundingForm::answered(const api::Result<api::NewClan>& clan) {
  using Answer = api::NewClan::Answer;
  wait(false);
  const Answer::Result result = clan ? clan->result : Answer::refused;
  if (result == Answer::founded) {
    name->setValue("");  // the player may found another clan later
    return founded();
  }
  if (!clan.isHeard()) {
    kit::showMessageWindow(context, app(), kit::Message::disconnect);
    return;
  }
  kit::showNotice(context, app(),
                  {.title = context.texts["clan_name"],
                   .text = context.texts[result == Answer::taken ? "name_already_used" : "name_not_allowed"],
                   .button = context.texts["retry"]});
}

}
