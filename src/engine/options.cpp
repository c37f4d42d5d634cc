#include "engine/options.h"

#include <getopt.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <ctime>
#include <iomanip>
#include <sstream>

namespace engine {

std::string Options::help() {
  return R"(  --headless           no window; the clock runs as fast as the machine can
  --speed N            without a window: how much faster than the wall's clock the game may run while it
                       waits for a server or another player, which must be as fast (usually 1)
  --date WHEN          without a window: what the calendar says when the game starts (2027-01-04T09:30, UTC)
  --size WxH           size of the picture in pixels (usually 1366x768)
  --notch N            so many pixels at the left and right edge are hidden, as on many phones
  --home DIR           everything that the game writes lies there
  --edition 1|2|3      which edition to play
  --seed N             the same chances in every run
  --server FILE        play on the server that wrote this file (its access.json)
  --drive FILE         does what the file says (-: what is typed; time stands still meanwhile), one step a line:
                         wait SECONDS            tap X Y      drag X1 Y1 X2 Y2 SECONDS
                         key NAME                type TEXT    wheel X Y STEPS    shot FILE.png
                         expect SCENE            ends with exit code 1 when another scene is shown
                         await SCENE SECONDS     goes on when it is shown; exit code 1 when it doesn't come
                         follow [SCENE] SECONDS  taps what the lessons point at: for so long, or until SCENE comes
                         stray SECONDS           taps and drags at random, other ones with each --seed
                         quit
                       Coordinates are units: the screen is 768 high.
  --watch WHAT[,WHAT]  for engineers: fps, grid (coordinates), log (on the picture), memory (in the log)
  --profile SECONDS[,WHICH]
                       tells every so many seconds which functions are busy: all, those of the game (own),
                       of libraries (lib), or one by its name
  --developer          battles with a test army; helpers that players don't have
  --start SCENE [k=v...]
                       opens one scene directly, with a saved game of its own beside the player's
                       (or with that of --home)
  SCHEME://...         the link by which the game was opened, as a desktop hands it over
)";
}

namespace {

// One word of the command line at a time. What makes no sense is told by `problem`.
struct Reader {
  Options& to;
  std::string option, value;

  std::uint64_t number(const std::string& text) {
    char* end = nullptr;
    const auto n = std::strtoull(text.c_str(), &end, 10);
    if (text.empty() || *end) to.problem = option + " needs a number, not \"" + text + "\"";
    return n;
  }
  std::uint64_t number() { return number(value); }

  void date() {
    std::istringstream when(value);
    std::tm date{};
    if (when >> std::get_time(&date, "%Y-%m-%dT%H:%M"))
      to.date = timegm(&date);
    else
      to.problem = "--date needs a day and a time, like 2027-01-04T09:30";
  }
  void size() {
    if (std::sscanf(value.c_str(), "%dx%d", &to.width, &to.height) != 2 || to.height < 100 ||
        to.width < to.height || to.width > 8192)
      to.problem = "--size needs a width and a smaller height, like 1366x768";
  }
  void watch() {
    std::istringstream all(value);
    for (std::string what; std::getline(all, what, ',');) {
      if (what != "fps" && what != "grid" && what != "log" && what != "memory")
        to.problem = "--watch knows fps, grid, log and memory, not \"" + what + '"';
      to.watch.insert(what);
    }
  }
  void profile() {
    const auto comma = value.find(',');
    to.profile = double(number(value.substr(0, comma)));
    if (comma != std::string::npos) to.profiled = value.substr(comma + 1);
    if (to.profile < 1 || to.profile > 30) to.problem = "--profile takes 1 to 30 seconds";
  }
  void edition() {
    to.edition = int(number());
    if (to.edition < 1 || to.edition > 3) to.problem = "--edition is 1, 2 or 3";
  }
  void rest(const std::string& word) {  // what belongs to no option
    const auto equals = word.find('=');
    if (word.find("://") != std::string::npos)
      to.launchUrl = word;
    else if (equals != std::string::npos && !to.start.empty())
      to.parameters[word.substr(0, equals)] = word.substr(equals + 1);
    else
      to.problem = "unknown option " + word;
  }
};

struct Option {
  const char* name;
  bool hasValue;
  void (*read)(Reader&);
};
constexpr std::array OPTIONS{
    Option{"headless", false, [](Reader& r) { r.to.headless = true; }},
    Option{"speed", true,
           [](Reader& r) { r.to.speed = double(std::clamp<std::uint64_t>(r.number(), 1, 100)); }},
    Option{"date", true, [](Reader& r) { r.date(); }},
    Option{"size", true, [](Reader& r) { r.size(); }},
    Option{"notch", true, [](Reader& r) { r.to.notch = int(std::min<std::uint64_t>(r.number(), 400)); }},
    Option{"home", true, [](Reader& r) { r.to.home = r.value; }},
    Option{"resources", true, [](Reader& r) { r.to.resources = r.value; }},
    Option{"drive", true, [](Reader& r) { r.to.drive = r.value; }},
    Option{"server", true, [](Reader& r) { r.to.server = r.value; }},
    Option{"seed", true, [](Reader& r) { r.to.seed = r.number(); }},
    Option{"watch", true, [](Reader& r) { r.watch(); }},
    Option{"profile", true, [](Reader& r) { r.profile(); }},
    Option{"developer", false, [](Reader& r) { r.to.developer = true; }},
    Option{"edition", true, [](Reader& r) { r.edition(); }},
    Option{"start", true, [](Reader& r) { r.to.start = r.value; }},
    Option{"help", false, [](Reader& r) { r.to.wantsHelp = true; }},
};

}

Options Options::parse(int count, char** words) {
  Options options;
  Reader reader{options, {}, {}};
  std::array<option, OPTIONS.size() + 1> known{};  // the last one ends the list
  for (std::size_t i = 0; i < OPTIONS.size(); ++i)
    known[i] = {OPTIONS[i].name, OPTIONS[i].hasValue ? required_argument : no_argument, nullptr, 0};
  optind = 0, opterr = 0;  // begins anew, and leaves the talking to us
  int which = 0;
  for (int found; (found = getopt_long(count, words, ":h", known.data(), &which)) != -1;) {
    if (found == 0) {
      reader.option = std::string("--") + OPTIONS[std::size_t(which)].name;
      reader.value = optarg ? optarg : "";
      OPTIONS[std::size_t(which)].read(reader);
    } else if (found == 'h') {
      options.wantsHelp = true;
    } else {
      const std::string word = words[optind - 1];
      options.problem = found == ':' ? word + " needs a value" : "unknown option " + word;
    }
  }
  for (int i = optind; i < count; ++i) reader.rest(words[i]);
  return options;
}

}
