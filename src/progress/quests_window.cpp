#include "progress/quests_window.h"

#include <algorithm>

#include "api/battles.h"
#include "api/server.h"
#include "core/format.h"
#include "core/lessons.h"
#include "kit/animations.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/pane.h"
#include "kit/price_button.h"
#include "kit/quest_icon.h"
#include "player/lessons.h"
#include "player/offers.h"
#include "player/player.h"
#include "player/quests.h"
#include "player/task_kind.h"
#include "player/wallet.h"
#include "shop/premium.h"
#include "shop/shop_widgets.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace progress {

using namespace engine;
using kit::CREAM, kit::GOLD, kit::Pane, kit::write;

namespace {

constexpr float PANEL_TOP = -214, PANEL_BOTTOM = 322;  // upper and lower edge of the two panels
constexpr Vec LIST{388, PANEL_BOTTOM - PANEL_TOP}, ROW{372, 104};
constexpr float LIST_X = -236, DETAILS_X = 200;
constexpr Vec BLOCK{222, 200};        // size of an objective
constexpr float DETAILS_WIDTH = 458;  // width of the right panel
using player::TaskKind;

bool hasObjective(const store::Dictionary& dict, int quest, int type) {
  return std::ranges::any_of(dict.big_quests_tasks, [&](const store::dict::BigQuestTask& task) {
    return task.big_quest_id == quest && task.type == type;
  });
}

void showPrize(kit::Context& context, App& app, const store::GoodsList& prize) {
  const store::Dictionary& dict = context.player.dict;
  kit::Notice notice{.title = context.texts["congratulations"]};
  for (const store::Goods& goods : prize) {
    if (goods.kind == store::Goods::building) {
      notice.text = context.texts["prize_to_build"];
      notice.values = {{"##1", std::string(dict.buildings[goods.id].name)}};
    }
    if (goods.kind == store::Goods::reward) {
      notice.text = context.texts["prize_on_shield"];
      notice.picture = "gui/loading/" + dict.rewards[goods.id].pic;
    }
    if (goods.kind == store::Goods::baseExtension) {
      notice.text = context.texts["prize_land"];
      notice.picture = "gui/quests/land";
    }
  }
  if (notice.text.empty())
    shop::showGoods(context, app, prize);
  else
    kit::showNotice(context, app, notice);
}

}

QuestsWindow::QuestsWindow(Parent parent, kit::Context& context, shop::Checkout& checkout, int quest)
    : Popup(parent, context,
            {.frame = "gui/basescene/popup-914x711",
             .frameSize = {914, 711},
             .title = context.texts["big_missions_header"]}),
      player(context.player),
      checkout(checkout),
      initialQuest(quest) {
  player.quests.updateBigQuests();
  player.lessons.pass(core::lesson::BIG_TASKS);  // the lesson shows the way to this window
  for (const auto& [x, width] : {std::pair{LIST_X, LIST.x}, std::pair{DETAILS_X, DETAILS_WIDTH}}) {
    auto& field = body().add<Box>(Vec{width, LIST.y}, Colour{0, 0, 0, 0.3f}, 10);
    field.stroke = {rgb(0x8E8A55, 0.5f), 1.5f};
    field.place({x, (PANEL_TOP + PANEL_BOTTOM) / 2});
  }
  tabs = &body().add<kit::Tabs>(
      context, std::vector<std::string>{context.texts["ordinary"], context.texts["premium"]},
      [this](int tab) { openTab(tab == 1); }, 190);
  tabs->place({LIST_X, PANEL_TOP});
  body().add<Picture>("gui/premium/badge", Vec{44, 44}).place({LIST_X + 26, PANEL_TOP - 32});
  premiumMark = &body().add<Picture>("gui/force/excl-icon", Vec{38, 38});
  premiumMark->place({LIST_X + 186, PANEL_TOP - 56});
  kit::pulse(*premiumMark, {.time = 500, .range = 0.05f});
  list = &body().add<ScrollView>(Vec{LIST.x - 8, LIST.y - 8}, ScrollStyle{.bounce = true});
  list->place({LIST_X, (PANEL_TOP + PANEL_BOTTOM) / 2});
  details = &body().add<Group>();
  details->x = DETAILS_X;

  const Quest* first = player.dict.big_quests.find(quest);
  openTab(first && first->is_premium);
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (closing() || (!changed.name.starts_with("current_global_") && !changed.is("premium_end") &&
                      !changed.is("balance") && !changed.is("steel") && !changed.is("soldiers")))
      return;
    refresh = after(0, [this] {  // one redraw for several changed settings
      if (closing()) return;
      drawList();
      drawDetails();
    });
  });
}

