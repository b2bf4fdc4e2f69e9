#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/contracts/inventory.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/services.h"
#include "framework/contracts/story.h"
#include "modules/tutorial_engine/tutorial_triggers.h"

// When the story's tutorials start.
namespace lumora {

// The tutorials that triggers ask for by name.
namespace TutorialsIds {
inline constexpr const char *Region_01_Tutorial_01 = "Region_01_Tutorial_01",
                            *Region_01_Tutorial_02 = "Region_01_Tutorial_02",
                            *Region_01_Tutorial_03 = "Region_01_Tutorial_03",
                            *Region_01_Tutorial_04 = "Region_01_Tutorial_04",
                            *Region_01_Tutorial_05 = "Region_01_Tutorial_05",
                            *Region_01_RelicTrails_Tutorial_01 = "Region_01_RelicTrails_Tutorial_01",
                            *Region_01_Tutorial_06 = "Region_01_Tutorial_06";
}

std::vector<std::string> TutorialsOfTriggers();  // all that any trigger may ask for

// What the triggers ask about.
class TutorialFacts {
 public:
  void Inject(Injector& needs) { needs(container); }

  std::optional<TaskStatus> StatusOf(const std::string& chapter, const std::string& task) const;  // none is known
  bool IsOpen(const std::string& chapter, const std::string& task) const;
  bool IsJustCompleted(const std::string& chapter, const std::string& task) const;
  int AmountOf(const Guid& item) const;
  IMapTutorialsManager& Tutorials() const { return *container->Get<IMapTutorialsManager>(); }
  // He has learnt to win a star, but neither learnt to spend it on the hearth nor done so. Without one he learns the
  // first again.
  bool LearnsToSpendStar() const;

 private:
  std::shared_ptr<Container> container;
};

template <class Signal>
class StoryTrigger : public BaseTutorialTrigger<Signal> {
 public:
  virtual void Inject(Injector& needs) { facts.Inject(needs); }

 protected:
  TutorialFacts facts;
};

class NewTaskPlusOutOfMagGlass final : public StoryTrigger<OnTasksManagerUpdateSignal> {
 public:
  std::string OnSignalRaised(const OnTasksManagerUpdateSignal&) override;
  std::vector<std::string> Answers() const override { return {"NewTaskPlusOutOfMagGlass"}; }
};
class TasksListPlusBasicChoiseTrigger final : public StoryTrigger<OnTasksManagerUpdateSignal> {
 public:
  std::string OnSignalRaised(const OnTasksManagerUpdateSignal&) override;
  std::vector<std::string> Answers() const override { return {"TasksListPlusBasicChoise"}; }
};

// What a task leads to. Of several lines the first that fits counts.
struct TaskTutorial {
  std::string RegionName, MissionName, TutorialKey;
  std::function<bool(const TutorialFacts&)> CustomCondition = {};
  bool Allows(const TutorialFacts& facts) const { return !CustomCondition || CustomCondition(facts); }
};
struct TaskTutorials {
  std::string RegionName, MissionName;
  std::vector<std::string> TutorialKeys;
  std::function<bool(const TutorialFacts&)> CustomCondition = {};
};

class BeforeMissionTutorial final : public StoryTrigger<OnTasksManagerUpdateSignal> {
 public:
  std::string OnSignalRaised(const OnTasksManagerUpdateSignal&) override;
  std::vector<std::string> Answers() const override;

 private:
  static const std::vector<TaskTutorial>& Entries();
};

class AfterMissionTutorial final : public StoryTrigger<OnTasksManagerUpdateSignal> {
 public:
  std::string OnSignalRaised(const OnTasksManagerUpdateSignal&) override;
  std::vector<std::string> Answers() const override;

 private:
  static const std::vector<TaskTutorial>& Entries();
};

// Several tutorials after one mission, one after the other. Unused in this game.
class AfterMissionTutorialChain final : public StoryTrigger<OnMissionNodeCompletedSignal> {
 public:
  explicit AfterMissionTutorialChain(std::vector<TaskTutorials> entries = {}) : entries(std::move(entries)) {}
  std::string OnSignalRaised(const OnMissionNodeCompletedSignal&) override;
  std::vector<std::string> Answers() const override;

 private:
  const std::vector<TaskTutorials> entries;
};

class AfterReturnToMapFromGameplay final : public StoryTrigger<OnLoadingCompleteSignal> {
 public:
  std::string OnSignalRaised(const OnLoadingCompleteSignal& signal) override;
  std::vector<std::string> Answers() const override;
};

class ChestTutorial final : public StoryTrigger<OnTasksManagerUpdateSignal> {
 public:
  void Inject(Injector& needs) override;
  std::string OnSignalRaised(const OnTasksManagerUpdateSignal&) override;
  std::vector<std::string> Answers() const override { return {"ChestTutorial"}; }

 private:
  std::shared_ptr<IChestsManager> chests;
};

}  // namespace lumora
