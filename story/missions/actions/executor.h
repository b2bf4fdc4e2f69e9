#pragma once
#include <memory>
#include <vector>

#include "engine/geometry/vec3int.h"
#include "engine/objects/alive.h"
#include "story/missions/actions/action_model.h"
#include "story/missions/story_service.h"

namespace lumora {

class Injector;
class MapObject;
class NpcView;

enum class ActionState { InProgress, Canceled, Completed };

// One run of one action. Its node may drop it at any time, so its callbacks hold a Ref to it.
class BaseExecutor : public Alive {
 public:
  virtual void Inject(Injector&) {}

  virtual ActionState GetActionState() const { return actionState; }
  virtual bool ActionRunning() const { return actionRunning; }  // from Execute() until Reset(), also when it has ended

  // Once a frame, with the seconds since its node started.
  virtual void Proccess(float timeline);
  virtual void Validate() {}  // before its first frame, when its mission was begun before: put the map in order
  virtual void Reset();
  virtual void TryResolveStuckConflict() = 0;
  virtual void SetStuckResolveData(bool tryResolveStuck, float delayCheckStuck);

 protected:
  // In the first frame after its delay.
  virtual void Execute() = 0;
  // In that frame and every later one, until this or a callback ends it with one of the next two.
  virtual void CheckOnComplete() {}
  virtual void OnComplete() { actionState = ActionState::Completed; }
  virtual void OnCancel() { actionState = ActionState::Canceled; }
  virtual void OnReset() {}  // undo what was done

  float triggerTime = 0, timeToStuck = 30;
  bool shouldCheckStuck = true;

 private:
  ActionState actionState = ActionState::InProgress;
  bool actionRunning = false;
};

// One that works with the story's service, and is ended by force when it takes too long.
class StoryExecutor : public BaseExecutor {
 public:
  void Proccess(float timeline) override;
  void TryResolveStuckConflict() override;  // logs; override it to bring about the action's end state

 protected:
  StoryExecutor(float delay, std::shared_ptr<IStoryService> service, TriggeredBy source);

  NpcView* GetNpcByName(const std::string& name) const;  // these two may be null
  MapObject* GetMapObject(const std::string& id) const;
  bool CheckPosition(Vec3 world, Vec3Int cell) const;  // lies in it
  bool CheckPosition(Vec3 world, Vec3 cell) const;     // within a hundredth of a cell

  const std::shared_ptr<IStoryService> storyService;
  const TriggeredBy triggeredBy;
  bool wasStuck = false;
};

// Base of the executor of one kind of model:
//
//   struct WaveExecutor : ExecutorOf<WaveActionModel> {
//     using ExecutorOf::ExecutorOf;
//     void Execute() override { ...actionModel.NpcName... }
//   };
template <class T>
class ExecutorOf : public StoryExecutor {
 public:
  using Model = T;
  ExecutorOf(T model, std::shared_ptr<IStoryService> service, TriggeredBy source = TriggeredBy::Mission)
      : StoryExecutor(model.Timeline, std::move(service), source), actionModel(std::move(model)) {}

 protected:
  T actionModel;
};

// Several that run as one, each with its own delay. It is as far as its main one; without one, as the first that is
// not completed.
class ExecutorContainer : public BaseExecutor {
 public:
  explicit ExecutorContainer(std::vector<std::shared_ptr<BaseExecutor>> executors) : executors(std::move(executors)) {}
  void SetMainExecutor(std::shared_ptr<BaseExecutor> executor) { mainExecutor = std::move(executor); }
  void Inject(Injector& needs) override {
    for (const auto& executor : executors) executor->Inject(needs);
  }

  ActionState GetActionState() const override;
  bool ActionRunning() const override;
  void Proccess(float timeline) override;
  void Reset() override;
  void TryResolveStuckConflict() override;
  void SetStuckResolveData(bool tryResolveStuck, float delayCheckStuck) override;

 private:
  void Execute() override {}

  const std::vector<std::shared_ptr<BaseExecutor>> executors;
  std::shared_ptr<BaseExecutor> mainExecutor;
};

}  // namespace lumora
