#pragma once
#include <memory>
#include <string>

#include "framework/contracts/customization.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/services.h"
#include "framework/contracts/story.h"
#include "ui/audio/sound_manager.h"

namespace lumora {

// Chooses the music as the game moves between the map, levels and mini-games. A track that is chosen when a loading
// screen comes up begins when that is over.
class SoundSignalsInstaller {
 public:
  static void Install(Container& module);
  void Inject(Injector& needs);

 private:
  void OnMissionReady(const OnAssetsForMissionLoadedSignal&);
  void OnFirstPopupClosed(const OnPreloaderCompletePopupClosedSignal&);
  void OnSdkReady(const OnQVSDKInitCompletedSignal&);
  void OnLoaded(const OnLoadingCompleteSignal&);
  void OnLevelStarts(const LevelStartRequestSignal&);
  void OnLevelRefused(const OnLevelStartRefusedSignal&);
  void OnMiniGameStarts(const LoadMiniGameSceneSignal& signal);
  void OnLevelExit(const GameFieldExitFlowParametrizedSignal&) { GoToMap(); }
  void OnMiniGameExit(const ExitMiniGameSceneSignal&) { GoToMap(); }
  void OnDefaultsChanged(const SetDefaultMusicSignal& signal);
  void OnLevelFailed(const OnLevelFailedSignal&) { ChangeTo("GamePlayFailure"); }
  void OnLevelContinues(const OnLevelContinueAfterOOMSignal&) { ChangeTo("GamePlay"); }
  void OnBoardAnimation(const OnZudaDerAnimationViewResultSignal& signal);

  std::string MapMusic() const;  // what the story chose, or else the usual track
  std::string MapAmbientSound() const;
  void BeginMusic();  // the first time
  void Leave(const std::string& next);
  void GoToMap();
  void ChangeTo(const std::string& key);

  std::shared_ptr<World> world;
  std::shared_ptr<SoundManager> soundManager;
  std::shared_ptr<DefaultTracks> defaultTracks;
  std::string nextTrack, nextAmbientSound;
  bool musicHasBegun = false, ambientHasBegun = false;
  bool isAway = false;  // from the map
  long refusedIn = -1;  // this frame
};

}  // namespace lumora
