// Compares real pixels, with and without a graphics card.
#include <SDL_image.h>
#include <gtest/gtest.h>

#include <fstream>

#include "engine/gl_screen.h"
#include "engine/testgame.h"

using namespace engine;

// Runs each test on a real screen, with the parameter choosing software drawing. The order of the
// members matters, because they are built from top to bottom: the app borrows its devices from the
// outer game and from the screen, so both must exist before it and outlive it.
struct Drawing : testing::TestWithParam<bool> {
  TestGame outside;  // provides the other devices
  const Ports& lent = outside.app.ports();
  // The stage is 1536 x 768 units, so a pixel shows 4 x 4 units.
  GlScreen screen{{.hidden = true, .width = 384, .height = 192, .software = GetParam()}, lent.log};
  App app{{lent.clock, lent.log, lent.http, lent.sockets, lent.system, screen, lent.speaker, lent.appStore,
           lent.phone, lent.folders, lent.device, 1}};
  std::string file = (lent.folders.caches / "half.png").string();  // left half red, right half green
  SDL_Surface* shot = nullptr;

  void SetUp() override {
    SDL_Surface* picture = SDL_CreateRGBSurfaceWithFormat(0, 64, 64, 32, SDL_PIXELFORMAT_RGBA32);
    const SDL_Rect left{0, 0, 32, 64}, right{32, 0, 32, 64};
    SDL_FillRect(picture, &left, SDL_MapRGB(picture->format, 200, 0, 0));
    SDL_FillRect(picture, &right, SDL_MapRGB(picture->format, 0, 200, 0));
    ASSERT_EQ(IMG_SavePNG(picture, file.c_str()), 0);
    SDL_FreeSurface(picture);
    // The dark blue ground covers the whole stage. Its blue of 0x64 = 100 reads as "006", so the
    // tests can tell uncovered places from the picture.
    Box& ground = app.stage().add<Box>(Vec{1536, 768}, rgb(0x000064));
    ground.place({768, 384});
  }
  void TearDown() override { SDL_FreeSurface(shot); }

  // Asks for the screenshot first, then runs the frame that is to be captured, and only then reads
  // the file. The surface of an earlier call is freed here, so a test can draw repeatedly and at()
  // sees the latest frame.
  void draw() {
    SDL_FreeSurface(shot);
    const auto png = lent.folders.caches / "shot.png";
    screen.saveScreenshot(png);
    app.frame();
    SDL_Surface* loaded = IMG_Load(png.c_str());
    ASSERT_TRUE(loaded);
    // at() counts three bytes for each pixel, so the format has to be fixed whatever the PNG
    // loader returns.
    shot = SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_RGB24, 0);
    SDL_FreeSurface(loaded);
  }
  // Takes stage units: at(100, 100) reads pixel (25, 25). Rows are found by pitch, since SDL may
  // pad them.
  std::string at(float x, float y) {
    const auto* p =
        static_cast<const std::uint8_t*>(shot->pixels) + int(y / 4) * shot->pitch + int(x / 4) * 3;
    // The 8 is for rounding: 200 gives 208 / 16 = 13, which is "d". From 248 on a channel needs
    // two digits ("10"), so up to six digits and the end mark have to fit.
    char text[8];
    // One hex digit each for red, green and blue.
    std::snprintf(text, sizeof text, "%x%x%x", (p[0] + 8) / 16, (p[1] + 8) / 16, (p[2] + 8) / 16);
    return text;
  }
};

