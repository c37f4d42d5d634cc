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
  // From now on, the server at `address` needs the key with this fingerprint (as for curl's option
  // CURLOPT_PINNEDPUBLICKEY), but no certificate from a known authority. Empty: it needs such a certificate.
  void trust(std::string address, std::string fingerprint);
  int pending() const;

 private:
  friend class App;
  void step();
  struct Inner;
  std::unique_ptr<Inner> inner;
};

}
