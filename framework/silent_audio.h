#pragma once
#include <string>
#include <vector>

#include "framework/contracts/views.h"

namespace lumora {

// For tests: nobody hears it, but it remembers what was played.
struct SilentAudio : IAudioManager {
  std::vector<std::string> played;

  bool IsMusicEnabled() override { return true; }
  bool IsFxEnabled() override { return true; }
  void ChangeMusicVolumeAndSave(AudioVolume) override {}
  void ChangeFxVolumeAndSave(AudioVolume) override {}
  void FadeInMusic(const std::string&, std::optional<float>) override {}
  void FadeOutMusic(std::optional<float>) override {}
  void FadeInAmbient(const std::string&, std::optional<float>) override {}
  void FadeOutAmbient(std::optional<float>) override {}
  void PlaySound(const std::string& key) override { played.push_back(key); }
  void PlaySound(const std::string& key, const Play&) override { played.push_back(key); }
  void StopSound(const std::string&, float) override {}
  AudioManagerState GetState() override { return AudioManagerState::none; }
};

}  // namespace lumora
