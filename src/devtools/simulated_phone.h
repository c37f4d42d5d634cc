// Simulates a phone's services on a desktop: adverts are a black screen with a countdown, and the player has
// an account everywhere.
#pragma once
#include "engine/app.h"

namespace devtools {

class SimulatedPhone : public engine::Phone {
 public:
  SimulatedPhone(engine::App& app, std::string photo) : app(app), photo(std::move(photo)) {}
  bool advertReady(bool rewarded) override { return loaded[rewarded]; }
  void loadAdvert(bool rewarded) override;
  void showAdvert(bool rewarded, std::function<void(bool watched)> over) override;
  void gameServices(std::function<void(const engine::Person&)> signedIn) override;
  bool hasNetwork() const override { return true; }
  void joinCommunity(std::function<void(bool)> done) override;
  void tellFriends(std::string message, std::function<void(bool)> done) override;
  void networkUser(std::function<void(const engine::Person&)> found) override;

 private:
  void answerLater(std::string action, std::function<void()> answer);
  engine::App& app;
  const std::string photo;
  bool loaded[2] = {true, true};
};

}