void QuestsWindow::openTab(bool isPremium) {
  isPremiumTab = isPremium;
  tabs->choose(isPremiumTab);
  list->jumpTo(0);
  drawList();
  const int running = int(player.getSetting("current_global_mission"));
  const Quest* initial = player.dict.big_quests.find(std::exchange(initialQuest, 0));
  if (initial) {
    const auto row = std::ranges::find(rows, initial->id, &Row::quest);
    if (row != rows.end()) list->jumpTo(std::min(float(row - rows.begin()) * (ROW.y + 4), list->range()));
    return choose(initial->id);
  }
  if (!isPremiumTab && running) return choose(running);
  const auto open = std::ranges::find_if(rows, [this](const Row& row) {
    return player.quests.progressOf(player.dict.big_quests[row.quest]) <= 100;
  });
  choose(open == rows.end() ? 0 : open->quest);
}

// --- the list

void QuestsWindow::drawList() {
  Group& content = list->content();
  content.clear();
  rows.clear();
  Pane rest(*list);
  rest.top(4);
  std::vector<const Quest*> quests = player.quests.offeredBigQuests(isPremiumTab);
  // Finished quests come first, then those of an event, because the event will end. HERO_QUEST comes after the
  // event's other quests.
  const auto isOfEvent = [this](const Quest* quest) {
    return player.quests.availabilityOf(quest->id).eventId != 0;
  };
  const auto others = std::ranges::stable_partition(quests, isOfEvent);
  std::ranges::stable_partition(quests.begin(), others.begin(),
                                [](const Quest* quest) { return quest->id != player::Quests::HERO_QUEST; });
  std::ranges::stable_partition(
      quests, [this](const Quest* quest) { return player.quests.progressOf(*quest) == 100; });
  for (const Quest* quest : quests) drawRow(rest.top(ROW.y, 4).add<Group>(), *quest);
  list->length = float(quests.size()) * (ROW.y + 4) + 4;
  if (quests.empty()) rest.inside(20).top(312).write(context.texts["all_tasks_done"], 23, CREAM);
  premiumMark->visible = std::ranges::any_of(player.dict.big_quests, [this](const Quest& quest) {
    return quest.is_premium && player.quests.canTakeBigQuestPrize(quest);
  });
}

void QuestsWindow::drawRow(Group& row, const Quest& quest) {
  const int progress = player.quests.progressOf(quest);
  const bool isRunning = !isPremiumTab && player.getSetting("current_global_mission") == quest.id;
  auto& plain = row.add<Picture>(isRunning ? "gui/kit/plate-blue" : "gui/kit/plate", ROW);
  auto& chosen = row.add<Picture>("gui/kit/plate-sel", ROW);
  plain.visible = quest.id != chosenQuest;
  chosen.visible = !plain.visible;
  rows.push_back({quest.id, &plain, &chosen});

  const bool hasPrize = player.quests.canTakeBigQuestPrize(quest);
  Pane rest(row, {ROW.x, ROW.y - 16});
  drawPrizeIcon(rest.left(108), quest);
  rest.right(42);  // room for the icon of the event that the quest belongs to
  Pane foot = rest.bottom(32);
  rest.text(quest.name.text, {.size = 23, .height = 50});
  if (hasPrize || (!isPremiumTab && progress == 100 && !isQuestRunning())) {
    auto& sign = row.add<Picture>("gui/force/excl-icon", Vec{36, 36});
    sign.place({-166, -34});
    kit::pulse(sign, {.time = 500, .range = 0.05f});
  }
  if (hasPrize) {
    foot.write(context.texts["pick_up_prize"], 20, GOLD);
  } else {
    const Pane state = foot.right(50, 6);
    foot.inside(0, 7).bar(progress / 100.);
    if (progress > 100)  // the prize has been taken
      state.add<Picture>("gui/missions/check", Vec{32, 30});
    else
      state.write(context.texts.percent(progress), 21, CREAM);
  }
  if (const int event = player.quests.availabilityOf(quest.id).eventId)
    if (const std::string& sign = player.dict.big_quests_events[event].icon; !sign.empty())
      row.add<Picture>("gui/quests/" + sign, Vec{0, 44}).place({166, -28});
  kit::onPress(context, row, [this, id = quest.id] { choose(id); }, kit::Press::press);
}

