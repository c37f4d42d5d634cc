// Shows the engine's test card: build/bin/testcard, or with --headless --drive FILE.
#include "engine/driver.h"
#include "engine/test_card.h"

int main(int count, char** words) {
  return engine::run(engine::Options::parse(count, words), [](engine::App& app) {
    app.scenes.add<engine::OpenTestCard, engine::TestCard>("testcard");
    app.scenes.go(engine::OpenTestCard{});
  });
}
