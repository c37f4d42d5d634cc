// Tests of sounds, sprites, archives, digests, the simulated app store, pictures and text.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "engine/files.h"
#include "engine/peak_limiter.h"
#include "engine/sound_mixer.h"
#include "engine/testgame.h"

using namespace engine;

static std::string wav(int milliseconds) {  // only the header, for 8000 bytes a second
  std::string s = "RIFF....WAVEfmt ";
  // Writes the lowest byte first, as WAV files need it: 8000 = 0x1f40 in four bytes becomes 40 1f
  // 00 00.
  const auto number = [&](unsigned n, int bytes) {
    for (; bytes-- > 0; n >>= 8) s += char(n & 255);
  };
  number(16, 4), number(1, 2), number(1, 2), number(8000, 4), number(8000, 4), number(1, 2), number(8, 2);
  s += "data";
  // Eight bytes for each millisecond, so 500 ms announce 4000 bytes. The length of the sound is
  // taken from this number, as no samples follow.
  number(unsigned(milliseconds * 8), 4);
  return s;
}

TEST(Sounds, EndOnTimeWithoutADevice) {
  TestGame game;
  const auto file = game.app.ports().folders.caches / "music.wav";
  ASSERT_TRUE(writeFile(file, wav(500)));
  int ended = 0;
  Owner owner(game.app);
  game.app.sounds.stream(owner, file.string(), 1, [&] { ended++; });
  // Stops 50 ms before the end of the sound; the next run goes 50 ms beyond it.
  game.run(450);
  EXPECT_EQ(ended, 0);
  game.run(100);
  EXPECT_EQ(ended, 1);
  game.app.sounds.stream(owner, file.string(), 1, [&] { ended++; }).cancel();  // no call after a cancel
  game.run(600);
  EXPECT_EQ(ended, 1);
  game.app.sounds.play("no-such.mp3");
  game.app.sounds.play("no-such.mp3");
  // Two attempts to play the missing sound give one message.
  EXPECT_EQ(game.log, std::vector<std::string>{"Failed to find sound: no-such.mp3"});
}

TEST(Limiter, KeepsPeaksBelowTheCeiling) {
  PeakLimiter limiter;
  // Sends 1024 moments of a sine through the limiter and returns the highest value. Since i / 2 is
  // the same for both values of a pair, left and right are equal. The limiter keeps its gain
  // between calls, so the order of the checks below matters.
  const auto wave = [&](float loud) {
    std::vector<float> piece(2048);
    for (std::size_t i = 0; i < piece.size(); ++i) piece[i] = loud * std::sin(float(i / 2) * 0.1f);
    limiter.apply(piece);
    return *std::max_element(piece.begin(), piece.end());
  };
  EXPECT_NEAR(wave(0.9f), 0.9f, 0.001f);  // quiet sounds stay as they are
  EXPECT_LE(wave(8), PeakLimiter::CEILING);
  EXPECT_LT(wave(0.9f), 0.5f);  // the gain recovers slowly
  for (int i = 0; i < 20; ++i) wave(0.9f);
  EXPECT_GT(wave(0.9f), 0.85f);
}

