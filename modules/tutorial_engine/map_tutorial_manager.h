#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/contracts/levels.h"
#include "framework/contracts/services.h"
#include "framework/profile/merge_lists.h"
#include "modules/tutorial_engine/end_conditions.h"
#include "modules/tutorial_engine/map_watch.h"
#include "modules/tutorial_engine/scene_paths.h"
#include "modules/tutorial_engine/tutorial_elements.h"
#include "modules/tutorial_engine/tutorial_steps.h"

namespace lumora {

class Container;

struct TutorialProgressPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<TutorialProgressPlayerProfile> FullName =
      "Zembla.Modules.GameEvents.View.WithLevels.Entities.TutorialProgressPlayerProfile";
  std::vector<std::string> CompletedTutorials;

  void Describe(Fields& fields) override { fields("CompletedTutorials", CompletedTutorials); }
  bool Merge(const BasePlayerProfile& other) override {
    return MergeLists(CompletedTutorials, dynamic_cast<const TutorialProgressPlayerProfile&>(other).CompletedTutorials);
  }
};

// Plays one tutorial at a time over the map, step by step. A step blocks the screen only while it can be done and all
// that it points at shows, for which the camera sees: else its elements go, and the player's taps are his own until
// then. One that cannot be done for good ends.
class MapTutorialManager final : public IMapTutorialsManager {
 public:
  enum class TutorialState { None, Playing, WaitForEndStepCondition };
  static constexpr double Patience = 5;  // seconds in which the map rests and the target is missing

  void Inject(Injector& needs);

  bool TutorialInPlaying() override { return state != TutorialState::None; }
  void TryToShowTutorial(const std::string& id) override;
  bool RestartCurrentTutorial() override;
  bool StopCurrentTutorial() override;
  void SetTutorialEnable(bool enable) override { isEnabled = enable; }
  bool IsTutorialCompleted(const std::string& id) override;
  void ClearTutorialProgress(const std::string& id) override;

 private:
  void InternalShowCurrentTutorial();
  void PlayCurrentStep();
  void OnFrame();
  void ShowOrWait(StepState can);
  void PlayCurrentStepInternal();
  void OnOpeningStepFinished();
  void HideStep();
  void EndStep();
  void SaveCompletedTutorial();
  void DestroyCanvasAndResetState();

  Callback InvokeAfterAll(Callback callback);
  void OnCanvasClicked(Vec2 position);
  void TrackPositions();
  void Block(bool blocks);
  const MapTutorialStep& CurrentStep() const { return currentTutorial->Steps[currentStepIndex]; }
  template <class Work>
  void Guard(Work work);  // whatever is wrong with a step stops the tutorial

  std::shared_ptr<Container> container;
  std::shared_ptr<World> world;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IPlayerProfileManager> profile;
  std::shared_ptr<MapWatch> map;

  bool isEnabled = true;
  TutorialState state = TutorialState::None;
  std::shared_ptr<MapTutorial> currentTutorial;
  size_t currentStepIndex = 0;
  long stepNumber = 0;  // of all that were ever shown: late callbacks belong to another one
  Ref<MapTutorialCanvas> canvas;
  std::vector<Ref<MapTutorialBehaviourElement>> instantiatedElements;
  std::unique_ptr<BaseEndStepConditionChecker> endStepHandler;
  FullNameSceneObjectsCache buttonsAvailableForClick;
  std::vector<Subscription> canvasEvents;

  bool isShown = false;  // the step's elements are there, or on their way
  bool isEnding = false;
  bool isHandling = false;  // the step's end condition is waited for
  double showsFrom = 0, missingFor = 0;
  struct View {
    Vec3 camera;
    Vec2 screen;
    float orthographicSize = 0;
    bool operator==(const View&) const = default;
  };
  View lastView;
};

}  // namespace lumora
