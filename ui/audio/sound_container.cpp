#include "ui/audio/sound_container.h"

#include <algorithm>
#include <random>

namespace lumora {

void SoundContainer::Created() {
  Owner().ForEachChild([this](Object& child) {
    KeyToSource& sound = sounds.emplace_back(KeyToSource{child.name, {}});
    for (const auto& component : child.Components())
      if (auto* const source = dynamic_cast<AudioSource*>(component.get())) sound.Variants.emplace_back(source);
  });
}

AudioSource* SoundContainer::GetAudioSource(const std::string& key) const {
  const auto found = std::ranges::find(sounds, key, &KeyToSource::Key);
  if (found == sounds.end() || found->Variants.empty()) return nullptr;
  static std::minstd_rand random(std::random_device{}());
  return found->Variants[random() % found->Variants.size()].Get();
}

void SoundTransitionSettings::Describe(Fields& fields) {
  fields("PlaySameSoundDelay", PlaySameSoundDelay);
  fields("AudioTransitionDuration", AudioTransitionDuration);
  fields("AudioOn", AudioOn);
  fields("AudioOff", AudioOff);
  fields("MusicTransitionDuration", MusicTransitionDuration);
  fields("MusicOn", MusicOn);
  fields("MusicOff", MusicOff);
  fields("FxTransitionDuration", FxTransitionDuration);
  fields("FxOn", FxOn);
  fields("FxOff", FxOff);
  fields("SwitchMusicFadeOutDuration", SwitchMusicFadeOutDuration);
  fields("SwitchMusicFadeInDuration", SwitchMusicFadeInDuration);
  fields("OneShotNodeFadeOutDuration", OneShotNodeFadeOutDuration);
}

}  // namespace lumora