void QuestsWindow::drawPrizeIcon(Pane place, const Quest& quest) {
  const store::GoodsList prize = player.quests.prizeOf(quest);
  const bool isMany = !prize.empty() && prize[0].number > 1 && prize[0].kind != store::Goods::general;
  if (isMany) place.bottom(30).write(std::to_string(prize[0].number), 23, GOLD);
  place.add<kit::QuestIcon>(context, quest, isMany ? 68 : 80);
}

// Whether a quest is running whose progress would be lost if the player started another one.
bool QuestsWindow::isQuestRunning() const {
  const Quest* running = player.dict.big_quests.find(int(player.getSetting("current_global_mission")));
  return running && !player.quests.canTakeBigQuestPrize(*running);
}

void QuestsWindow::choose(int quest) {
  chosenQuest = quest;
  for (const Row& row : rows) {
    row.chosen->visible = row.quest == quest;
    row.plain->visible = !row.chosen->visible;
  }
  drawDetails();
}

// --- the chosen quest

void QuestsWindow::drawDetails() {
  details->clear();
  const Quest* quest = player.dict.big_quests.find(chosenQuest);
  if (!quest) return;
  Pane rest(*details, {DETAILS_WIDTH, PANEL_BOTTOM - PANEL_TOP + 60},
            {0, (PANEL_BOTTOM + PANEL_TOP) / 2 - 30});
  rest.top(32).write(quest->name.text, 29, GOLD);
  std::string heading = context.texts["big_missions_objectives"];
  if (!quest->is_premium && player.getSetting("current_global_mission") != quest->id) {
    const std::string days = kit::daysText(context.texts, quest->time);
    const int event = player.quests.availabilityOf(quest->id).eventId;
    if (event && quest->id != player::Quests::HERO_QUEST) {  // can't be started once the event is over
      const player::Time end = player.quests.statusOf(player.dict.big_quests_events[event]).end;
      heading += " (" +
                 core::fill(core::fill(context.texts["event_objectives"], "##2", days), "##1",
                            kit::timeText(context.texts, end - player.now())) +
                 ')';
    } else {
      heading = core::fill(context.texts["timed_objectives"], "##1", days);
    }
  }
  rest.top(28).write(heading, 20, CREAM);
  const Pane panel = rest;
  rest.top(8);
  drawObjectives(rest.top(408).inside(2), quest->id);
  if (quest->is_premium && !player.isPremium())
    drawLock(panel);
  else
    drawActions(rest.inside(15, 0), *quest);
}

// Draws the objectives in rows of two. If the last one is alone, it stands in the middle.
void QuestsWindow::drawObjectives(const Pane& field, int quest) {
  std::vector<const store::dict::BigQuestTask*> tasks;
  for (const store::dict::BigQuestTask& task : player.dict.big_quests_tasks)
    if (task.big_quest_id == quest) tasks.push_back(&task);
  auto& view = field.add<ScrollView>(field.size());
  Pane rest(view), line = rest;
  for (std::size_t i = 0; i < tasks.size(); ++i) {
    if (i % 2 == 0) line = rest.top(BLOCK.y, 4);
    const bool isAlone = i % 2 == 0 && i + 1 == tasks.size();
    drawObjective((isAlone ? line : line.left(field.width() / 2)).add<Group>(), *tasks[i]);
  }
  view.length = float((tasks.size() + 1) / 2) * (BLOCK.y + 4);
}

