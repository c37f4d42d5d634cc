#pragma once
// app.h
struct InputEvent {
  enum Kind { touch, key, text, suspend, resume, quit } kind;
  int id;  Touch::Phase phase;  Vec at;  std::string name;
};
class Stage : public Group {                             // add() here = the top level
 public:
  using Group::Group;
  float width, height;  Insets safe;
};
class App {                                              // one per game
 public:
  explicit App(Ports);
  void feed(const InputEvent&);                          // from SDL or from a test
  bool frame();                                          // section 2.1; false: the game has ended
  void quit();
  Stage& stage();
  const Ports& ports() const;
  Bus bus;  Scenes scenes;  Sounds sounds;  Http http;  Archives archives;  Input input;  Pictures pictures;
  Random random;
};
