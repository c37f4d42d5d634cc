// Fetches the goods that the server's operator gives to the player: deliveries, and gifts with a message. All
// goods of a delivery are credited in one transaction.
#pragma once
#include <optional>

#include "net/connection.h"
#include "store/goods.h"

namespace net {

class Deliveries : public engine::Owner {
 public:
  Deliveries(api::Gateway&, Connection&);

  void checkDelivery(Done = {});
  struct Gift {
    int building = 0, parts = 0;  // the player got so many parts of this building
    std::string text;
  };
  void checkGifts(std::function<void(const Gift&)> received);

 private:
  std::optional<bool> credit(std::int64_t parcel, store::GoodsList);

  api::Gateway& gateway;
  Connection& connection;
  player::Player& player;
};

}
