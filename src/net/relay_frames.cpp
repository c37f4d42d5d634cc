#include "net/relay_frames.h"

namespace net {

struct FrameKind {
  std::string_view start, end;
  std::size_t longest;
};

namespace {
constexpr FrameKind SUBSCRIPTION{"__SUBSCRIBE__", "__ENDSUBSCRIBE__", LONGEST_CHANNEL},
    MESSAGE{"__JSON__START__", "__JSON__END__", LONGEST_MESSAGE};

std::string frame(const FrameKind& kind, std::string_view text) {
  return std::string(kind.start).append(text).append(kind.end);
}
}

std::string subscribeFrame(std::string_view channel) { return frame(SUBSCRIPTION, channel); }

// Escapes frame marks within the JSON. Only strings can contain such marks, and "\u005f" means an underscore
// there.
std::string messageFrame(std::string json) {
  constexpr std::string_view MARK = "__JSON__", HARMLESS = "\\u005f";
  for (std::size_t at = json.find(MARK); at != std::string::npos; at = json.find(MARK, at))
    json.replace(at, 1, HARMLESS);
  return frame(MESSAGE, json);
}

void FrameParser::add(std::string_view more) {
  bytes.erase(0, at);
  searched -= std::min(searched, at);
  at = 0;
  bytes += more;
}

std::optional<FrameParser::Frame> FrameParser::next() {
  while (!spoilt) {
    if (!open) {
      at = std::min(bytes.find('_', at), bytes.size());
      const std::string_view rest = std::string_view(bytes).substr(at);
      for (const FrameKind* kind : {&SUBSCRIPTION, &MESSAGE}) {
        if (rest.starts_with(kind->start)) open = kind;
        // The bytes may end with a part of the start mark.
        else if (kind->start.starts_with(rest))
          return {};
      }
      if (!open) {
        ++at;
        continue;
      }
      searched = at + open->start.size();
    }
    const std::size_t from = at + open->start.size(), end = bytes.find(open->end, searched);
    const bool isWhole = end != std::string::npos;
    if ((isWhole ? end : bytes.size()) - from > open->longest + (isWhole ? 0 : open->end.size())) {
      spoilt = true;
      std::string().swap(bytes);
      return {};
    }
    if (!isWhole) {  // the bytes may end with a part of the end mark
      searched = std::max(from, bytes.size() - std::min(bytes.size(), open->end.size() - 1));
      return {};
    }
    const std::size_t next = end + open->end.size();
    const Frame frame{open == &SUBSCRIPTION, std::string_view(bytes).substr(from, end - from),
                      std::string_view(bytes).substr(at, next - at)};
    at = next;
    open = nullptr;
    return frame;
  }
  return {};
}

}