TEST(SoundMixer, AddsSoundsUntilTheirEnd) {
  const std::vector<float> middle{0.5f, 0.5f, 0.25f, 0.25f}, sides{0.5f, -0.5f};
  const auto mono = std::make_shared<Recording>(middle), stereo = std::make_shared<Recording>(sides);
  // Equal left and right values are stored once, so two moments need two points. The other
  // recording has a single moment, but its sides differ and both are kept.
  EXPECT_EQ(mono->points.size(), 2u);
  EXPECT_EQ(stereo->points.size(), 2u);
  SoundMixer mixer;
  const auto mix = [&](std::size_t moments) {
    std::vector<float> piece(2 * moments, 0.1f);
    mixer.mix(piece);
    // Rounding to three decimals allows exact comparison of the sums.
    for (float& f : piece) f = std::round(f * 1000) / 1000;
    return piece;
  };
  mixer.start(1, mono, 0.8f, false, 0);
  mixer.start(2, stereo, 0.2f, true, 0);
  // First moment: 0.1 that was there, 0.8 * 0.5 from the first sound and 0.2 * 0.5 on the left or
  // minus that on the right, so 0.6 and 0.4. In the third moment the first sound is over, while
  // the second repeats.
  EXPECT_EQ(mix(3), (std::vector<float>{0.6f, 0.4f, 0.4f, 0.2f, 0.2f, 0}));
  mixer.stop(2, 1000);  // fades out within one second
  // 22050 moments are half a second at 44,100 a second. The right side then holds 0.1 - 0.1 / 2 =
  // 0.05.
  EXPECT_NEAR(mix(22050).back(), 0.05f, 0.002f);
  mix(23000);
  EXPECT_EQ(mix(1), (std::vector<float>{0.1f, 0.1f}));
  // After the fade the mixer must have let go of the recording, leaving the test as its only
  // owner.
  EXPECT_EQ(stereo.use_count(), 1);
}

TEST(Sprite, PlaysSequences) {
  TestGame game;
  auto sheet = std::make_shared<Sheet>();
  sheet->picture = "01";
  sheet->size = {40, 10};
  for (int i = 0; i < 4; ++i) sheet->frames.push_back({{float(i) * 10, 0, 10, 10}, {}, {10, 10}});
  const auto sequences = std::make_shared<const std::vector<Sequence>>(std::vector<Sequence>{
      {"once", {1, 2, 3}, 300, 1, false, sheet}, {"swing", {2, 3, 4}, 400, 2, true, sheet}});
  Sprite& sprite = game.app.stage().add<Sprite>(sequences);
  std::string heard;
  sprite.onFrame = [&](int frame) { heard += std::to_string(frame); };
  sprite.play();
  game.run(1000);
  // The starting frame isn't reported. Numbers are positions in the sequence, not in the sheet, so
  // "swing" also counts from 1 to 3.
  EXPECT_EQ(heard, "23");
  EXPECT_EQ(sprite.frame(), 3);
  heard.clear();
  EXPECT_FALSE(sprite.show("unknown"));
  EXPECT_TRUE(sprite.show("swing"));
  sprite.speed = 2;
  sprite.play();
  game.run(1000);
  // Each of the two rounds goes 1, 2, 3, 2. At the end the sprite stands on 1 again, without a
  // call for it.
  EXPECT_EQ(heard, "2321232");
  EXPECT_EQ(sprite.frame(), 1);
}

TEST(Archives, PackAndUnpackOneFile) {
  TestGame game;
  const auto home = game.app.ports().folders.caches;
  writeFile(home / "level.txt", "land");
  Owner owner(game.app);
  std::string heard;
  const auto hear = [&](bool good) { heard += good ? "y" : "n"; };
  game.app.archives.pack(owner, home / "level.txt", home / "a.zip", hear);
  // Packing accepts a name that leads out of the folder, but extracting it has to fail.
  game.app.archives.pack(owner, {{home / "level.txt", "../level.txt"}}, home / "outside.zip", hear);
  game.run(0);
  game.app.archives.extract(owner, home / "a.zip", "level.txt", home / "out", hear);
  game.app.archives.extract(owner, home / "a.zip", "other.txt", home / "out", hear);
  game.app.archives.extract(owner, home / "outside.zip", "../level.txt", home / "out", hear);
  game.run(0);
  EXPECT_EQ(heard, "yyynn");
  EXPECT_EQ(readFile(home / "out/level.txt"), "land");

  std::string damaged = *readFile(home / "a.zip");  // only the checksum can detect this
  // Turns "land" into "sand". This relies on the content being stored uncompressed; otherwise
  // find() would miss it and the index would be out of range.
  damaged[damaged.find("land")] = 's';
  writeFile(home / "b.zip", damaged);
  game.app.archives.extract(owner, home / "b.zip", "level.txt", home / "other", hear);
  game.run(0);
  EXPECT_EQ(heard, "yyynnn");
}

