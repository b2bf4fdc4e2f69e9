#include "story/missions/story_service.h"

#include "story/groundwork/config_service.h"
#include "story/groundwork/services.h"
#include "story/missions/locks.h"
#include "story/missions/progress/story_progress.h"

namespace lumora {

StoryService::StoryService(std::shared_ptr<GameInputController> input,
                           std::shared_ptr<ICharacterAssetsService> characters, std::shared_ptr<IServices> services)
    : gameInputController(std::move(input)),
      chapterAssetsService(std::move(characters)),
      appServices(std::move(services)),
      lockManager(std::make_unique<LockManager>()),
      storyProgress(std::make_unique<StoryProgress>(appServices->PlayerProfile())) {
  if (appServices->Config && appServices->Config->gameConfig)
    behaviorIdleTime = appServices->Config->gameConfig->behaviorIdleTimeout;
}

StoryService::~StoryService() = default;

}  // namespace lumora
