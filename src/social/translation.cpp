/*
 * Runs a loop of small jobs for players who help to translate. Translator asks the server for a
 * phrase or for a translation to judge and opens the window for it; the window hands the player's
 * answer back to Translator, which credits coins, sends the answer and asks for the next job.
 * HelpRequestWindow starts the loop. The windows refer to one shared Translator, which outlives
 * them and counts the rewards.
 */
#include "social/translation.h"

#include <algorithm>

#include "api/server.h"
#include "kit/animations.h"
#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/open_windows.h"
#include "net/protocol.h"
#include "player/device_data.h"
#include "player/player.h"
#include "player/wallet.h"
#include "shop/shop_widgets.h"
#include "social/small_popup.h"

namespace social {

using namespace engine;
using kit::CREAM, kit::Pane;

namespace {

constexpr int TRANSLATION_REWARD_COINS = 10;
// If the player has got more rewards than this since the program was started, the next phrase doesn't open by
// itself.
constexpr int MOST_REWARDS = 30;

struct Language {
  std::string_view code, name;
};
// The codes are compared whole with the device's language, and a language that isn't listed counts
// as "en". A new entry also needs a flag picture named after its code.
constexpr Language LANGUAGES[] = {
    {"de", "DEUTSCH"},   {"fr", "FRANCAIS"},   {"it", "ITALIANO"},   {"pt", "PORTUGUES"},
    {"es", "ESPANOL"},   {"pl", "POLSKI"},     {"ar", "ARABIC"},     {"cs", "CZECH"},
    {"hu", "HUNGARIAN"}, {"id", "INDONESIAN"}, {"sk", "SLOVAK"},     {"nl", "DUTCH"},
    {"th", "THAI"},      {"tr", "TURKISH"},    {"vi", "VIETNAMESE"}, {"zh", "中文"}};

// Flags of languages and countries have the same names, and "ar" is the flag of Argentina.
std::string flagOf(const std::string& lang) { return "gui/translate/flags/" + (lang == "ar" ? "eg" : lang); }

// Draws a box with the English text, and a box for the translation below. Returns the room in the second box.
Pane addBoxes(Group& body, const std::string& lang, const std::string& text) {
  const auto box = [](Pane place, const std::string& flag) {
    place.frame();
    place.left(108, 17).inside(16, 49).fit<Picture>(flagOf(flag));
    place.right(45);
    return place;
  };
  // Both boxes are equally high: 150 for the first and 34 for the arrow leave 334 - 184 = 150 for
  // the second.
  Pane rest(body, {620, 334}, {0, -58});
  box(rest.top(150), "uk").text(text, {.size = 27, .height = 136, .colour = CREAM});
  const Pane between = rest.top(34);
  kit::pulse(between.add<Picture>("gui/kit/glow", Vec{90, 90}), {.time = 1200, .range = 0.1f});
  between.add<Picture>("gui/kit/arrow-down", Vec{44, 44});
  return box(rest, lang);
}

kit::PopupStyle largePopup(std::string title) {
  return {.frame = "gui/basescene/popup-914x711", .title = std::move(title), .isSilent = true};
}

}

std::string Translator::languageOf(App& app) {
  const std::string& lang = app.ports().device.language;
  return std::ranges::find(LANGUAGES, lang, &Language::code) != std::end(LANGUAGES) ? lang : "en";
}

Translator::Translator(App& app, kit::Context& context, std::string lang)
    : Owner(app), lang(std::move(lang)), context(context) {}

std::string Translator::nameOfLanguage() const {
  const auto found = std::ranges::find(LANGUAGES, lang, &Language::code);
  return found == std::end(LANGUAGES) ? std::string() : std::string(found->name);
}

void Translator::next(Work first) {
  if (first == phrase)
    askPhrase(false);
  else
    askAnswer(false);
}

// If there is no phrase, askAnswer(true) looks for a translation to judge, and if there is none
// either, the search ends. Without isRetry the two methods would go on calling each other. A
// failed request ends the search at once, and so does a phrase whose result isn't 1.
void Translator::askPhrase(bool isRetry) {
  context.server.ask(*this, api::GetPhrase{lang}, [this, isRetry](const api::Result<api::GetPhrase>& phrase) {
    if (phrase.outcome() == api::Outcome::failed) return;
    if (phrase && !phrase->text.empty()) {
      if (phrase->result == 1) app().stage().add<TranslateWindow>(context, *this, *phrase);
    } else if (!isRetry) {
      askAnswer(true);
    }
  });
}

void Translator::askAnswer(bool isRetry) {
  context.server.ask(*this, api::GetAnswer{lang}, [this, isRetry](const api::Result<api::GetAnswer>& answer) {
    if (answer.outcome() == api::Outcome::failed) return;
    if (answer && !answer->text.empty())
      app().stage().add<JudgeWindow>(context, *this, *answer);
    else if (!isRetry)
      askPhrase(true);
  });
}

// Credits the coins and stores the player's answer in one transaction. The stored answer is sent until the
// server has it, also after the next start.
template <class R>
void Translator::sendForReward(const R& request, Work following) {
  // This captures by reference, so it has to run before credit() returns. The callback inside runs
  // later and therefore copies `following`.
  const auto send = [&] {
    // With 30 rewards the next job still opens by itself, with 31 it doesn't. The cross and the
    // arrow in TranslateWindow call next() directly, so this limit doesn't stop them.
    context.server.ask(*this, request, [this, following](const api::Result<R>& answer) {
      if (answer && rewarded <= MOST_REWARDS) next(following);
    });
    return true;
  };
  if (context.player.wallet.credit({{store::Goods::balance, TRANSLATION_REWARD_COINS}}, send)) ++rewarded;
}

// rosetta_show goes up by one with each TranslateWindow opened, also when the phrase is then
// skipped. After a translation sent at 6 the player gets one to judge, since 6 % 3 is 0; at 7 or 8
// another phrase follows.
void Translator::send(const api::SendAnswer& translation) {
  sendForReward(translation, context.player.getSetting("rosetta_show") % 3 == 0 ? answer : phrase);
}
void Translator::send(const api::VoteAnswer& vote) { sendForReward(vote, phrase); }

HelpRequestWindow::HelpRequestWindow(Parent parent, kit::Context& context, Translator& translator)
    : Popup(parent, context,
            {.frame = "gui/popups/popup-small", .title = context.texts["hi"], .isSilent = true}) {
  // The flags fit exactly: the field is 522 - 2 * 30 = 462 wide, and 462 - 2 * 79 = 304 is room
  // for two of 152.
  Pane field = addField(*this), flags = field.top(88).inside(79, 0);
  for (const std::string& flag : {std::string("uk"), translator.lang})
    flags.left(152).inside(21, 6).fit<Picture>(flagOf(flag));
  const core::Placeholder language[] = {{"##1", translator.nameOfLanguage()}};
  field.text(context.texts["can_you_help"], {.size = 27, .height = 110, .colour = CREAM}, language);
  addButton(*this, context, kit::plateButton(context.texts["want_to_help"]), [this, &translator] {
    hide();
    translator.next(Translator::phrase);
  });
  // This is set on closing and not in the button, so it doesn't depend on the player agreeing to
  // help.
  closed = [&player = context.player] { player.setSetting("ask_rosetta", 2); };
}

TranslateWindow::TranslateWindow(Parent parent, kit::Context& context, Translator& translator,
                                 api::GetPhrase::Answer newPhrase)
    : Popup(parent, context, largePopup(context.texts.withColon("translate_text"))),
      translator(translator),
      phrase(std::move(newPhrase)) {
  context.player.addSettingValue("rosetta_show", 1);
  const Pane box = addBoxes(body(), translator.lang, phrase.text);
  field = &box.add<TextField>(Vec{box.width(), 130}, TextStyle{.size = 27, .colour = CREAM});
  field->hint = context.texts["type_tranlsation"];

  // The round buttons are cut off at both ends first; the button for sending gets the 579 - 2 * 79
  // = 421 between them.
  Pane foot(body(), {579, 80}, {0, 190});
  const auto small = [&](const Pane& place, const char* plate, const char* sign, std::function<void()> act) {
    place.add<kit::Button>(context, kit::ButtonStyle{.image = {plate, 79, 80}}, std::move(act))
        .add<Picture>(sign, Vec{40, 40})
        .y = -2;
  };
  small(foot.left(79), "gui/kit/btn-round-red", "gui/kit/cross", [this] {
    hide();
    // The request belongs to the translator and its callback doesn't touch the window, which may
    // be gone by then. `this->` is needed because the constructor's parameters hide the members.
    this->context.server.ask(this->translator, api::HidePhrase{phrase.id},
                             [&translator = this->translator](const api::Result<api::HidePhrase>& answer) {
                               if (answer.outcome() != api::Outcome::failed)
                                 translator.next(Translator::phrase);
                             });
  });
  small(foot.right(79), "gui/kit/btn-round-blue", "gui/kit/arrow-right", [this] {
    hide();
    this->translator.next(Translator::phrase);
  });
  auto& button = foot.add<kit::Button>(
      context, shop::iconButton(context.texts["send"] + "  +" + std::to_string(TRANSLATION_REWARD_COINS)),
      [this] { send(); });
  button.add<kit::Icon>(context, store::Currency::balance, 0.5f).place({92, -4});
}

void TranslateWindow::send() {
  field->leave();
  // hide() makes closing() true, so a second press while the window closes can't send the
  // translation and earn the coins again.
  if (field->get().empty() || closing()) return;
  hide();
  translator.send(api::SendAnswer{phrase.id, field->get(), translator.lang});
}

JudgeWindow::JudgeWindow(Parent parent, kit::Context& context, Translator& translator,
                         api::GetAnswer::Answer translation)
    : Popup(parent, context, largePopup(context.texts.withColon("check_translation"))) {
  addBoxes(body(), translator.lang, translation.text)
      .text(translation.answer, {.size = 27, .height = 136, .colour = CREAM});
  using Vote = api::VoteAnswer;
  const struct {
    Vote::Vote vote;
    const char* text;
    kit::ButtonColour colour;
  } votes[] = {{Vote::correct, "correct", kit::ButtonColour::green},
               {Vote::wrong, "wrong", kit::ButtonColour::red},
               {Vote::mistake, "mistake", kit::ButtonColour::orange}};
  Pane foot(body(), {786, 80}, {0, 196});
  for (const auto& choice : votes) {
    // The translation and the vote are copied because the parameter and the loop variable are gone
    // when the button is pressed. The three buttons share the width: 3 * 262 = 786.
    foot.left(262).add<kit::Button>(context, kit::plateButton(context.texts[choice.text], choice.colour),
                                    [this, &translator, translation, vote = choice.vote] {
                                      if (closing()) return;
                                      hide();
                                      translator.send(Vote{translation.answerId, vote, translation.id});
                                    });
  }
}

void addTranslationWindows(kit::Context& context, App& app) {
  // The opener shares ownership of the translator, so it lives on between windows and keeps its
  // count of rewards. Developers get Spanish whatever the device's language, so they can see these
  // windows on an English device too.
  const auto translator =
      std::make_shared<Translator>(app, context, context.isDeveloper ? "es" : Translator::languageOf(app));
  context.windows.add<kit::open::Translate>(
      [&context, translator](Group&, const kit::open::Translate&) -> Node* {
        // The game's own server has no phrases: nobody would read the translations.
        if (translator->lang == "en" || context.player.deviceData.server == net::EMBEDDED_SERVER)
          return nullptr;
        return &translator->app().stage().add<HelpRequestWindow>(context, *translator);
      });
}

}
