#include "engine/geometry/curve.h"
#include "engine/services/signals.h"
#include "framework/contracts/customization.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/story.h"
#include "sdk/core/persistence/persistence_manager.h"
#include "sdk/whole/qv_api.h"
#include "ui/audio/sound_manager.h"
#include "ui/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

std::shared_ptr<AudioClip> Clip(double seconds) {
  return std::make_shared<AudioClip>(1000, 1, AudioClip::Samples(static_cast<size_t>(seconds * 1000)));
}

// Plays a script: a letter fades that track in, "-" fades out, "." lets a quarter of a second pass.
struct Change {
  const char* script;
  const char* state;
  const char* playing;  // tracks with their volumes in quarters
};
class Crossfade : public testing::TestWithParam<Change> {};

TEST_P(Crossfade, LeadsTo) {
  World world;
  std::map<char, AudioSource*> tracks;
  for (const char name : {'A', 'B', 'C'}) {
    AudioSource& track = *(tracks[name] = &world.Create({name}).Add<AudioSource>());
    track.clip = Clip(60);
    track.loop = true;
  }
  CrossfadeManager music(world.clock, std::make_shared<SoundTransitionSettings>());
  for (const char* step = GetParam().script; *step; ++step) {
    if (*step == '-') {
      music.FadeOut({});
    } else if (*step == '.') {
      for (int i = 0; i < 25; ++i) {
        world.Step(0.01);
        music.CrossFadeUpdate();
      }
    } else {
      music.FadeIn(tracks[*step], {*step}, {});
    }
  }
  EXPECT_EQ(EnumNames<CrossfadeManager::State>[static_cast<size_t>(music.CurrentState())], GetParam().state);
  std::string playing;
  for (const auto& [name, track] : tracks)
    if (track->IsPlaying()) playing += name + std::to_string(std::lround(track->volume * 4));
  EXPECT_EQ(playing, GetParam().playing);
}

INSTANTIATE_TEST_SUITE_P(
    Audio, Crossfade,
    testing::Values(
        Change{"", "NothingPlays", ""}, Change{"A.", "CurrentNotSetNextFadeIn", "A2"},
        Change{"A...", "CurrentPlaysNextNotSet", "A4"}, Change{"A...A", "CurrentPlaysNextNotSet", "A4"},
        Change{"A...B.", "CurrentFadeOutNextFadeIn", "A2B2"}, Change{"A...B...", "CurrentPlaysNextNotSet", "B4"},
        Change{"A...B.C", "CurrentFadeOutNextFadeIn", "A2C0"},  // the old track keeps fading out
        Change{"A...B.C...", "CurrentPlaysNextNotSet", "C4"}, Change{"A...B.A...", "CurrentPlaysNextNotSet", "A4"},
        Change{"A...-.", "CurrentFadeOutNextNotSet", "A2"},
        Change{"A...-.A", "CurrentNotSetNextFadeIn", "A2"},  // back from where it was
        Change{"A...-...", "CurrentNotPlayNextNotSet", "A0"}, Change{"A...-...B.", "CurrentNotPlayNextFadeIn", "A0B2"},
        Change{"A...-...B.A...", "CurrentPlaysNextNotSet", "A4"}, Change{"A...-B...", "CurrentPlaysNextNotSet", "B4"},
        Change{"A...-...B.C...", "CurrentPlaysNextNotSet", "C4"}, Change{"A.-...", "CurrentNotPlayNextNotSet", "A0"}));

