#include "modules/tutorial_engine/end_conditions.h"

#include <algorithm>
#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/device/input.h"
#include "engine/objects/world.h"
#include "engine/services/signals.h"
#include "engine/widgets/pointer.h"
#include "framework/views/look_first.h"
#include "framework/views/ui_utils.h"
#include "modules/tutorial_engine/scene_paths.h"
#include "modules/tutorial_engine/tutorial_elements.h"
#include "modules/tutorial_engine/tutorial_steps.h"

namespace lumora {
namespace {

class AnyClickConditionChecker final : public BaseEndStepConditionChecker {
 public:
  explicit AnyClickConditionChecker(MapTutorialCanvas& canvas) : canvas(canvas) {}
  ~AnyClickConditionChecker() override { waiting.Stop(); }
  void StartHandling(Callback callback) override {
    waiting = canvas.GetWorld().routines.Run([&canvas = canvas, callback]() -> Routine {
      World& world = canvas.GetWorld();
      const Input& input = world.Use<Input>();
      do co_await NextFrame();
      while (!input.WentDown() || world.First<FirstLook>() || UIUtils::IsOnTestersWindow(world, input.Position()));
      world.Use<Ui>().Answer(callback);
    });
  }
  void Dispose() override { waiting.Stop(); }

 private:
  MapTutorialCanvas& canvas;
  Routines::Handle waiting;
};

class AnyButtonClickedConditionChecker final : public BaseEndStepConditionChecker {
 public:
  AnyButtonClickedConditionChecker(MapTutorialCanvas& canvas, std::vector<std::string> paths)
      : canvas(canvas), paths(std::move(paths)) {}
  void StartHandling(Callback callback) override {
    buttons.InitialCache(canvas.GetWorld(), paths);
    taps = canvas.OnClick.On([this, callback, &ui = canvas.GetWorld().Use<Ui>()](Vec2 position) {
      if (ClickedOnTargetObject(position)) ui.Answer(callback);  // the tap may have ended this
    });
  }
  void Dispose() override { taps.End(); }

 private:
  bool ClickedOnTargetObject(Vec2 position) {
    Ui& ui = canvas.GetWorld().Use<Ui>();
    const std::vector<UiHit> hits = ui.HitsAt(position);
    buttons.UpdateCacheIfSomeObjectsDoesNotExistAnymore(canvas.GetWorld());
    const std::vector<Object*> targets = buttons.SceneObjects();
    const auto hit =
        std::ranges::find_if(hits, [&](const UiHit& hit) { return std::ranges::count(targets, hit.object); });
    if (hit == hits.end()) return false;
    ui.Tap(*hit->object, position);
    return true;
  }

  MapTutorialCanvas& canvas;
  const std::vector<std::string> paths;
  FullNameSceneObjectsCache buttons;
  Subscription taps;
};

class WaitSignalConditionChecker final : public BaseEndStepConditionChecker {
 public:
  WaitSignalConditionChecker(std::shared_ptr<SignalBus> signalBus, std::string fullName)
      : signalBus(std::move(signalBus)), fullName(std::move(fullName)) {}
  void StartHandling(Callback callback) override {
    if (signalBus->IsDeclared(fullName)) {
      signals = signalBus->OnName(fullName, [callback] { Call(callback); });
    } else {
      ZemblaLogger::LogError("WaitSignalConditionChecker:: Can't find signal with name \"" + fullName + "\".");
      Call(callback);
    }
  }
  void Dispose() override { signals.End(); }
  bool WaitsUnseen() const override { return true; }

 private:
  const std::shared_ptr<SignalBus> signalBus;
  const std::string fullName;
  Subscription signals;
};

}  // namespace

std::unique_ptr<BaseEndStepConditionChecker> BaseEndStepConditionChecker::Make(
    const std::shared_ptr<BaseEndStepCondition>& condition, MapTutorialCanvas& canvas,
    const std::shared_ptr<SignalBus>& signalBus) {
  if (dynamic_cast<const AnyClickEndStepCondition*>(condition.get()))
    return std::make_unique<AnyClickConditionChecker>(canvas);
  if (const auto* click = dynamic_cast<const ClickOnAnyButtonCondition*>(condition.get()))
    return std::make_unique<AnyButtonClickedConditionChecker>(canvas, click->SceneObjectsToClick);
  if (const auto* signal = dynamic_cast<const WaitSignalCondition*>(condition.get()))
    return std::make_unique<WaitSignalConditionChecker>(signalBus, signal->SignalFullname);
  throw std::out_of_range("MapTutorialManager:: a step ends by no known kind of condition");
}

}  // namespace lumora
