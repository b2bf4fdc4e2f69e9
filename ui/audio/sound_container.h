#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/template.h"
#include "engine/sound/media.h"

// The sounds that the content brings, and how they change over.
namespace lumora {

enum class SoundType { music, ambient, oneShot };
template <>
inline constexpr std::string_view EnumNames<SoundType>[] = {"music", "ambient", "oneShot"};

struct KeyToSource {
  std::string Key;
  std::vector<Ref<AudioSource>> Variants;
};

// Knows sounds by their keys. Each child is one: its name is the key, and of several AudioSources on it any may play.
//
//   {"name": "Button", "components": [{"class": "AudioSource", "clip": "sounds/Button", "group": "FX"}]}
class SoundContainer final : public Component {
 public:
  SoundType soundType = SoundType::music;  // only kept
  std::vector<KeyToSource> sounds;

  void Describe(Fields& fields) override { fields("soundType", soundType); }
  void Created() override;
  AudioSource* GetAudioSource(const std::string& key) const;  // null when there is none
};

// Names the templates with a SoundContainer.
struct SoundContainerList : Asset {
  std::vector<std::shared_ptr<Template>> SoundContainers;
  void Describe(Fields& fields) override { fields("SoundContainers", SoundContainers); }
};

// What plays on the map as long as the story has not chosen anything else.
struct DefaultTracks : Component {
  std::string DefaultMusicKey, DefaultAmbientMusicKey;
  void Describe(Fields& fields) override {
    fields("DefaultMusicKey", DefaultMusicKey);
    fields("DefaultAmbientMusicKey", DefaultAmbientMusicKey);
  }
};

struct SoundTransitionSettings : Asset {  // all times in seconds
  float PlaySameSoundDelay = 0.3f;        // between two starts of the same effect

  float AudioTransitionDuration = 0.2f, MusicTransitionDuration = 0.2f, FxTransitionDuration = 0.2f;
  std::shared_ptr<MixerSnapshot> AudioOn, AudioOff, MusicOn, MusicOff, FxOn, FxOff;

  float SwitchMusicFadeOutDuration = 0.5f, SwitchMusicFadeInDuration = 0.5f;
  float OneShotNodeFadeOutDuration = 0.5f;

  void Describe(Fields& fields) override;
};

}  // namespace lumora
