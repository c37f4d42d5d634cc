#pragma once
#include "api/polls.h"
#include "kit/window.h"

namespace social {

// A question of those who run the server. One medal for the answer.
class PollWindow : public kit::Popup {
 public:
  PollWindow(engine::Parent, kit::Context&, api::CheckPoll::Poll);

 private:
  void draw();
  void choose(int answer);
  void send();
  const api::CheckPoll::Poll poll;
  std::vector<int> chosen;  // numbers from 1, in the order of choosing
  bool isSent = false;
  engine::Group* rows;
};

void addPolls(kit::Context&);

}
