#include "engine/native/openal_sound.h"

#include <gtest/gtest.h>

#include "engine/objects/world.h"

namespace lumora {
namespace {

constexpr int Rate = 8000;

std::shared_ptr<AudioClip> Tone(double seconds) {
  AudioClip::Samples samples;
  for (int i = 0; i < seconds * Rate; ++i)
    samples.push_back(static_cast<int16_t>(10000 * std::sin(2 * Pi * 400 * static_cast<float>(i) / Rate)));
  return std::make_shared<AudioClip>(Rate, 1, std::move(samples));
}

float Loudness(const AudioClip::Samples& samples) {
  double sum = 0;
  for (const int16_t sample : samples) sum += double(sample) * sample;
  return static_cast<float>(std::sqrt(sum / static_cast<double>(samples.size())));
}

class OpenAlSoundTest : public testing::Test {
 protected:
  OpenAlSoundTest() { world.Use<Sound>().output = recorder; }

  World world;
  const std::shared_ptr<OpenAlSound> recorder = OpenAlSound::Recorder(Rate);
  AudioSource& source = world.Create("Source").Add<AudioSource>();
};

TEST_F(OpenAlSoundTest, WhatIsHeardFollowsTheWorld) {
  const auto hear = [&](double seconds) {
    world.Step(seconds);
    return Loudness(recorder->Render(seconds));
  };
  EXPECT_LT(hear(0.1), 1);
  source.clip = Tone(2);
  source.Play();
  hear(0.1);
  const float full = hear(0.1);
  EXPECT_GT(full, 2000);
  source.volume = 0.5f;
  hear(0.1);  // volumes change gently
  EXPECT_NEAR(hear(0.1), full / 2, full / 20);
  source.PlayOnce(Tone(1));
  EXPECT_GT(hear(0.1), full / 2);
  hear(0.1);
  source.Stop();
  hear(0.1);
  EXPECT_LT(hear(0.1), 1);
}

TEST_F(OpenAlSoundTest, ALoopGoesOnAndASoundEndsByItself) {
  source.clip = Tone(0.2);
  source.loop = true;
  source.Play();
  for (int i = 0; i < 10; ++i) {
    world.Step(0.1);
    EXPECT_GT(Loudness(recorder->Render(0.1)), 1000) << i;
  }
  source.loop = false;
  for (int i = 0; i < 4; ++i) {
    world.Step(0.1);
    recorder->Render(0.1);
  }
  EXPECT_FALSE(source.IsPlaying());
  EXPECT_LT(Loudness(recorder->Render(0.1)), 1);
}

TEST_F(OpenAlSoundTest, MusicBeginsOnceAnotherThreadHasCopiedIt) {
  source.clip = Tone(100);
  const std::weak_ptr<AudioClip> music = source.clip;
  source.Play();
  do world.Step(0.001);
  while (Loudness(recorder->Render(0.01)) < 1000);
  source.Stop();
  source.clip = nullptr;
  for (int i = 0; i < 3; ++i) world.Step(0.001);
  EXPECT_TRUE(music.expired()) << "its ten megabytes a minute stay";
}

TEST_F(OpenAlSoundTest, HeadphonesKeepTheSidesApartAndOneLoudspeakerHasBoth) {
  const auto tone = Tone(1);
  AudioClip::Samples left;
  for (const int16_t sample : tone->GetSamples()) left.insert(left.end(), {sample, 0});
  source.clip = std::make_shared<AudioClip>(Rate, 2, std::move(left));
  const auto hear = [&](OpenAlSound::Device device) {
    const auto other = OpenAlSound::Recorder(44100, device);
    world.Use<Sound>().output = other;
    source.Play();
    world.Step(0.1);
    return other->Render(0.1);
  };
  AudioClip::Samples rightEar = hear(OpenAlSound::Device::Headphones);
  EXPECT_GT(Loudness(rightEar), 2000);
  for (size_t i = 0; i < rightEar.size(); i += 2) rightEar[i] = 0;
  EXPECT_LT(Loudness(rightEar), 1);
  EXPECT_GT(Loudness(hear(OpenAlSound::Device::OneLoudspeaker)), 2000);
}

}  // namespace
}  // namespace lumora
