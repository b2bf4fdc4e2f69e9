/*
 * Builds the story service from the input, character and application services it is given, and
 * creates its own lock manager and progress.
 */
#include "story/engine/story_service.h"

#include "story/engine/locks.h"
#include "story/engine/progress/story_progress.h"
#include "story/shell/config_service.h"
#include "story/shell/services.h"

namespace lumora {

StoryService::StoryService(std::shared_ptr<GameInputController> input,
                           std::shared_ptr<ICharacterAssetsService> characters, std::shared_ptr<IServices> services)
    : gameInputController(std::move(input)),
      chapterAssetsService(std::move(characters)),
      appServices(std::move(services)),
      lockManager(std::make_unique<LockManager>()),
      storyProgress(std::make_unique<StoryProgress>(appServices->PlayerProfile())) {
  // Without a game configuration at this moment, behaviorIdleTime keeps the value it had before.
  if (appServices->Config && appServices->Config->gameConfig)
    behaviorIdleTime = appServices->Config->gameConfig->behaviorIdleTimeout;
}

// Defined here, where LockManager and StoryProgress are complete types.
StoryService::~StoryService() = default;

}  // namespace lumora
