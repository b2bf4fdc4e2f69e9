#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/event.h"
#include "engine/services/container.h"
#include "framework/contracts/views.h"
#include "ui/audio/audio_player_profile.h"
#include "ui/audio/crossfade_manager.h"
#include "ui/audio/one_shot_manager.h"

namespace lumora {

// Plays what the sound containers hold, by key: of several containers with a key the first one answers.
class SoundManager : public IAudioManager, public ILateTickable {
 public:
  void Inject(Injector& needs);

  bool IsMusicEnabled() override { return AudioProfile()->MusicVolume == AudioVolume::Enabled; }
  bool IsFxEnabled() override { return AudioProfile()->FXVolume == AudioVolume::Enabled; }
  void ChangeMusicVolumeAndSave(AudioVolume volume) override;
  void ChangeFxVolumeAndSave(AudioVolume volume) override;
  void ChangeAllAudioVolume(AudioVolume volume);
  void RestoreSwitches();  // as the player has left them

  void FadeInMusic(const std::string& key, std::optional<float> seconds) override;
  void FadeOutMusic(std::optional<float> seconds) override { music->FadeOut(seconds); }
  void FadeInAmbient(const std::string& key, std::optional<float> seconds) override;
  void FadeOutAmbient(std::optional<float> seconds) override { ambient->FadeOut(seconds); }
  AudioManagerState GetState() override;

  void PlaySound(const std::string& key) override;
  void PlaySound(const std::string& key, const Play& how) override;
  void StopSound(const std::string& key, float fadeOutSeconds) override;  // below 0: the usual time

  // What plays on the map from now on, after a restart of the game too.
  void SaveDefaultMusic(const std::string& key);
  void SaveDefaultAmbientSound(const std::string& key);
  std::shared_ptr<AudioPlayerProfile> AudioProfile() const;

  void LateTick() override;

 private:
  AudioSource* GetAudioSource(const std::string& key) const;
  void MoveMixer(const std::shared_ptr<MixerSnapshot>& snapshot, float seconds);
  void SwitchMusic(AudioVolume volume);
  void SwitchFx(AudioVolume volume);
  void Save(std::string AudioPlayerProfile::*track, const std::string& key, const std::string& kind,
            const std::string& what);
  void Validate() const;

  std::shared_ptr<World> world;
  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
  std::vector<std::shared_ptr<SoundContainer>> soundContainers;
  std::shared_ptr<SoundTransitionSettings> settings;
  std::optional<CrossfadeManager> music, ambient;
  std::optional<OneShotManager> oneShot;
  Subscription leaving;
};

}  // namespace lumora