// The callback is asked once for each name, even if two pictures show it, and its answer tells
// whether the picture will come later. The replacement arrives as "maps_far" and still reaches the
// pictures that were added as "maps/far".
TEST_P(Drawing, ShowsDownloadedPictures) {
  std::string asked;
  app.pictures.missing = [&](const std::string& name) { return asked += name + ' ', name == "maps/far"; };
  for (const char* name : {"maps/far", "maps/far", "maps/gone"})
    app.stage().add<Picture>(name, Vec{768, 384}).place({384, 192});
  EXPECT_EQ(asked, "maps/far maps/gone ");
  // Child 0 is the ground and children 1 and 2 show maps/far. The last one lies over them at the
  // same place and would hide the pixel under test.
  app.stage().child(3).visible = false;
  draw();
  EXPECT_EQ(at(100, 100), "006");  // still missing
  app.pictures.replace("maps_far", file);
  draw();
  EXPECT_EQ(at(100, 100), "d00");
  EXPECT_TRUE(app.pictures.exists("maps/far"));
}

TEST_P(Drawing, BlursTheScreen) {
  app.stage().add<Picture>(file, Vec{768, 384}).place({384, 192});
  std::string name;
  // The name of the blurred copy comes through the callback during a later frame, hence the three
  // frames before it is used.
  app.pictures.blurScreen(app.stage(), [&](const std::string& taken) { name = taken; });
  for (int frame = 0; frame < 3; ++frame) draw();
  ASSERT_NE(name, "");
  app.stage().clear();
  app.stage().add<Picture>(name, Vec{1536, 768}).place({768, 384});
  draw();
  EXPECT_EQ(at(40, 40), "d00");
  EXPECT_EQ(at(1500, 700), "006");
  // The border of the two halves lies at x = 384, where half of each 200 is 100, so red and green
  // both read as 6.
  EXPECT_EQ(at(384, 100), "660");  // here the blur mixes red and green
}

TEST_P(Drawing, FreesUnusedTextures) {
  SDL_Surface* large = SDL_CreateRGBSurfaceWithFormat(0, 1200, 1000, 32, SDL_PIXELFORMAT_RGBA32);
  SDL_Surface* small = IMG_Load(file.c_str());
  SDL_BlitScaled(small, nullptr, large, nullptr);
  IMG_SavePNG(large, file.c_str());
  SDL_FreeSurface(small), SDL_FreeSurface(large);
  std::vector<Picture*> shown;
  Group& group = app.stage().add<Group>();
  // The last picture is drawn through the recording of a cached group. It is the only one to stay,
  // so freeing textures must not spoil it.
  group.cached = true;
  for (int i = 0; i < 30; ++i) {
    const auto copy = lent.folders.caches / ("copy" + std::to_string(i) + ".png");
    std::filesystem::copy_file(file, copy);
    shown.push_back(&(i < 29 ? app.stage() : group).add<Picture>(copy.string(), Vec{768, 384}));
    shown.back()->place({384, 192});
  }
  draw();
  const auto before = app.pictures.bytes();
  // Stops before the last element, which is the picture in the cached group.
  for (std::size_t i = 0; i + 1 < shown.size(); ++i) shown[i]->remove();
  app.pictures.freeUnused();
  draw();
  EXPECT_LE(app.pictures.bytes(), before / 2);
  EXPECT_EQ(at(20, 100), "d00");
  EXPECT_EQ(at(740, 360), "0d0");
}