void QuestsWindow::drawObjective(Group& block, const store::dict::BigQuestTask& task) {
  const Quest& quest = player.dict.big_quests[task.big_quest_id];
  const store::dict::BigQuestTarget& target = player.dict.big_quests_targets[task.type];
  const TaskKind& kind = player::taskKind(task.type);
  const bool isRunning = quest.is_premium || player.getSetting("current_global_mission") == quest.id;
  std::int64_t reached = 0;
  bool isDone = !isRunning && player.quests.earlierProgress(task.type) >= task.target;
  if (isRunning) {
    const player::Quests::QuestState state = player.quests.bigQuestState(quest.is_premium);
    reached = std::min<std::int64_t>(state.value(task.type), task.target);
    isDone = reached >= task.target || player.quests.progressOf(quest) >= 100;
    for (const player::Quests::Objective& objective : state.objectives)
      isDone |= objective.type == task.type && objective.isDone;
  }

  const bool isPayment = kind.currency && !isDone;
  block.add<Picture>(isDone ? "gui/kit/card-bg-bw" : "gui/kit/card-bg", BLOCK);
  auto& picture = block.add<Picture>("gui/quests/" + target.pic, Vec{0, isPayment ? 84.f : 104.f});
  picture.place(isPayment ? Vec{-46, -20} : Vec{0, -38});
  if (isDone) picture.look.saturation = 0;
  if (!kind.inscription.empty())
    block.add<Picture>(std::string(kind.inscription) + context.texts.pictureLanguage, Vec{150, 0}).y = 4;
  if (kind.look == TaskKind::Look::goalOnPicture)
    write(block, std::to_string(task.target), 44, {0, -40}, {}, 100);

  if (isPayment) return drawPayment(block, task);
  const std::string goal = std::to_string(task.target);
  const core::Placeholder values[] = {
      {"##1", kind.look == TaskKind::Look::progress ? std::to_string(reached) : goal}, {"##2", goal}};
  block
      .add<kit::RichText>(target.name.text,
                          kit::RichStyle{.size = 21, .width = 200, .height = 66, .colour = CREAM}, values)
      .y = 54;
  if (isDone) block.add<Picture>("gui/kit/check", Vec{60, 60}).place({76, -64});
}

void QuestsWindow::drawPayment(Group& block, const store::dict::BigQuestTask& task) {
  const auto payment = player.quests.objectivePayment(task.big_quest_id, task.type);
  Pane rest(block, BLOCK);
  rest.top(48).inside(13).write(player.dict.big_quests_targets[task.type].name.text, 21, CREAM);
  rest.bottom(88).add<kit::PriceButton>(context, kit::PriceStyle{.size = {180, 60}, .isOpen = payment.isOpen},
                                        store::Price{int(payment.amount), payment.currency},
                                        [this, &task] { askToPay(task); });
  rest.right(122).inside(11).write(std::to_string(payment.left), 40, GOLD);
}

void QuestsWindow::askToPay(const store::dict::BigQuestTask& task) {
  const auto payment = player.quests.objectivePayment(task.big_quest_id, task.type);
  if (!payment.isOpen) return;
  const store::dict::BigQuestTarget& target = player.dict.big_quests_targets[task.type];
  const std::int64_t amountLeft = player.wallet.amount(payment.currency) - payment.amount;
  kit::showNotice(context, app(),
                  {.title = target.name.text,
                   .text = context.texts["pay_for_task"],
                   .button = context.texts["yes"],
                   .values = {{"##1", core::formatNumber(payment.amount)},
                              {"##2", core::formatNumber(amountLeft)},
                              {"##3", core::formatNumber(payment.left - payment.amount)}},
                   .picture = "gui/quests/" + target.pic,
                   .pressed =
                       [&quests = player.quests, &task, amount = payment.amount] {
                         std::ignore = quests.payObjective(task.big_quest_id, task.type, amount);
                       },
                   .other = context.texts["not_now"]});
}

// --- buttons

void QuestsWindow::drawActions(Pane rest, const Quest& quest) {
  Pane note = rest.top(16);
  rest.bottom(14);
  const auto addActionButton = [&](const char* words, const char* icon,
                                   void (QuestsWindow::*action)(const Quest&)) {
    auto& button =
        rest.add<kit::Button>(context, kit::plateButton("", kit::ButtonColour::green, kit::ButtonSize::wide),
                              [this, &quest, action] { (this->*action)(quest); });
    button.add<Picture>(icon, Vec{0, 50}).place({38 - button.size().x / 2, -4});
    write(button, context.texts[words], 28, {22, -4}, {}, button.size().x - 100);
    return &button;
  };
  if (player.quests.canTakeBigQuestPrize(quest)) {
    auto* button = addActionButton("pick_up_prize", "gui/popups/gift-blk-full", &QuestsWindow::takePrize);
    kit::pulse(*button, {.time = 700, .range = 0.03f});
    if (!quest.is_premium)  // the prize must be taken before the time is over
      note.write(context.texts.withColon("time_left") + ' ' +
                     kit::timeText(context.texts, player.quests.endOf(quest) - player.now()),
                 21, CREAM);
  } else if (quest.is_premium) {
    if (player.quests.progressOf(quest) < 100)
      countDown(rest, "premium_mission_time_left", player.quests.endOf(quest) - player.now());
  } else if (player.getSetting("current_global_mission") == quest.id) {
    countDown(rest, "time_left", player.quests.endOf(quest) - player.now());
  } else {
    addActionButton("start_quest", "gui/store/tank-icon", &QuestsWindow::start);
    const char* words = nullptr;
    if (std::ranges::any_of(player.dict.big_quests_tasks, [&](const store::dict::BigQuestTask& task) {
          return task.big_quest_id == quest.id && !player::Quests::countsEarlierProgress(task.type);
        }))
      words = "counts_from_start";
    else if (player.quests.progressOf(quest) == 100 && isQuestRunning() &&
             // Doesn't promise this for an event's quest: its prize may be lost when the event ends.
             !player.quests.availabilityOf(quest.id).eventId)
      words = "done_task_waits";
    if (words) note.write(context.texts[words], 21, CREAM);
  }
}

