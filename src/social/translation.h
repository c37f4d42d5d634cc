// Players help to translate the game: one phrase to translate or one translation to judge leads to the next,
// and each brings coins.
#pragma once
#include "api/polls.h"
#include "engine/widgets.h"
#include "kit/window.h"

namespace social {

class Translator : public engine::Owner {
 public:
  Translator(engine::App&, kit::Context&, std::string lang);

  // The language that the device speaks, if it is one that players are asked for and the game can draw; else
  // "en": nobody is asked.
  const std::string lang;
  static std::string languageOf(engine::App&);
  std::string nameOfLanguage() const;

  enum First { phrase, answer };
  void next(First);  // fetches what is shown next, if there is anything
  void send(const api::SendAnswer&);
  void send(const api::VoteAnswer&);

 private:
  template <class R>
  void sendFor(const R&, First next);
  void askPhrase(bool isLast);
  void askAnswer(bool isLast);
  kit::Context& context;
  int rewarded = 0;  // in this run
};

class HelpWindow : public kit::Popup {  // asks whether he wants to help
 public:
  HelpWindow(engine::Parent, kit::Context&, Translator&);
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

void addTranslation(kit::Context&, engine::App&);

}
