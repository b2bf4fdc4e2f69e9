#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <ogg/ogg.h>

#include <numeric>

#include "engine/objects/world.h"
#include "engine/video/video.h"
#include "tools/clips/clip_recipe.h"

namespace lumora {
namespace {

constexpr Pixel Crimson{200, 30, 60, 255};

std::shared_ptr<Sprite> OnlyASquare(const std::string& name) {
  return name == "square" ? std::make_shared<Sprite>(std::make_shared<Texture>(40, 40, Crimson)) : nullptr;
}

std::string Filmed(const char* text) {
  const ClipRecipe recipe(text, OnlyASquare);
  Texture stage(ClipRecipe::Width, ClipRecipe::Height);
  return EncodeVideo(stage, 48, ClipRecipe::FramesPerSecond, [&](int frame) { recipe.Draw(frame, stage); });
}

// With another first byte in its first picture, and a checksum that is right all the same.
std::string WithFirstPictureAs(unsigned char kind, std::string file) {
  constexpr int Headers = 3, PageHead = 27;
  size_t at = 0;
  for (int page = 0; page < Headers; ++page) at = file.find("OggS", at + 1);
  auto* const bytes = reinterpret_cast<unsigned char*>(&file[at]);
  const long head = PageHead + bytes[PageHead - 1];
  ogg_page page{bytes, head, bytes + head, std::accumulate(bytes + PageHead, bytes + head, 0)};
  page.body[0] = kind;
  ogg_page_checksum_set(&page);
  return file;
}

TEST(Clips, PlayAsTheirRecipeTellsAndBeginAgain) {
  World world;
  auto& player = world.Create("Screen").Add<VideoPlayer>();
  player.clip = VideoClip::Decode(Filmed("square 50 40 1  fly 0.5 400 150  vanish 1.5  # up and away"));
  player.targetTexture = std::make_shared<Texture>(player.clip->Width(), player.clip->Height());
  const auto showsSquareAt = [&](int x, int y) {
    const Pixel seen = player.targetTexture->Get(x, y);
    return std::abs(seen.r - Crimson.r) + std::abs(seen.g - Crimson.g) + std::abs(seen.b - Crimson.b) < 15;
  };
  player.Play();
  EXPECT_TRUE(showsSquareAt(50, 40));
  world.Step(1.2);
  EXPECT_TRUE(showsSquareAt(400, 150) && !showsSquareAt(50, 40));
  world.Step(0.7);
  EXPECT_FALSE(showsSquareAt(400, 150));
  world.Step(0.2);
  EXPECT_TRUE(showsSquareAt(50, 40));

  player.isLooping = false;
  player.targetTexture = std::make_shared<Texture>(7, 900);
  world.Step(3);
  EXPECT_FALSE(player.IsPlaying());
}

TEST(Clips, ThatAreDamagedAreRefused) {
  const std::string file = Filmed("square 50 40 1 hop 0");
  std::string flipped = file;
  flipped[file.size() / 2] ^= 1;
  for (const std::string& bad : {std::string(), std::string("OggS and no more"), file.substr(0, file.size() - 1),
                                 flipped, WithFirstPictureAs(0x80, file), WithFirstPictureAs(0x40, file)})
    EXPECT_THROW(VideoClip::Decode(bad), std::runtime_error);
}

TEST(Clips, TellTheLineOfAMistakeInTheirRecipe) {
  for (const std::string bad : {"circle 1 1 1", "square 1 1", "square 1 1 1 dance 2", "square 1 1 1 fly 2 3"}) {
    EXPECT_THAT([&] { ClipRecipe("# fine\nsquare 1 1 1\n" + bad, OnlyASquare); },
                testing::ThrowsMessage<JsonError>(testing::StartsWith("line 3")));
  }
}

}  // namespace
}  // namespace lumora
