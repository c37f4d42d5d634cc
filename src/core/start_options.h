// The words after `--start NAME`, such as mission=3 army=9,9,12, and the options that only this game knows.
#pragma once
#include <charconv>
#include <map>
#include <string>
#include <vector>

namespace core {

// Missing and invalid options have their default value.
class StartOptions {
 public:
  explicit StartOptions(const std::map<std::string, std::string>& options) : options(options) {}

  std::string text(const char* key, std::string fallback = {}) const {
    const auto found = options.find(key);
    return found == options.end() || found->second.empty() ? fallback : found->second;
  }
  int number(const char* key, int fallback = 0) const {
    const std::vector<int> all = list(key);
    return all.empty() ? fallback : all.front();
  }
  std::vector<int> list(const char* key, std::vector<int> fallback = {}) const {
    const std::string words = text(key);
    std::vector<int> all;
    int value = 0;
    for (const char *at = words.data(), *end = at + words.size(); at < end; ++at) {
      const auto read = std::from_chars(at, end, value);
      if (read.ec != std::errc()) break;
      all.push_back(value);
      at = read.ptr;  // the comma after the number
    }
    return all.empty() ? fallback : all;
  }

 private:
  const std::map<std::string, std::string>& options;
};

}
