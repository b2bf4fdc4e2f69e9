#pragma once
#include <memory>

#include "base/interface.h"

namespace lumora {

class GameInputController;
class LockManager;
class StoryProgress;
struct ICharacterAssetsService;
struct IServices;

// What nodes, executors and node managers work with. Every map scene that begins to play makes a new one.
struct IStoryService : Interface {
  virtual LockManager& GetLockManager() = 0;
  virtual StoryProgress& GetStoryProgress() = 0;
  virtual GameInputController* GetInputController() = 0;
  virtual float GetBehaviorIdleTime() = 0;  // seconds
  virtual IServices& GetAppServices() = 0;
  virtual ICharacterAssetsService* GetStoryAssetsService() = 0;
};

struct IStoryServiceInjectable : Interface {
  virtual void InjectServices(const std::shared_ptr<IStoryService>& service) = 0;
};

class StoryService : public IStoryService {
 public:
  // The services have their game configuration by now.
  StoryService(std::shared_ptr<GameInputController> input, std::shared_ptr<ICharacterAssetsService> characters,
               std::shared_ptr<IServices> services);
  ~StoryService() override;

  LockManager& GetLockManager() override { return *lockManager; }
  StoryProgress& GetStoryProgress() override { return *storyProgress; }
  GameInputController* GetInputController() override { return gameInputController.get(); }
  float GetBehaviorIdleTime() override { return behaviorIdleTime; }
  IServices& GetAppServices() override { return *appServices; }
  ICharacterAssetsService* GetStoryAssetsService() override { return chapterAssetsService.get(); }

 private:
  const std::shared_ptr<GameInputController> gameInputController;
  const std::shared_ptr<ICharacterAssetsService> chapterAssetsService;
  const std::shared_ptr<IServices> appServices;
  const std::unique_ptr<LockManager> lockManager;
  const std::unique_ptr<StoryProgress> storyProgress;
  float behaviorIdleTime = 0;
};

}  // namespace lumora