TEST_P(Drawing, AppliesColourEffectsAndTransforms) {
  std::vector<std::string> wrong;
  struct Case {
    std::string name;
    std::function<void(Picture&)> change;
    std::string left, right;
  };
  // Expected values follow from the colours 200 and 100. For alpha 0.5 the red half gives 200 / 2
  // = 100 and the ground 100 / 2 = 50, so "603". Multiplying gives black, because picture and
  // ground have no channel in common.
  const std::vector<Case> cases{
      {"plain", [](Picture&) {}, "d00", "0d0"},
      {"mirrored", [](Picture& p) { p.width = -p.width; }, "0d0", "d00"},
      {"hue", [](Picture& p) { p.look.hue = 120; }, "00d", "d00"},
      {"grey", [](Picture& p) { p.look.saturation = 0; }, "444", "777"},
      {"exposure", [](Picture& p) { p.look.exposure = -1; }, "600", "060"},
      {"tint", [](Picture& p) { p.look.tint = rgb(0x80ffff); }, "600", "0d0"},
      {"alpha", [](Picture& p) { p.alpha = 0.5f; }, "603", "063"},
      {"added", [](Picture& p) { p.look.blend = Blend::add; }, "d06", "0d6"},
      {"multiplied", [](Picture& p) { p.look.blend = Blend::multiply; }, "000", "000"},
      {"wipe", [](Picture& p) { p.wipe = {Wipe::linear, 0.5f}; }, "d00", "006"},
      {"clock", [](Picture& p) { p.wipe = {Wipe::radial, 0.5f}; }, "006", "0d0"},
      {"half turn", [](Picture& p) { p.rotation = 180; }, "0d0", "d00"},
      {"small", [](Picture& p) { p.scale(0.5f); }, "d00", "0d0"},
  };
  float x = 60;
  for (const Case& c : cases) {
    Picture& picture = app.stage().add<Picture>(file, Vec{80, 80});
    picture.place({x, 100});
    c.change(picture);
    x += 100;
  }
  draw();
  x = 60;
  for (const Case& c : cases) {
    // 12 units from the centre is still inside the picture at half scale, which reaches 20 units
    // to each side.
    EXPECT_EQ(at(x - 12, 100), c.left) << c.name;
    EXPECT_EQ(at(x + 12, 100), c.right) << c.name;
    x += 100;
  }
}

TEST_P(Drawing, ClipsPicturesAndRecordsCachedGroups) {
  Clip& clip = app.stage().add<Clip>(Vec{40, 40});
  clip.place({100, 100});
  clip.add<Picture>(file, Vec{160, 160});
  Group& group = app.stage().add<Group>();
  group.cached = true;
  Picture& picture = group.add<Picture>(file, Vec{80, 80});
  picture.place({100, 300});
  draw();
  EXPECT_EQ(at(88, 100), "d00");
  // This point is inside the picture of 160 units but outside the clip of 40, so the ground shows.
  EXPECT_EQ(at(60, 100), "006");
  EXPECT_EQ(at(80, 300), "d00");
  // Two changes at once: the group moves as a whole, and a picture inside it moves too. The first
  // could reuse the recording, but the second needs a new one, or the picture would still appear
  // at y = 300.
  group.x = 200;
  picture.to({.y = 400}, {.time = 1});
  outside.clock.time += 50;
  draw();
  EXPECT_EQ(at(80, 300), "006");
  EXPECT_EQ(at(280, 300), "006");
  EXPECT_EQ(at(280, 400), "d00");

  // Throws in the middle of recording a group. The frame has to end in an orderly way, and the
  // next one must again draw to the screen with working clips.
  struct Broken : Node {
    using Node::Node;
    void draw(Painter&) override { throw std::runtime_error("broken"); }
  };
  Broken& broken = group.add<Broken>();
  draw();  // stops while it records the group
  broken.remove();
  draw();
  EXPECT_EQ(at(60, 100), "006");  // pictures are still clipped
}

TEST_P(Drawing, ContinuesWithBrokenFiles) {
  const std::string broken = (lent.folders.caches / "broken.png").string();
  std::ofstream(broken) << "no picture";
  app.stage().add<Picture>(broken, Vec{80, 80}).place({100, 100});
  app.stage().add<Text>("text", TextStyle{.font = "no-such-font"});
  app.sounds.play(broken);
  draw();
  EXPECT_NE(at(80, 80), "006");  // a placeholder is shown
  // The order shows when files are read: font and sound at once, but the image only when it is
  // drawn, although it was added first.
  EXPECT_EQ(outside.log,
            (std::vector<std::string>{"Failed to read font: no-such-font", "Failed to find sound: " + broken,
                                      "Failed to read image: " + broken}));
}

INSTANTIATE_TEST_SUITE_P(OnACard, Drawing, testing::Values(false));
INSTANTIATE_TEST_SUITE_P(InSoftware, Drawing, testing::Values(true));