void QuestsWindow::countDown(Pane rest, const char* label, std::int64_t seconds) {
  rest.top(44).write(context.texts[label], 23, CREAM);
  auto& clock = rest.write("00:00", 34, GOLD);
  const auto show = [this, &clock](std::int64_t left) { clock.setText(kit::timeText(context.texts, left)); };
  if (seconds <= 0) return;
  show(seconds);
  const player::Time end = player.now() + seconds;
  clock.every(1000, [this, show, end](int) {
    const std::int64_t left = end - player.now();
    show(left);
    if (left < 0) player.quests.updateBigQuests();  // this ends the quest, and the window redraws
  });
}

void QuestsWindow::start(const Quest& quest) {
  // If the quest's event has ended, the quest can't start. The window only updates its list.
  if (!player.quests.availabilityOf(quest.id).isAvailable) return openTab(isPremiumTab);
  const Quest* running = player.dict.big_quests.find(int(player.getSetting("current_global_mission")));
  const auto begin = [&context = context, &game = app(), id = quest.id,
                      isCounted = hasObjective(player.dict, quest.id, TaskKind::winsInRow),
                      prize = running ? player.quests.prizeOf(*running) : store::GoodsList{},
                      taken = player.quests.big_quests.size()] {
    if (!context.player.quests.startBigQuest(id)) return;
    // The server counts the victories in a row. For this quest, it has to count from 0 again.
    if (isCounted) context.server.send(api::ResetWinsInRow{});
    if (context.player.quests.big_quests.size() > taken) showPrize(context, game, prize);
  };
  if (!isQuestRunning()) return begin();
  kit::showMessageWindow(context, app(), kit::Message::confirm_quest,
                         {.current_quest_name = running->name.text, .listener = begin});
}

void QuestsWindow::takePrize(const Quest& quest) {
  const store::GoodsList prize = player.quests.prizeOf(quest);
  if (closing()) return;
  // If the prize can't be taken any more, for example after the end of premium time, shows the current list.
  if (!player.quests.takeBigQuestPrize(quest.id)) return openTab(isPremiumTab);
  closed = [&context = context, &game = app(), prize] { showPrize(context, game, prize); };
  hide();
}

void QuestsWindow::buy(const shop::Product& premium) {
  checkout.buy(premium, "premium-missions",
               [&context = context, &game = app(), &premium](shop::Checkout::Outcome outcome) {
                 if (outcome == shop::Checkout::sold) shop::showBought(context, game, premium);
               });
}

void QuestsWindow::drawLock(const Pane& panel) {
  Group& lock = panel.add<Group>();
  kit::blockTouches(lock.add<Box>(panel.size() - Vec{2, 2}, Colour{0, 0, 0, 0.78f}, 10));
  Pane rest(lock, {panel.width() - 60, 360}, {0, 4});
  rest.top(112).add<Picture>("gui/kit/lock", Vec{0, 100});
  const core::Placeholder whose[] = {{"##1", context.texts["premium_user_2"]}};
  rest.top(108).text(context.texts["premium_missions_lock"], {.size = 28, .height = 100}, whose);

  constexpr int DAYS[] = {7, 30, 60};
  const int days = DAYS[player.offers.purchaseTier()];
  for (const shop::Product* product : shop::cheaperPremiumOffers(app(), player)) {
    if (product->subscr_days != days) continue;
    const core::Placeholder number[] = {{"#", std::to_string(days)}};
    rest.top(92).text(context.texts["premium_for_days"], {.size = 25, .height = 60, .colour = CREAM}, number);
    shop::addPriceButton(rest.top(48), context, checkout, *product, [this, product] { buy(*product); });
    if (const shop::Product* usual = shop::usualPremiumOffer(app(), player, *product))
      shop::addOldPrice(lock, checkout.priceText(*usual), 22, {0, 216});
    return;
  }
}

}
