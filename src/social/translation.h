// Players help to translate the game: they translate phrases or judge translations, and get coins for it.
#pragma once
#include "api/translations.h"
#include "engine/widgets.h"
#include "kit/window.h"

namespace social {

class Translator : public engine::Owner {
 public:
  Translator(engine::App&, kit::Context&, std::string lang);

  const std::string lang;  // "en": the player isn't asked to translate
  // Returns the device's language if translations into it are wanted, else "en".
  static std::string languageOf(engine::App&);
  std::string nameOfLanguage() const;

  enum Work { phrase, answer };
  // Opens a window with a phrase to translate, or with a translation to judge. If the server has none of the
  // wanted kind, tries the other kind.
  void next(Work);
  void send(const api::SendAnswer&);
  void send(const api::VoteAnswer&);

 private:
  template <class R>
  void sendForReward(const R&, Work next);
  void askPhrase(bool isRetry);
  void askAnswer(bool isRetry);
  kit::Context& context;
  int rewarded = 0;  // number of rewards since the game was started
};

class HelpRequestWindow : public kit::Popup {  // asks whether the player wants to help
 public:
  HelpRequestWindow(engine::Parent, kit::Context&, Translator&);
};

class TranslateWindow : public kit::Popup {
 public:
  TranslateWindow(engine::Parent, kit::Context&, Translator&, api::GetPhrase::Answer);

 private:
  void send();
  Translator& translator;
  const api::GetPhrase::Answer phrase;
  engine::TextField* field;
};

class JudgeWindow : public kit::Popup {
 public:
  JudgeWindow(engine::Parent, kit::Context&, Translator&, api::GetAnswer::Answer);
};

void addTranslationWindows(kit::Context&, engine::App&);

}
