#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/contracts/inventory.h"
#include "framework/contracts/services.h"
#include "framework/contracts/story.h"
#include "modules/map_tutorials/story_triggers.h"

// When the season's tutorial starts: as soon as its first tier can be claimed and the player sees the map.
namespace lumora {

template <class T>
class BaseRelicTrailsTutorialTrigger : public BaseTutorialTrigger<T> {
 public:
  void Inject(Injector& needs) {
    needs(project);
    needs(signalBus);
    needs(missions);
  }
  void OnPreloaderFinished() override {
    season = project->Get<IRelicTrailsManager>();
    On<OnPreloaderCompletePopupClosedSignal>([this](auto&) { isGameStarted = true; });
  }
  std::string OnSignalRaised(const T& signal) override {
    return season && SignalCondition(signal) && season->IsTutorialCondition()
               ? TutorialsIds::Region_01_RelicTrails_Tutorial_01
               : "";
  }
  std::vector<std::string> Answers() const override { return {TutorialsIds::Region_01_RelicTrails_Tutorial_01}; }

 protected:
  virtual bool SignalCondition(const T&) { return isGameStarted && !missions->Running(); }
  template <class Signal, class F>
  void On(F handler) {
    listening.push_back(signalBus->On<Signal>(std::move(handler)));
  }
  bool isGameStarted = false;

 private:
  std::shared_ptr<Container> project;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IMissions> missions;
  std::shared_ptr<IRelicTrailsManager> season;
  std::vector<Subscription> listening;
};

class AfterDataChangedRelicTrailsTutorialTrigger final
    : public BaseRelicTrailsTutorialTrigger<OnRelicTrailsDataUpdateSignal> {
 public:
  void OnPreloaderFinished() override;

 private:
  bool SignalCondition(const OnRelicTrailsDataUpdateSignal& signal) override {
    return onMapState && BaseRelicTrailsTutorialTrigger::SignalCondition(signal);
  }
  bool onMapState = true;
};

struct AfterAnyMissionRelicTrailsTutorialTrigger final : BaseRelicTrailsTutorialTrigger<OnMissionCompletedSignal> {};

class AfterLoadingRelicTrailsTutorialTrigger final : public BaseRelicTrailsTutorialTrigger<OnLoadingCompleteSignal> {
  bool SignalCondition(const OnLoadingCompleteSignal& signal) override {
    return isGameStarted && signal.LoadingContextEntity.LoadingReason == LoadingContextEntity::DIRECTION_TO_MAP;
  }
};

class GameLoadedRelicTrailsTutorialTrigger final
    : public BaseRelicTrailsTutorialTrigger<OnPreloaderCompletePopupClosedSignal> {
  bool SignalCondition(const OnPreloaderCompletePopupClosedSignal&) override { return true; }
};

}  // namespace lumora
