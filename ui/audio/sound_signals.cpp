#include "ui/audio/sound_signals.h"

#include "engine/objects/world.h"
#include "framework/module_frame/bindings.h"

namespace lumora {

void SoundSignalsInstaller::Install(Container& module) {
  using Self = SoundSignalsInstaller;
  module.Bind<Self>().ToSelf().Single();
  Handle(module, &Self::OnMissionReady);
  Handle(module, &Self::OnFirstPopupClosed);
  Handle(module, &Self::OnSdkReady);
  Handle(module, &Self::OnLoaded);
  Handle(module, &Self::OnLevelStarts);
  Handle(module, &Self::OnLevelRefused);
  Handle(module, &Self::OnMiniGameStarts);
  Handle(module, &Self::OnLevelExit);
  Handle(module, &Self::OnMiniGameExit);
  Handle(module, &Self::OnDefaultsChanged);
  Handle(module, &Self::OnLevelFailed);
  Handle(module, &Self::OnLevelContinues);
  Handle(module, &Self::OnBoardAnimation);
}

void SoundSignalsInstaller::Inject(Injector& needs) {
  needs(world);
  needs(soundManager);
  needs(defaultTracks);
}

std::string SoundSignalsInstaller::MapMusic() const {
  const std::string chosen = soundManager->AudioProfile()->MapMusic;
  return chosen.empty() ? defaultTracks->DefaultMusicKey : chosen;
}
std::string SoundSignalsInstaller::MapAmbientSound() const {
  const std::string chosen = soundManager->AudioProfile()->MapAmbientSound;
  return chosen.empty() ? defaultTracks->DefaultAmbientMusicKey : chosen;
}

void SoundSignalsInstaller::OnMissionReady(const OnAssetsForMissionLoadedSignal&) {
  if (isAway) GoToMap();  // a tester's mission has begun in the middle of a level
  BeginMusic();
}

void SoundSignalsInstaller::BeginMusic() {
  if (std::exchange(musicHasBegun, true)) return;
  if (const std::string track = MapMusic(); !track.empty()) soundManager->FadeInMusic(track, {});
}

void SoundSignalsInstaller::OnFirstPopupClosed(const OnPreloaderCompletePopupClosedSignal&) {
  BeginMusic();  // no story has begun it in a game without one
  if (std::exchange(ambientHasBegun, true)) return;
  if (const std::string track = MapAmbientSound(); !track.empty()) soundManager->FadeInAmbient(track, {});
}

void SoundSignalsInstaller::OnSdkReady(const OnQVSDKInitCompletedSignal&) {
  soundManager->RestoreSwitches();
  nextTrack = MapMusic();
}

void SoundSignalsInstaller::OnLoaded(const OnLoadingCompleteSignal&) {
  if (!nextTrack.empty()) soundManager->FadeInMusic(nextTrack, {});
  if (!nextAmbientSound.empty()) soundManager->FadeInAmbient(nextAmbientSound, {});
}

void SoundSignalsInstaller::Leave(const std::string& next) {
  soundManager->FadeOutMusic({});
  soundManager->FadeOutAmbient({});
  nextTrack = next;
  isAway = true;
}

// Who refuses a level has often heard the request first. By now the player may be on his way back to the map.
void SoundSignalsInstaller::OnLevelStarts(const LevelStartRequestSignal&) {
  if (refusedIn != world->clock.frame) Leave("GamePlay");
}

void SoundSignalsInstaller::OnLevelRefused(const OnLevelStartRefusedSignal&) { refusedIn = world->clock.frame; }

void SoundSignalsInstaller::OnMiniGameStarts(const LoadMiniGameSceneSignal& signal) {
  Leave(signal.MiniGameInfo ? signal.MiniGameInfo->GamePlayMusic() : "");
}

void SoundSignalsInstaller::GoToMap() {
  Leave(MapMusic());
  isAway = false;
  nextAmbientSound = MapAmbientSound();
}

void SoundSignalsInstaller::OnDefaultsChanged(const SetDefaultMusicSignal& signal) {
  const std::string music = MapMusic(), ambientSound = MapAmbientSound();
  soundManager->SaveDefaultMusic(signal.DefaultMusicKey);
  soundManager->SaveDefaultAmbientSound(signal.DefaultAmbientSoundKey);
  if (isAway) return;  // the story may go on to its next mission meanwhile; the map will play them
  nextTrack = signal.DefaultMusicKey;
  nextAmbientSound = signal.DefaultAmbientSoundKey;
  // Another chapter may begin without a loading screen, on a map that a mini-game has led back to.
  if (MapMusic() != music) soundManager->FadeInMusic(MapMusic(), {});
  if (MapAmbientSound() != ambientSound) soundManager->FadeInAmbient(MapAmbientSound(), {});
}

void SoundSignalsInstaller::ChangeTo(const std::string& key) {
  soundManager->FadeOutMusic({});
  soundManager->FadeInMusic(key, {});
}

void SoundSignalsInstaller::OnBoardAnimation(const OnZudaDerAnimationViewResultSignal& signal) {
  ChangeTo(ShortName(signal.AnimationType) == "PlayVictoryAnimation" ? "GamePlaySuccess" : "GamePlayOutOfMoves");
}

}  // namespace lumora
