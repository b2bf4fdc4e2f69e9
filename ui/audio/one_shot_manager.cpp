#include "ui/audio/one_shot_manager.h"

namespace lumora {
namespace {

constexpr int ShortPriority = 200, ManagedPriority = 130;
constexpr float Silence = 0.01f;
constexpr float Over = -1;

}  // namespace

bool OneShotManager::TryToBegin(const std::string& key) {
  const auto [last, isNew] = soundsStartTimes.try_emplace(key, clock.now);
  if (!isNew && clock.now - last->second < nextSoundDelay) return false;
  last->second = clock.now;
  return true;
}

void OneShotManager::PlaySound(AudioSource& source) {
  source.priority = ShortPriority;
  source.PlayOnce(source.clip);
}

void OneShotManager::TakeOwn(AudioSource& source) {
  const auto [own, isNew] = sources.try_emplace(source.Owner().name, SourceParameters{source.pitch, source.volume});
  source.pitch = own->second.pitch;
  source.volume = own->second.volume;
}

void OneShotManager::PlaySound(const std::string& key, AudioSource& source, const IAudioManager::Play& how) {
  TakeOwn(source);
  if (how.OverridePitch) source.pitch = how.Pitch;
  source.loop = how.Loop;
  source.priority = ManagedPriority;
  // It begins anew: an earlier one that still fades out must not end it.
  std::erase_if(oneShotSources, [&](const OneShotParameters& earlier) { return earlier.source == &source; });
  OneShotParameters& sound = oneShotSources.emplace_back();
  sound.soundKey = key;
  sound.source = source;
  if (how.Automation) sound.volumeAutomation = *how.Automation;
  sound.volumeScale = how.VolumeScale;
  sound.timeScale = how.TimeScale;
  sound.startTimeCurve = clock.now;
  source.Play();
}

void OneShotManager::StopSound(const std::string& key, float fadeOutSeconds) {
  for (OneShotParameters& sound : oneShotSources) {
    if (sound.soundKey != key) continue;
    sound.forceFadeOut = true;
    sound.fadeOutDuration = fadeOutSeconds;
    sound.startTimeFadeOut = clock.now;
  }
}

float OneShotManager::VolumeOf(const OneShotParameters& sound) const {
  float level = 1;
  if (const Curve& curve = sound.volumeAutomation; !curve.keys.empty()) {
    const float time = static_cast<float>(clock.now - sound.startTimeCurve) / sound.timeScale;
    if (!curve.repeats && time > curve.Length() && curve.keys.back().value < Silence) return Over;
    level = curve.At(time);
  }
  const float volume = Clamp01(level * sound.volumeScale);
  if (!sound.forceFadeOut) return volume;
  const float passed = static_cast<float>(clock.now - sound.startTimeFadeOut);
  if (sound.fadeOutDuration <= 0.0001f || passed >= sound.fadeOutDuration) return Over;
  return volume * Clamp01(1 - passed / sound.fadeOutDuration);
}

void OneShotManager::FadeOutUpdate() {
  std::erase_if(oneShotSources, [this](const OneShotParameters& sound) {
    if (!sound.source) return true;
    const float volume = sound.source->IsPlaying() ? VolumeOf(sound) : Over;
    if (volume < 0) {
      sound.source->Stop();
      TakeOwn(*sound.source);  // else it would stay as silent as it has ended
    } else {
      sound.source->volume = volume;
    }
    return volume < 0;
  });
}

}  // namespace lumora
