#include "ui/audio/sound_manager.h"

#include "base/ordered_map.h"
#include "base/zembla_logger.h"
#include "engine/objects/world.h"

namespace lumora {

void SoundManager::Inject(Injector& needs) {
  needs(world);
  needs(playerProfileManager);
  needs(settings);
  needs.All(soundContainers);
  music.emplace(world->clock, settings);
  ambient.emplace(world->clock, settings);
  oneShot.emplace(world->clock, settings->PlaySameSoundDelay);
  leaving = world->focusChanged.On(
      [this](bool focused) { ChangeAllAudioVolume(focused ? AudioVolume::Enabled : AudioVolume::Disabled); });
  Validate();
}

// A key means one sound in the whole game.
void SoundManager::Validate() const {
  OrderedMap<std::string, std::vector<std::string>> places;
  for (const auto& container : soundContainers) {
    OrderedMap<std::string, int> counts;
    for (const KeyToSource& sound : container->sounds) ++counts[sound.Key];
    for (const auto& [key, count] : counts) {
      places[key].push_back(container->Owner().name);
      if (count > 1)
        ZemblaLogger::LogError("Container {0} has duplicated keys: {1} amount: {2}",
                               {container->Owner().name, key, std::to_string(count)});
    }
  }
  for (const auto& [key, containers] : places) {
    if (containers.size() < 2) continue;
    std::string names;
    for (const std::string& name : containers) names += name + ", ";
    ZemblaLogger::LogError("Containers: " + names + " has the same KEY " + key);
  }
}

AudioSource* SoundManager::GetAudioSource(const std::string& key) const {
  for (const auto& container : soundContainers)
    if (AudioSource* const source = container->GetAudioSource(key)) return source;
  return nullptr;
}

// --- switches

std::shared_ptr<AudioPlayerProfile> SoundManager::AudioProfile() const {
  return playerProfileManager->GetOrEmpty<AudioPlayerProfile>();
}

void SoundManager::MoveMixer(const std::shared_ptr<MixerSnapshot>& snapshot, float seconds) {
  if (snapshot) world->Use<Sound>().MoveTo(*snapshot, seconds);
}

void SoundManager::SwitchMusic(AudioVolume volume) {
  MoveMixer(volume == AudioVolume::Enabled ? settings->MusicOn : settings->MusicOff, settings->MusicTransitionDuration);
}
void SoundManager::SwitchFx(AudioVolume volume) {
  MoveMixer(volume == AudioVolume::Enabled ? settings->FxOn : settings->FxOff, settings->FxTransitionDuration);
}

void SoundManager::RestoreSwitches() {
  SwitchFx(AudioProfile()->FXVolume);
  SwitchMusic(AudioProfile()->MusicVolume);
}

void SoundManager::ChangeMusicVolumeAndSave(AudioVolume volume) {
  SwitchMusic(volume);
  AudioProfile()->MusicVolume = volume;
  playerProfileManager->Save();
}

void SoundManager::ChangeFxVolumeAndSave(AudioVolume volume) {
  SwitchFx(volume);
  AudioProfile()->FXVolume = volume;
  playerProfileManager->Save();
}

void SoundManager::ChangeAllAudioVolume(AudioVolume volume) {
  MoveMixer(volume == AudioVolume::Enabled ? settings->AudioOn : settings->AudioOff, settings->AudioTransitionDuration);
}

// --- tracks

void SoundManager::FadeInMusic(const std::string& key, std::optional<float> seconds) {
  music->FadeIn(GetAudioSource(key), key, seconds);
}

void SoundManager::FadeInAmbient(const std::string& key, std::optional<float> seconds) {
  ambient->FadeIn(GetAudioSource(key), key, seconds);
}

AudioManagerState SoundManager::GetState() {
  return music->IsFadingOutCurrentSound() || ambient->IsFadingOutCurrentSound() ? AudioManagerState::fadeOut
                                                                                : AudioManagerState::none;
}

void SoundManager::SaveDefaultMusic(const std::string& key) {
  Save(&AudioPlayerProfile::MapMusic, key, "music", "music");
}
void SoundManager::SaveDefaultAmbientSound(const std::string& key) {
  Save(&AudioPlayerProfile::MapAmbientSound, key, "ambient", "ambient sound");
}
void SoundManager::Save(std::string AudioPlayerProfile::*track, const std::string& key, const std::string& kind,
                        const std::string& what) {
  if (key.empty()) return;
  if (!GetAudioSource(key))
    return ZemblaLogger::LogError("Can't find " + kind + " audio source for key " + key + " default " + what +
                                  " will not be saved");
  (*AudioProfile()).*track = key;
  playerProfileManager->Save();
}

// --- effects

void SoundManager::PlaySound(const std::string& key) {
  if (!oneShot->TryToBegin(key)) return;
  AudioSource* const source = GetAudioSource(key);
  if (!source) return ZemblaLogger::LogError("Can't find audio source for key " + key);
  oneShot->PlaySound(*source);
}

void SoundManager::PlaySound(const std::string& key, const Play& how) {
  AudioSource* const source = GetAudioSource(key);
  if (!source) return ZemblaLogger::LogError("Can't find audio source for key " + key);
  oneShot->PlaySound(key, *source, how);
}

void SoundManager::StopSound(const std::string& key, float fadeOutSeconds) {
  oneShot->StopSound(key, fadeOutSeconds < 0 ? settings->OneShotNodeFadeOutDuration : fadeOutSeconds);
}

void SoundManager::LateTick() {
  music->CrossFadeUpdate();
  ambient->CrossFadeUpdate();
  oneShot->FadeOutUpdate();
}

}  // namespace lumora