class Audio : public ShellTest {
 protected:
  Audio() {
    for (const char* name : {"Long", "Short"}) clips[name] = Clip(*name == 'L' ? 60 : 0.4);
    world.Use<Assets>().RegisterLoader(
        ".clip", [this](const AssetFile& file) -> std::vector<std::shared_ptr<Asset>> { return {clips[file.name]}; });
    const auto sound = [](const char* name, const char* clip, const char* group) {
      return std::string(R"({"name": ")") + name + R"(", "components": [{"class": "AudioSource", "clip": ")" + clip +
             R"(", "group": ")" + group + "\"}]}";
    };
    const auto container = [](const std::string& name, const std::string& sounds) {
      return ZipFile{name + ".json", R"({"name": ")" + name + R"(", "components": [{"class": "SoundContainer"},
              {"class": "DefaultTracks", "DefaultMusicKey": "Map"}], "children": [)" +
                                         sounds + "]}"};
    };
    Start({{"PopupsFader.json", R"({"components": [{"class": "FaderView"}]})"},
           {"Long.clip", "l"},
           {"Short.clip", "s"},
           {"ContainerList.json",
            R"({"class": "SoundContainerList", "SoundContainers": ["SoundContainerMusic", "Effects"]})"},
           container("SoundContainerMusic", sound("Map", "Long", "Music") + "," + sound("GamePlay", "Long", "Music")),
           container("Effects", sound("Button", "Short", "FX") + "," + sound("Wind", "Long", "FX") + "," +
                                    sound("Map", "Short", "FX")),
           {"Off.json", R"({"class": "MixerSnapshot", "volumes": {"Music": 0}})"},
           {"On.json", R"({"class": "MixerSnapshot", "volumes": {"Music": 1}})"},
           {"AllOff.json", R"({"class": "MixerSnapshot", "volumes": {"Master": 0}})"},
           {"AllOn.json", R"({"class": "MixerSnapshot", "volumes": {"Master": 1}})"},
           {"SoundTransitionSettings.json",
            R"({"class": "SoundTransitionSettings", "MusicOn": "On", "MusicOff": "Off",
                 "AudioOn": "AllOn", "AudioOff": "AllOff"})"}},
          {{"popups_module", {{"PopupsCanvas.json", R"({"components": [{"class": "Canvas"}]})"}}}});
    audio = project->Get<IAudioManager>();
  }
  // Whatever can be heard, by key.
  std::vector<std::string> Heard() {
    std::vector<std::string> heard;
    for (AudioSource* const source : world.All<AudioSource>())
      if (source->IsPlaying() && source->volume > 0) heard.push_back(source->Owner().name);
    return heard;
  }
  void Wait(double seconds) { Step(static_cast<int>(std::lround(seconds / 0.02))); }
  template <class Signal>
  void Fire(const Signal& signal) {
    project->Get<SignalBus>()->Fire(signal);
  }

  std::map<std::string, std::shared_ptr<AudioClip>> clips;
  std::shared_ptr<IAudioManager> audio;
};

TEST_F(Audio, AKeyBelongsToTheFirstContainerThatHasIt) {
  EXPECT_THAT(errors, testing::Contains("Containers: SoundContainerMusic, Effects,  has the same KEY Map"));
  audio->FadeInMusic("Map");
  Wait(1);
  EXPECT_THAT(Heard(), ElementsAre("Map"));
  errors.clear();
  audio->FadeInMusic("Nothing");
  audio->PlaySound("Nothing");
  EXPECT_THAT(errors,
              ElementsAre("Can't find music source for key Nothing", "Can't find audio source for key Nothing"));
  Wait(1);
  EXPECT_THAT(Heard(), ElementsAre("Map"));
}

struct Listener : ISoundOutput {
  size_t count = 0;
  void Play(std::span<const Voice> voices) override { count = voices.size(); }
};

TEST_F(Audio, TheSameEffectDoesNotStartTwiceAtOnce) {
  const auto listener = std::make_shared<Listener>();
  world.Use<Sound>().output = listener;
  audio->PlaySound("Button");
  Wait(0.1);
  audio->PlaySound("Button");
  Step();
  EXPECT_EQ(listener->count, 1u);
  Wait(0.2);
  audio->PlaySound("Button");
  Step();
  EXPECT_EQ(listener->count, 2u);
}