TEST(Archives, UnpackManyFilesOrNone) {
  TestGame game;
  const auto home = game.app.ports().folders.caches;
  writeFile(home / "a.txt", "land"), writeFile(home / "b.txt", "sea");
  Owner owner(game.app);
  std::string heard;
  const auto hear = [&](bool good) { heard += good ? "y" : "n"; };
  game.app.archives.pack(owner, {{home / "a.txt", "a"}, {home / "b.txt", "b"}}, home / "all.zip", hear);
  game.run(0);
  // The wrong size comes first, so "a" can't be left over from a good run. One wrong entry must
  // keep back all files, even "a", whose size is right.
  for (const std::uint64_t size : {4, 3}) {  // given size of b, which has 3 bytes
    game.app.archives.extract(owner, home / "all.zip", {{"a", 4}, {"b", size}}, home / "out", hear);
    game.run(0);
    EXPECT_EQ(std::filesystem::exists(home / "out/a"), size == 3);
  }
  EXPECT_EQ(heard, "yny");
  EXPECT_EQ(readFile(home / "out/b"), "sea");
}

// These are published test values for the two algorithms, so a mismatch means that the code is
// wrong and not the expectation.
TEST(Files, ComputeStandardDigests) {
  EXPECT_EQ(md5Hex("abc"), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(hmacMd5Hex("Jefe", "what do ya want for nothing?"), "750c783e6ab0b503eaa86e310a5db738");
}

// Three stores share one file and stand for three starts of the app. A purchase that was never
// finished is reported again with the same receipt, and after finish() the third start stays
// silent.
TEST(SimulatedAppStore, RepeatsUnfinishedPurchases) {
  TestGame game;
  const auto memory = game.app.ports().folders.documents / "store.json";
  std::vector<PurchaseReport> heard;
  const auto hear = [&](const PurchaseReport& t) { heard.push_back(t); };
  SimulatedAppStore first(memory);
  first.start(hear);
  first.buy("coins");
  first.poll();
  SimulatedAppStore second(memory);
  second.start(hear);
  second.poll();
  ASSERT_EQ(heard.size(), 2u);
  EXPECT_EQ(heard[1].receipt, heard[0].receipt);
  second.finish(heard[1]);
  SimulatedAppStore third(memory);
  third.start(hear);
  third.poll();
  EXPECT_EQ(heard.size(), 2u);
}

TEST(Pictures, ReplaceMissingFiles) {
  TestGame game;
  EXPECT_FALSE(game.app.pictures.exists("no/such"));
  game.app.stage().add<Picture>("no/such", Vec{50, 0});
  game.app.stage().add<Picture>("no/such.png");
  // Both spellings, with and without the ending, mean the same picture, so the failure is logged
  // once.
  EXPECT_EQ(game.log, std::vector<std::string>{"Failed to find image: no/such"});
  // A missing sheet still has one frame, so code that uses the first frame keeps working.
  EXPECT_EQ(game.app.pictures.sheet("no/sheet")->frames.size(), 1u);
}

TEST(Text, WrapsAtWords) {
  TestGame game;
  const TextStyle style{.size = 30};
  const Vec one = measure(game.app, "word", style), line = measure(game.app, "word word word", style);
  EXPECT_GT(line.x, 3 * one.x);
  TextStyle narrow = style;
  narrow.width = one.x * 1.5f;
  const Vec wrapped = measure(game.app, "word word word", narrow);
  // Each line holds one word at 1.5 times its width. The equal width shows that the space at a
  // break isn't measured.
  EXPECT_EQ(wrapped.x, one.x);
  EXPECT_GT(wrapped.y, 2.5f * one.y);
  EXPECT_EQ(measure(game.app, "word\nword", style).x, one.x);
}
