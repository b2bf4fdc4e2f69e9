#include <gtest/gtest.h>

#include <sstream>

#include "framework/silent_audio.h"
#include "story/test_screen.h"

namespace lumora {
namespace {

struct NotedAudio : SilentAudio {
  using Seconds = std::optional<float>;
  void FadeInMusic(const std::string& key, Seconds fade) override { Note("music " + key, fade); }
  void FadeOutMusic(Seconds fade) override { Note("no music", fade); }
  void FadeInAmbient(const std::string& key, Seconds fade) override { Note("ambient " + key, fade); }
  void FadeOutAmbient(Seconds fade) override { Note("no ambient", fade); }
  void StopSound(const std::string& key, float fade) override { Note("no " + key, fade); }
  void PlaySound(const std::string& key, const Play& how) override {
    heard << key << (how.Loop ? " loops" : "") << " at " << how.VolumeScale;
    if (how.OverridePitch) heard << " pitch " << how.Pitch;
    if (how.Automation) heard << " curve " << how.TimeScale;
  }
  void Note(const std::string& what, Seconds fade) {
    heard << what;
    if (fade) heard << ' ' << *fade;
  }
  std::ostringstream heard;
};

class SoundNodes : public testing::Test, protected TestScreen {
 protected:
  SoundNodes() { game.project.Rebind<IAudioManager>().Instance(audio); }
  std::string Heard() { return std::exchange(audio->heard, {}).str(); }
  const std::shared_ptr<NotedAudio> audio = std::make_shared<NotedAudio>();
};

TEST_F(SoundNodes, EachTellsTheAudioAtOnce) {
  const std::pair<std::string, std::string> cases[] = {
      {R"("PlayMusicNode", "values": {"Music Key": "Waltz"})", "music Waltz 0.5"},
      {R"("PlayAmbientNode", "values": {"Ambient Sound Key": "Rain", "Use Default Fade In": true})", "ambient Rain"},
      {R"("StopMusicNode", "values": {"Use Default Duration": true})", "no music"},
      {R"("StopAmbientNode", "values": {"Fade Out Duration": 2})", "no ambient 2"},
      {R"("PlaySFXNode", "values": {"SFX Key": "Bell", "Loop SFX": true, "Volume": 0.5})", "Bell loops at 0.5"},
      {R"("PlaySFXNode", "overridePitch": true, "useVolumeAutomation": true,
          "values": {"SFX Key": "Bell", "Pitch": 2, "automation_scale": 0})",
       "Bell at 1 pitch 2 curve 0.1"},
      {R"("StopSFXNode", "values": {"SFX Key": "Bell", "Use Default FadeOut": true})", "no Bell -1"}};
  for (const auto& [node, sound] : cases) {
    Play({"\"class\": " + node}, node.find("SFXNode") != node.npos || sound.starts_with("amb") ? "Out Delayed" : "Out");
    EXPECT_EQ(Heard(), sound);
    EXPECT_TRUE(IsOver());
  }
}

TEST_F(SoundNodes, MusicHoldsUpTheFlowForItsDelayAndAnEffectDoesNot) {
  Play({R"("class": "PlaySFXNode", "values": {"SFX Key": "Bell", "Delay": 1})",
        R"("class": "StopMusicNode", "values": {"Delay": 2})"},
       "Out");
  Wait(0.9);
  EXPECT_EQ(Heard(), "");
  Wait(1);
  EXPECT_EQ(Heard(), "Bell at 1");
  EXPECT_FALSE(IsOver());
  Wait(0.2);
  EXPECT_EQ(Heard(), "no music 0.5");
  EXPECT_TRUE(IsOver());
}

}  // namespace
}  // namespace lumora
