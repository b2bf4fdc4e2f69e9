/*
 * Answers the audio interface without playing or keeping anything: music and effects are reported
 * as off, and requests to fade, play or stop are dropped.
 */
#pragma once
#include <string>

#include "framework/contracts/views.h"

namespace lumora {

// What a game without the audio module plays, and tests.
struct SilentAudio : IAudioManager {
  bool IsMusicEnabled() override { return false; }
  bool IsFxEnabled() override { return false; }
  // Nothing is saved here in spite of the name, so IsMusicEnabled still says false afterwards.
  void ChangeMusicVolumeAndSave(AudioVolume) override {}
  void ChangeFxVolumeAndSave(AudioVolume) override {}
  void FadeInMusic(const std::string&, std::optional<float>) override {}
  void FadeOutMusic(std::optional<float>) override {}
  void FadeInAmbient(const std::string&, std::optional<float>) override {}
  void FadeOutAmbient(std::optional<float>) override {}
  void PlaySound(const std::string&) override {}
  void PlaySound(const std::string&, const Play&) override {}
  void StopSound(const std::string&, float) override {}
  // Stays none even after a request to play, so no caller can wait here for another state.
  AudioManagerState GetState() override { return AudioManagerState::none; }
};

}  // namespace lumora
