#pragma once
#include <memory>

#include "engine/objects/object.h"

namespace lumora {

class CameraController;
struct IStoryService;

// Keeps in the story's progress where the player has moved the camera; where a mission moves it counts only at that
// mission's end. It outlives the maps, and has the profile saved when the player leaves the map or the game.
class CameraKeeper final : public Component {
 public:
  void Watch(std::shared_ptr<IStoryService> service);  // of a map that begins to play: its camera is put back first

  void LateUpdate() override;
  void Focus(bool hasFocus) override;
  void Quit() override { SaveIfMoved(); }

 private:
  void SaveIfMoved();

  std::shared_ptr<IStoryService> storyService;
  Ref<CameraController> camera;
  Vec3 position;
  float zoom = 0;
  bool hasMoved = false;
};

}  // namespace lumora
