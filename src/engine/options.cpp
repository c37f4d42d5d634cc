/*
 * Turns the words of the command line into Options. getopt_long finds the options, a table maps
 * each of the engine's own to a function on a shared Reader, and a game's additional options end
 * up as text in `parameters`. Words that aren't options are read last, because their meaning can
 * depend on --start. An error doesn't stop the parsing: it is written to `problem`, where a later
 * one replaces it, and run() refuses to start if there is one.
 */
#include "engine/options.h"

#include <getopt.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <ctime>
#include <iomanip>
#include <sstream>

namespace engine {

namespace {

constexpr const char* HELP = R"(  --headless           no window; the game runs as fast as the machine can
  --speed N            with --headless: while the game waits for a server or another player, it runs N times as
                       fast as real time (default 1). The other player's game needs the same N
  --date WHEN          with --headless: the date and time at the start, in UTC (2027-01-04T09:30)
  --size WxH           size of the picture in pixels (default: suits the desktop; with --headless 1366x768)
  --notch N            keeps the controls N pixels away from the left and right edge, as for a phone's notch
  --home DIR           folder for everything that the game writes
  --seed N             random numbers begin with N, so that they are the same in every run
  --drive FILE         runs a script with one step per line (-: reads the steps from the terminal, and the game
                       stands still meanwhile):
                         wait SECONDS            tap X Y      drag X1 Y1 X2 Y2 SECONDS
                         key NAME                type TEXT    wheel X Y STEPS    shot FILE.png
                         expect SCENE            ends with exit code 1 if another scene is open
                         await SCENE SECONDS     waits until the scene opens; ends with exit code 1 if it doesn't
                         follow [SCENE] SECONDS  taps what the lessons point at; awaits SCENE meanwhile
                         stray SECONDS           taps and drags at random; --seed changes where
                         quit
                       The unit of coordinates is 1/768 of the screen's height. "key back" presses Escape.
  --watch WHAT[,WHAT]  for developers: fps, grid (coordinates), log (on the screen), memory (in the log)
  --profile SECONDS[,WHICH]
                       prints the busiest functions every so many seconds: of the whole program, of the game
                       alone (own), of libraries (lib), or one function by its name
  --start SCENE [k=v...]
                       opens one scene, with a separate saved game (or with the one in --home)
  SCHEME://...         a link that opens the game; the desktop passes it on
)";

// One Reader serves the whole parse. `option` and `value` are set anew before each table function
// is called, and `option` is there for the error messages.
struct Reader {
  Options& to;
  std::string option, value;

  // The whole text has to be used up: "12x" leaves `end` at the x and is refused. Empty text needs
  // its own test, because there `end` already points at the closing zero. The number is returned
  // even after an error, so callers go on with it.
  std::uint64_t number(const std::string& text) {
    char* end = nullptr;
    const auto n = std::strtoull(text.c_str(), &end, 10);
    if (text.empty() || *end) to.problem = option + " needs a number, not \"" + text + "\"";
    return n;
  }
  std::uint64_t number() { return number(value); }

  void date() {
    std::istringstream when(value);
    // Zeroed, because the format sets no seconds.
    std::tm date{};
    // timegm reads the fields as UTC; mktime would apply the time zone of the machine.
    if (when >> std::get_time(&date, "%Y-%m-%dT%H:%M"))
      to.date = timegm(&date);
    else
      to.problem = "--date needs a day and a time, like 2027-01-04T09:30";
  }
  void size() {
    // The three limits work together: as the width is at least the height, capping the width at
    // 8192 caps the height too.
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
    // "5,own" gives 5 and "own". Without a comma, npos makes substr take the whole text. Text that
    // isn't a number usually counts as 0, so the message about 1 to 30 seconds replaces the one
    // from number().
    to.profile = double(number(value.substr(0, comma)));
    if (comma != std::string::npos) to.profiled = value.substr(comma + 1);
    if (to.profile < 1 || to.profile > 30) to.problem = "--profile takes 1 to 30 seconds";
  }
  void rest(const std::string& word) {  // a link, or k=v after --start
    const auto equals = word.find('=');
    // Tested first, because a link may contain an equals sign as well. In k=v the first equals
    // sign splits, so a value may contain more of them.
    if (word.find("://") != std::string::npos)
      to.launchUrl = word;
    else if (equals != std::string::npos && !to.start.empty())
      to.parameters[word.substr(0, equals)] = word.substr(equals + 1);
    else
      to.problem = "unknown option " + word;
  }
};

// The lambdas capture nothing, so they convert to plain function pointers and the table can be
// constexpr.
struct Option {
  const char* name;
  bool hasValue;
  void (*read)(Reader&);
};
// parse() finds an entry by its index, so a new option needs only a line here and one in HELP.
// Numbers are limited before they are converted: --speed 500 becomes 100, --speed 0 becomes 1, and
// a huge --notch can't overflow the int.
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
    Option{"seed", true, [](Reader& r) { r.to.seed = r.number(); }},
    Option{"watch", true, [](Reader& r) { r.watch(); }},
    Option{"profile", true, [](Reader& r) { r.profile(); }},
    Option{"start", true, [](Reader& r) { r.to.start = r.value; }},
    Option{"help", false, [](Reader& r) { r.to.wantsHelp = true; }},
};

}

Options Options::parse(int count, char** words, std::span<const GameOption> ofGame) {
  Options options;
  options.help = HELP;
  for (const GameOption& option : ofGame) options.help += option.help;
  Reader reader{options, {}, {}};
  std::vector<option> known;
  // The engine's options come first, in the order of OPTIONS, and the game's follow. The null
  // pointer and the 0 make getopt_long return 0 for every long option and report its index in
  // `which`.
  for (const Option& o : OPTIONS) known.push_back({o.name, o.hasValue, nullptr, 0});
  for (const GameOption& o : ofGame) known.push_back({o.name, o.hasValue, nullptr, 0});
  known.emplace_back();    // getopt needs an empty last entry
  optind = 0, opterr = 0;  // starts a new run of getopt, without its own messages
  int which = 0;
  // The leading colon makes getopt return ':' for a missing value, which would otherwise look like
  // an unknown option.
  for (int found; (found = getopt_long(count, words, ":h", known.data(), &which)) != -1;) {
    if (found == 0) {
      // Taken from the table, not from the command line, because getopt_long also accepts unique
      // abbreviations: --prof is reported as --profile.
      const char* name = known[std::size_t(which)].name;
      reader.option = std::string("--") + name;
      reader.value = optarg ? optarg : "";
      if (std::size_t(which) < OPTIONS.size())
        OPTIONS[std::size_t(which)].read(reader);
      else
        options.parameters[name] = optarg ? optarg : "1";
    } else if (found == 'h') {
      options.wantsHelp = true;
    } else {
      // getopt has already moved on, so the word at fault is the one before optind.
      const std::string word = words[optind - 1];
      options.problem = found == ':' ? word + " needs a value" : "unknown option " + word;
    }
  }
  // getopt normally moves the words that aren't options to the end. So k=v is accepted even in
  // front of --start, which has been read by now.
  for (int i = optind; i < count; ++i) reader.rest(words[i]);
  return options;
}

}
