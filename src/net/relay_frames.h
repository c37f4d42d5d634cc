// The frames of the relay protocol:
//   __SUBSCRIBE__channel__ENDSUBSCRIBE__   the sender joins this channel, and leaves its former one
//   __JSON__START__text__JSON__END__       goes to all on the sender's channel, including the sender
// Bytes between frames are ignored.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace net {

constexpr std::size_t LONGEST_CHANNEL = 128, LONGEST_MESSAGE = 256 << 10;  // bytes of text

std::string subscribeFrame(std::string_view channel);
// `json` may contain any text, even the words that begin and end a frame.
std::string messageFrame(std::string json);

// Cuts frames out of a stream of bytes.
class FrameParser {
 public:
  struct Frame {  // valid until the next call of add() or next()
    bool subscribes = false;
    std::string_view text, whole;
  };
  void add(std::string_view bytes);
  std::optional<Frame> next();
  bool isSpoilt() const { return spoilt; }  // a text was too long: the rest of the stream is useless

 private:
  std::string bytes;
  // Everything before `at` is processed. The search for the next end mark continues at `searched`.
  std::size_t at = 0, searched = 0;
  const struct FrameKind* open = nullptr;
  bool spoilt = false;
};

}
