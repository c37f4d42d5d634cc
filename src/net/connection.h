// The HTTP connection to the game server. It signs each form, posts it, and reads the JSON of the answer.
#pragma once
#include <functional>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

#include "api/gateway.h"
#include "core/texts.h"
#include "engine/app.h"
#include "net/credentials.h"
#include "net/protocol.h"
#include "player/player.h"

namespace net {

using api::Outcome;
using Done = std::function<void(Outcome)>;

// Sent on the bus if the device's date is at least two days before or after the server's date.
struct WrongClock {};

class Connection : public engine::Owner {
 public:
  Connection(engine::App&, player::Player&, const core::Texts&, Access);

  // User agents: STARTING for checkDelivery() and for requests that are allowed before registration, PLAYING
  // for all others.
  static constexpr std::string_view STARTING = "Varnholt 2 Network Agent/1.00",
                                    PLAYING = "Tarnel Network Agent/1.00";
  struct Answer {
    Outcome outcome;
    const nlohmann::json& body;  // null if the request has failed
    std::string problem;         // why the request has failed
    // An answer came, even if it makes no sense. If `isRepeated` is set, a status from 400 on is no answer, and
    // neither is text that isn't JSON.
    bool hasArrived = true;
  };
  struct Post {
    std::string_view path, agent;
    std::string form;  // not signed yet
    std::function<void(const Answer&)> done;
    std::size_t longest = 1 << 20;  // maximum size of the answer, in bytes
    bool isRepeated = false;        // sent up to seven times, until an answer has a status below 400
  };
  void post(Post);
  std::string sign(std::string form);
  std::string profileFields() const;  // first fields of a form: the player's id, profile and goods
  std::string idFields() const;       // only the player's id and the game's version

  void pingSpeed();           // stores the server's response time in ms in the setting `ping`
  std::string today() const;  // today's date, such as "2024-12-31"
  [[nodiscard]] bool become(const Credentials&);  // uses these credentials on this server from now on
  Outcome logFailure(std::string_view what, std::string_view why);  // returns Outcome::failed

  player::Player& player;
  const core::Texts& texts;
  const Access access;
  CredentialStore credentialStore;
  bool isRegistering = false;  // meanwhile requests are signed without the player's secret
  std::function<void()> onUnknownPlayer;

 private:
  struct Sending;
  void send(std::shared_ptr<Sending>);
  void read(std::shared_ptr<Sending>, const engine::HttpAnswer&);
  void loadCredentials();
  bool correctSignature(const nlohmann::json& refusal, const Sending&);
  void registerIfUnknown(const nlohmann::json& refusal, std::string_view form);
  bool adoptDate(const nlohmann::json& refusal);

  std::int64_t lastNumber = 0;  // the next signature gets a higher number
  int daysAhead = 0;            // days that today() adds to the device's date
};

}
