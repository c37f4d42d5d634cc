// Sends HTTP requests, several at a time.
#pragma once
#include <functional>
#include <memory>

#include "engine/owner.h"
#include "engine/ports.h"

namespace engine {

class Http {
 public:
  explicit Http(App&);
  ~Http();
  // `done` is always called, with an answer or an error, unless the task is cancelled or its owner ends first.
  Task send(Owner&, HttpRequest, std::function<void(const HttpAnswer&)> done,
            std::function<void(double part)> progress = {});
  int pending() const;

 private:
  friend class App;
  void step();
  struct Inner;
  std::unique_ptr<Inner> inner;
};

}
