// The window of a poll by the server's operator. An answer earns a medal.
#pragma once
#include "api/polls.h"
#include "kit/window.h"

namespace social {

class PollWindow : public kit::Popup {
 public:
  PollWindow(engine::Parent, kit::Context&, api::CheckPoll::Poll);

 private:
  void rebuild();
  void choose(int answer);
  void send();
  const api::CheckPoll::Poll poll;
  std::vector<int> chosen;  // numbers of the chosen answers, from 1
  bool isSent = false;
  engine::Group* rows;
};

void addPollWindow(kit::Context&);

}
