#pragma once
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/geometry/curve.h"
#include "engine/sound/media.h"
#include "engine/time/routine.h"
#include "framework/contracts/views.h"

namespace lumora {

// Plays effects. All of its times are game time.
class OneShotManager {
 public:
  OneShotManager(const Clock& clock, float nextSoundDelay) : clock(clock), nextSoundDelay(nextSoundDelay) {}

  // False when the same effect has just begun.
  bool TryToBegin(const std::string& key);
  void PlaySound(AudioSource& source);
  // These can be faded out, and their volume may follow a curve.
  void PlaySound(const std::string& key, AudioSource& source, const IAudioManager::Play& how);
  void StopSound(const std::string& key, float fadeOutSeconds);
  void FadeOutUpdate();  // once a frame

 private:
  struct SourceParameters {
    float pitch = 1, volume = 1;
  };
  struct OneShotParameters {
    std::string soundKey;
    Ref<AudioSource> source;
    Curve volumeAutomation;  // without keys: none
    float volumeScale = 1, timeScale = 1;
    double startTimeCurve = 0;
    bool forceFadeOut = false;
    float fadeOutDuration = 0;
    double startTimeFadeOut = 0;
  };
  void TakeOwn(AudioSource& source);                     // its pitch and volume as the content set them
  float VolumeOf(const OneShotParameters& sound) const;  // below 0: it is over

  const Clock& clock;
  const float nextSoundDelay;
  std::unordered_map<std::string, SourceParameters> sources;  // as the content set them, by the names of their objects
  std::unordered_map<std::string, double> soundsStartTimes;
  std::vector<OneShotParameters> oneShotSources;
};

}  // namespace lumora
