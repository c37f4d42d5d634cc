// A simulated network between devices in one process, with delays, losses and cut connections.
#pragma once
#include <deque>
#include <map>
#include <set>

#include "api/peer_connection.h"
#include "api/text.h"
#include "engine/random.h"

namespace {

struct SimulatedNetwork {
  double time = 0;  // ms
  double delay = 0;
  int lost = 0;                              // messages in a hundred
  std::set<std::string> cut;                 // devices that are disconnected
  std::map<std::string, std::size_t> bytes;  // sent by each device

  // The owner of an end is whoever called join(); the network only keeps a plain pointer. It must
  // therefore outlive its ends, whose destructors erase these pointers.
  struct End : api::PeerConnection {
    End(SimulatedNetwork& air, std::string channel, std::string owner)
        : air(air), channel(std::move(channel)), owner(std::move(owner)) {
      air.ends.push_back(this);
    }
    ~End() override { std::erase(air.ends, this); }
    State state() const override { return isLost ? lost : air.cut.contains(owner) ? down : up; }
    bool send(std::string_view action, const nlohmann::json& value) override {
      // Messages are refused only if the sender is offline. If the receiver is, they wait in its
      // queue until it is back.
      if (state() != up) return false;
      const std::string text = nlohmann::json{{"action", action}, {"value", value}, {"owner", owner}}.dump();
      air.bytes[owner] += text.size() + 95;  // 95: time stamp, digest and frame marks of a real message
      // With `lost` at 10, the numbers 11 to 100 deliver the message. The sender gets true even if
      // it is lost, so it can't notice.
      for (End* other : air.ends)
        if (other != this && other->channel == channel && air.dice.whole(1, 100) > air.lost)
          other->coming.push_back({air.time + air.delay, text});
      return true;
    }
    std::optional<api::Message> take() override {
      if (coming.empty() || coming.front().first > air.time || state() != up) return {};
      const nlohmann::json told = *api::parseJson(coming.front().second);
      coming.pop_front();
      return api::Message{told["action"], told["value"], told["owner"]};
    }
    SimulatedNetwork& air;
    const std::string channel, owner;
    std::deque<std::pair<double, std::string>> coming;
    bool isLost = false;
  };
  // Names follow the order of joining, starting with "device 1", and are never used twice.
  std::unique_ptr<api::PeerConnection> join(std::string channel) {
    return std::make_unique<End>(*this, std::move(channel), "device " + std::to_string(++joined));
  }
  std::vector<End*> ends;
  engine::Random dice{7};
  int joined = 0;
};

}
