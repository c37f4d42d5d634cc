/*
 * Opens one page of the kit card in a window of its own, with an invented player and a server that
 * needs no network. main() reads the options, puts a Game on the stage and goes to the scene of
 * the chosen page. The scene works on the context of that Game, so the Game must live as long as
 * the scene does.
 */
#include <cstdio>

#include <nlohmann/json.hpp>

#include "engine/driver.h"
#include "kit/kit_card.h"
#include "kit/sounds.h"
#include "kit/windows.h"

namespace {

// A player who has got a little way. Lies in the display tree, so that it goes with it.
struct Game : engine::Group {
  data::Data data;
  core::Texts texts;
  core::GameClock kronos;
  kit::Sounds sounds;
  kit::Windows windows;
  struct : kit::Server {
    void ask(engine::Owner& owner, std::string_view, std::string,
             std::function<void(const nlohmann::json*)> done) override {
      // Answers every question alike after a short delay, as a real server would not answer at
      // once. The answer lives only during the call of done, so the receiver must copy what it
      // wants to keep.
      owner.after(100, [done] {
        const nlohmann::json answer{{"time_left", 7000}};
        done(&answer);
      });
    }
  } server;
  // Stays last: members are built in the order of their declaration, and this one is made from
  // those above.
  kit::Context context;

  Game(engine::Parent parent, int party, const std::string& language)
      : Group(parent),
        data(data::Options{.edition = core::edition(party),
                           .now = [this] { return app().ports().clock.epoch(); }},
             data::Dictionary(app().ports().folders.resources / "data/main.db", core::edition(party),
                              language)),
        texts(app().ports().folders.resources / "assets/texts", language, "US"),
        kronos(app().bus, app().ports().clock),
        sounds(app(), data.settings),
        windows(app()),
        context{data, texts, kronos, sounds, windows, server} {
    data.setSetting("balance", 1250);
    data.setSetting("steel", 320);
    data.setSetting("badges", 12);
    data.setSetting("current_mission", 3);
    data.setSetting("current_global_mission", 1);
    data.setSetting("current_global_mission_progress", 40);
    // Relative to the current time, so the end always lies ahead when the program starts.
    data.setSetting("clan_war_end", data.now() + 1000);
    data.addUnitsNumber(5, 3);
    data.addUnitsNumber(31, 6);
    data.addNextLocalQuest();
  }
};

}

int main(int count, char** words) {
  auto options = engine::Options::parse(count, words);
  if (!options.problem.empty()) {
    std::fprintf(stderr, "%s\n%s\nPages (--start kitcard page=NAME [lang=de]):", options.problem.c_str(),
                 engine::Options::help().c_str());
    for (std::string_view page : kit::KitCard::pages())
      std::fprintf(stderr, " %.*s", int(page.size()), page.data());
    std::fprintf(stderr, "\n");
    return 2;
  }
  return engine::run(options, [&](engine::App& app) {
    const auto value = [&](const char* key, const char* usual) {
      const auto found = options.parameters.find(key);
      return found == options.parameters.end() ? std::string(usual) : found->second;
    };
    // An edition of 0 means that none was chosen, and 1 is used.
    auto& game = app.stage().add<Game>(options.edition ? options.edition : 1, value("lang", "en"));
    app.scenes.add<kit::OpenKitCard, kit::KitCard>("kitcard", game.context);
    app.scenes.go(kit::OpenKitCard{value("page", "buttons")});
  });
}
