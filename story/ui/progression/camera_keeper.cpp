#include "story/ui/progression/camera_keeper.h"

#include <utility>

#include "story/groundwork/services.h"
#include "story/map/camera/camera_manager.h"
#include "story/missions/progress/story_progress.h"
#include "story/missions/story_service.h"

namespace lumora {

void CameraKeeper::Watch(std::shared_ptr<IStoryService> service) {
  storyService = std::move(service);
  const IServices& services = storyService->GetAppServices();
  storyService->GetStoryProgress().LoadCamera(services.GetCurrentSceneName(), services.Camera.get());
  camera = services.Camera->Controller();
  position = services.Camera->GetCameraPosition();
  zoom = services.Camera->GetCameraOrthographicSize();
}

void CameraKeeper::LateUpdate() {
  if (!camera) return SaveIfMoved();
  // A mission has it, even while the player looks around between two answers.
  if (!camera->UseCameraBounds || storyService->GetStoryProgress().HoldsChanges()) return;
  const IServices& services = storyService->GetAppServices();
  const Vec3 positionNow = services.Camera->GetCameraPosition();
  const float zoomNow = services.Camera->GetCameraOrthographicSize();
  if (positionNow == position && zoomNow == zoom) return;
  position = positionNow;
  zoom = zoomNow;
  hasMoved = true;
  storyService->GetStoryProgress().SaveCamera(services.GetCurrentSceneName(), services.Camera.get());
}

void CameraKeeper::Focus(bool hasFocus) {
  if (!hasFocus) SaveIfMoved();
}

void CameraKeeper::SaveIfMoved() {
  if (std::exchange(hasMoved, false)) storyService->GetStoryProgress().Save();
}

}  // namespace lumora
