// How the bytes between the relay and a game are divided:
//   __SUBSCRIBE__channel__ENDSUBSCRIBE__   whoever sends it is on this channel from now on
//   __JSON__START__text__JSON__END__       goes to everybody on the sender's channel, himself included
// What stands between them means nothing.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace net {

constexpr std::size_t LONGEST_CHANNEL = 128, LONGEST_MESSAGE = 256 << 10;  // bytes of text

std::string subscribeFrame(std::string_view channel);
// `json`: a text that may hold anything, even the marks.
std::string messageFrame(std::string json);

// Cuts frames out of a stream, in whatever pieces it comes.
class FrameParser {
 public:
  struct Frame {  // good until more bytes are added
    bool subscribes = false;
    std::string_view text, whole;
  };
  void add(std::string_view bytes);
  std::optional<Frame> next();
  bool isSpoilt() const { return spoilt; }  // a text without an end: nothing sensible will come any more

 private:
  std::string bytes;
  // What lies before `at` is done, and before `searched` there is no end of the open frame.
  std::size_t at = 0, searched = 0;
  const struct FrameKind* open = nullptr;
  bool spoilt = false;
};

}