TEST_F(Audio, ManagedEffectsFollowTheirCurveAndFadeOut) {
  const Curve fades{{0, 1}, {1, 0}};
  audio->PlaySound("Wind", {.Automation = &fades, .TimeScale = 2});
  Wait(1);
  AudioSource& wind = *world.Find("Wind")->Get<AudioSource>();
  EXPECT_NEAR(wind.volume, 0.5f, 0.1f);
  Wait(1.1);
  EXPECT_THAT(Heard(), IsEmpty());

  audio->PlaySound("Wind", {.VolumeScale = 0.8f, .Loop = true});
  Wait(5);
  EXPECT_FLOAT_EQ(wind.volume, 0.8f);
  audio->StopSound("Wind", -1);  // half a second
  Wait(0.25);
  EXPECT_NEAR(wind.volume, 0.4f, 0.05f);
  Wait(0.3);
  EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(Audio, AnEffectIsHeardAgainAfterItHasFadedOut) {
  audio->PlaySound("Wind", {.OverridePitch = true, .Pitch = 2});
  Wait(0.1);
  audio->StopSound("Wind", 0.5f);
  Wait(1);
  audio->PlaySound("Wind");
  Step();
  EXPECT_THAT(Heard(), ElementsAre("Wind"));
  const AudioSource& wind = *world.Find("Wind")->Get<AudioSource>();
  EXPECT_EQ(wind.volume, 1);
  EXPECT_EQ(wind.pitch, 1);

  audio->PlaySound("Wind", {.Loop = true});
  audio->StopSound("Wind", 0.5f);
  Wait(0.2);
  audio->PlaySound("Wind", {.Loop = true});
  Wait(1);
  EXPECT_THAT(Heard(), ElementsAre("Wind"));
  EXPECT_EQ(wind.volume, 1);
}

TEST_F(Audio, SwitchesAreHeardAndSaved) {
  QVApi::Init(project->Get<IPlayerProfileManager>()->GetInstance(), {});
  audio->ChangeMusicVolumeAndSave(AudioVolume::Disabled);
  Wait(0.3);
  EXPECT_EQ(world.Use<Sound>().Volume("Music"), 0);
  sdk->Settle();
  const auto saved = PersistenceManager(*sdk, {sdk->paths.User.SaveControllerState}).Peek();
  ASSERT_TRUE(saved);
  EXPECT_THAT(saved->Write(), testing::AllOf(testing::HasSubstr("Zembla Modules Audio Entities AudioPlayerProfile"),
                                             testing::HasSubstr("\"MusicVolume\":1")));
  EXPECT_FALSE(audio->IsMusicEnabled());
  EXPECT_TRUE(audio->IsFxEnabled());

  // The next start finds them as they were left.
  audio->ChangeMusicVolumeAndSave(AudioVolume::Enabled);
  const auto profile = project->Get<IPlayerProfileManager>()->GetOrEmpty<AudioPlayerProfile>();
  profile->MusicVolume = AudioVolume::Disabled;
  Wait(0.3);
  EXPECT_EQ(world.Use<Sound>().Volume("Music"), 1);
  Fire(OnQVSDKInitCompletedSignal{});
  Wait(0.3);
  EXPECT_EQ(world.Use<Sound>().Volume("Music"), 0);
}

// The switches stay the player's own, and tracks change meanwhile.
TEST_F(Audio, IsSilentWhileTheGameIsLeft) {
  const auto& mixer = world.Use<Sound>();
  world.SetFocus(false);
  audio->FadeInMusic("Map");
  Wait(0.3);
  EXPECT_EQ(mixer.Volume("Master"), 0);
  EXPECT_TRUE(audio->IsMusicEnabled());
  audio->ChangeMusicVolumeAndSave(AudioVolume::Disabled);
  audio->FadeInMusic("GamePlay");
  Wait(1);
  EXPECT_EQ(mixer.Volume("Master"), 0);
  EXPECT_THAT(Heard(), ElementsAre("GamePlay"));
  world.SetFocus(true);
  Wait(0.3);
  EXPECT_EQ(mixer.Volume("Master"), 1);
  EXPECT_EQ(mixer.Volume("Music"), 0);
  EXPECT_FALSE(audio->IsMusicEnabled());
  EXPECT_TRUE(audio->IsFxEnabled());
}

TEST_F(Audio, MusicFollowsThePlayer) {
  Fire(OnAssetsForMissionLoadedSignal{});
  Wait(1);
  EXPECT_THAT(Heard(), ElementsAre("Map"));
  Fire(LevelStartRequestSignal{});
  EXPECT_EQ(audio->GetState(), AudioManagerState::fadeOut);
  Wait(1);
  EXPECT_EQ(audio->GetState(), AudioManagerState::none);
  EXPECT_THAT(Heard(), IsEmpty());
  Fire(OnLoadingCompleteSignal{});
  Wait(1);
  EXPECT_THAT(Heard(), ElementsAre("GamePlay"));

  const auto backToTheMap = [this] {
    Fire(GameFieldExitFlowParametrizedSignal{});
    Fire(OnLoadingCompleteSignal{});
    Wait(1);
    return Heard();
  };
  EXPECT_THAT(backToTheMap(), ElementsAre("Map"));
  Fire(SetDefaultMusicSignal{"GamePlay", "Wind"});  // another chapter begins
  Wait(1);
  EXPECT_THAT(Heard(), ElementsAre("GamePlay", "Wind"));
  EXPECT_THAT(backToTheMap(), ElementsAre("GamePlay", "Wind"));
}

TEST_F(Audio, MusicBeginsWithoutAStoryToo) {
  Fire(OnPreloaderCompletePopupClosedSignal{});
  Wait(1);
  EXPECT_THAT(Heard(), ElementsAre("Map"));
}

// Whoever refuses it has heard of the request first.
TEST_F(Audio, ALevelThatIsRefusedLeavesTheMapsMusic) {
  Fire(OnAssetsForMissionLoadedSignal{});
  Fire(OnLevelStartRefusedSignal{});
  Fire(LevelStartRequestSignal{});
  Wait(1);
  EXPECT_THAT(Heard(), ElementsAre("Map"));

  Fire(LevelStartRequestSignal{});
  Fire(OnLoadingCompleteSignal{});
  Wait(1);
  EXPECT_THAT(Heard(), ElementsAre("GamePlay"));
  Fire(OnLevelStartRefusedSignal{});  // to try again, so back to the map
  Fire(GameFieldExitFlowParametrizedSignal{});
  Fire(LevelStartRequestSignal{});
  Fire(OnLoadingCompleteSignal{});
  Wait(1);
  EXPECT_THAT(Heard(), ElementsAre("Map"));
}

TEST_F(Audio, ALevelKeepsItsMusicWhenTheStoryGoesOn) {
  Fire(LevelStartRequestSignal{});
  Fire(SetDefaultMusicSignal{"Map", "Wind"});
  Fire(OnLoadingCompleteSignal{});
  Wait(1);
  EXPECT_THAT(Heard(), ElementsAre("GamePlay"));
}

TEST_F(Audio, AMiniGameKeepsItsMusicWhenTheStoryGoesOn) {
  struct Marbles : IMiniGameInfo {
    std::shared_ptr<lumora::MiniGameType> MiniGameType() override { return nullptr; }
    std::string WinRewardConfigName() override { return ""; }
    std::string LoseRewardConfigName() override { return ""; }
    std::string GamePlayMusic() override { return "GamePlay"; }
    std::string WinMusic() override { return ""; }
    std::string LoseMusic() override { return ""; }
  };
  const auto info = std::make_shared<Marbles>();
  Fire(LoadMiniGameSceneSignal{info});
  Fire(SetDefaultMusicSignal{"Map", "Wind"});
  Fire(OnLoadingCompleteSignal{});
  Wait(1);
  EXPECT_THAT(Heard(), ElementsAre("GamePlay"));
  Fire(ExitMiniGameSceneSignal{info});
  Fire(OnLoadingCompleteSignal{});
  Wait(1);
  EXPECT_THAT(Heard(), ElementsAre("Map", "Wind"));
}

}  // namespace
}  // namespace lumora
