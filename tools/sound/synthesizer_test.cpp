#include "tools/sound/synthesizer.h"

#include <gmock/gmock.h>
#include <ogg/ogg.h>

#include <thread>

#include "base/log.h"
#include "engine/sound/media.h"

namespace lumora {
namespace {

const Instruments Flute{{"flute", {.partials = {{1, 1, 1}}, .attack = 0.01f, .release = 0.1f, .sustained = true}}};

Recipe Of(const std::string& text) {
  Recipe recipe;
  FieldReader reader;
  LayoutOf<Recipe>().Read(&recipe, Json::Parse(text), reader);
  return recipe;
}

// How often the wave rises through zero between two moments, in a second.
float PitchOf(const std::vector<float>& wave, double from, double to) {
  int count = 0;
  for (auto i = static_cast<size_t>(from * SoundRate); i + 1 < static_cast<size_t>(to * SoundRate); ++i)
    count += wave[i] < 0 && wave[i + 1] >= 0;
  return static_cast<float>(count / (to - from));
}

TEST(Synthesizer, PlaysTheNotesOfTheRecipe) {
  const Recipe recipe = Of(R"({"tempo": 60, "room": 0, "volume": 0.5, "parts": {"end": "| A5"},
    "tracks": [{"instrument": "flute", "notes": ["A4*2 .", "end"]}]})");
  const Stereo sound = Synthesize(recipe, Flute);
  EXPECT_NEAR(PitchOf(sound.left, 0.5, 1.5), 440, 2);
  EXPECT_EQ(PitchOf(sound.left, 2.2, 2.9), 0);
  EXPECT_NEAR(PitchOf(sound.left, 3.2, 3.8), 880, 4);
  EXPECT_NEAR(static_cast<double>(sound.left.size()) / SoundRate, 4.1, 0.02) << "silence at the end is cut off";
  EXPECT_NEAR(*std::ranges::max_element(sound.left), 0.5, 0.001);
}

TEST(Synthesizer, ALoopFlowsIntoItsBeginning) {
  const Recipe recipe = Of(R"({"tempo": 60, "loop": true, "beats": 2,
    "tracks": [{"instrument": "flute", "start": 1.5, "notes": "A4"}]})");
  const Stereo sound = Synthesize(recipe, Flute);
  ASSERT_EQ(sound.left.size(), 2u * SoundRate);
  EXPECT_NEAR(PitchOf(sound.left, 0.05, 0.4), 440, 4);
  EXPECT_LT(std::abs(sound.left.front() - sound.left.back()), 0.1f);
}

TEST(Synthesizer, TheGameReadsWhatItWrites) {
  const Recipe recipe = Of(R"({"tempo": 60, "beats": 3, "tracks": [{"instrument": "flute", "notes": "A4*3"}]})");
  const auto clip = AudioClip::Decode(EncodeOgg(Synthesize(recipe, Flute)));
  EXPECT_EQ(clip->Rate(), SoundRate);
  EXPECT_DOUBLE_EQ(clip->Seconds(), 3);
  for (int asked = 0; !clip->IsReady(); ++asked) {  // as the loudspeaker does
    ASSERT_LT(asked, 10'000);
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
  }
  std::vector<float> left;
  for (size_t i = 0; i < clip->GetSamples().size(); i += 2) left.push_back(clip->GetSamples()[i]);
  ASSERT_EQ(left.size(), 3u * SoundRate);
  EXPECT_NEAR(PitchOf(left, 0.5, 2.5), 440, 2);
  clip->Forget();
  EXPECT_EQ(clip->GetSamples().size(), 2 * left.size());
}

// The checksum is right, so that the library works with what the second page says.
TEST(Synthesizer, ADamagedSoundNeverEndsTheGame) {
  const std::string sound = EncodeOgg({std::vector<float>(SoundRate / 10), std::vector<float>(SoundRate / 10)});
  const size_t begin = sound.find("OggS", 1), end = sound.find("OggS", begin + 1), tables = sound.find("\5vorbis") + 7;
  ASSERT_LT(tables, end);
  log::SetPrinting(false);
  for (size_t damaged = tables; damaged < end; damaged += 50) {
    std::string file = sound;
    file[damaged] ^= 8;
    auto* const bytes = reinterpret_cast<unsigned char*>(file.data());
    const long head = 27 + bytes[begin + 26];
    ogg_page page{bytes + begin, head, bytes + begin + head, static_cast<long>(end - begin) - head};
    ogg_page_checksum_set(&page);
    AudioClip::Decode(file)->GetSamples();
  }
  log::SetPrinting(true);
}

TEST(Synthesizer, MistakesAreTold) {
  const std::pair<const char*, const char*> cases[] = {{R"("instrument": "flute", "notes": "H4")", "note like C#5"},
                                                       {R"("instrument": "flute", "notes": "A")", "note like C#5"},
                                                       {R"("instrument": "flute", "notes": "A4*x")", "length"},
                                                       {R"("instrument": "horn", "notes": "A4")", "horn"}};
  for (const auto& [track, reason] : cases) {
    try {
      Synthesize(Of("{\"tracks\": [{" + std::string(track) + "}]}"), Flute);
      ADD_FAILURE() << track;
    } catch (const JsonError& error) {
      EXPECT_THAT(error.what(), ::testing::HasSubstr(reason));
      EXPECT_EQ(error.line, 1);
    }
  }
}

}  // namespace
}  // namespace lumora
