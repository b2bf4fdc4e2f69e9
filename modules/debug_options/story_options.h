#pragma once
#include "engine/objects/alive.h"
#include "modules/debug_options/options_group.h"

namespace lumora {

class CameraController;
class DialogView;
class MissionBaseNode;

// Starts any mission of the story. While the panel is open, the map neither zooms nor goes on with its dialogs.
class StoryOptions final : public OptionsGroup {
 public:
  void Initialize() override;

 private:
  void ReadChapters();
  void OfferMissions();
  void PlayMission();
  void TurnOffTutorial();
  void ClearApp();
  void HoldTheMap(bool hold);

  struct ChapterMissions {
    std::vector<std::string> names;
    std::vector<Ref<MissionBaseNode>> nodes;
  };
  std::vector<ChapterMissions> missions;  // of each chapter
  CategorySelection chapter, mission;

  Ref<CameraController> heldCamera;
  Ref<DialogView> heldDialog;
  float mouseZoomStep = 0;  // of the camera before it was held
  Subscription visibility;
};

}  // namespace lumora
