#pragma once
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string_view>
#include <vector>

#include "engine/objects/object.h"
#include "puzzle/core/events/stepping_executor.h"

namespace lumora {

class IDebuggerWindow {
 public:
  virtual ~IDebuggerWindow() = default;
  virtual void DoRepaint() = 0;
};

struct EventColorPair {
  const puzzle::GameBoardBaseEvent* Event;
  lumora::Color Color;
};

// What the debugger rests at.
struct StepInfo {
  enum class Kind { EarliestEvents, NewEventsToCurrentTime, NewEventsAfterProcessingComponent, ProcessComponent };
  Kind kind;
  std::vector<EventColorPair> EventsToDraw;            // of ProcessComponent: the one that is about to be handled
  const puzzle::Component* HolderComponent = nullptr;  // and who will
};

// Steps through the passes of a puzzle core as a window tells it, and keeps for that window what there is to see. The
// window gives it to Match3Core::Debug, and sees to CanProcessComponent and EndTurn.
class Match3Debugger final : public puzzle::IMatch3Debugger {
 public:
  using ComponentClasses = std::set<const puzzle::ComponentClass*>;

  // Passes that rest run as routines of the keeper.
  Match3Debugger(Component& keeper, IDebuggerWindow& editorWindow, ComponentClasses disabledTypes = {})
      : DisabledComponents(std::move(disabledTypes)), keeper(keeper), editorWindow(editorWindow) {}

  // --- for the window
  void StartDebug() { debugMode = true; }
  void Play();         // ends the debug mode
  void StepForward();  // to the next rest
  void StepOut();      // to the end of the pass

  bool DebugMode() const { return debugMode; }
  bool IsPaused() const { return wait && !wait->Stop; }
  int Time() const { return time; }  // milliseconds since the pass began
  const std::optional<StepInfo>& CurrentStep() const { return currentStep; }
  std::span<const puzzle::ViewResult* const> GetViewResults() const;  // of the pass so far

  std::vector<EventColorPair> AllEvents;  // by their time; they get their colours anew at each step
  std::map<const puzzle::Match3Slot*, std::vector<EventColorPair>> SlotEvents;
  ComponentClasses DisabledComponents;

  bool CanProcessComponent(const puzzle::Component& component) const override;
  void EndTurn() override;

  // --- for the executor
  void EarliestEvents(Events all, Events earliest) override;
  void Process(const puzzle::Component& component, const puzzle::GameBoardBaseEvent& event) override;
  void SetViewResults(const puzzle::GameBoardResults& results) override { viewResults = &results; }
  void NewEventsAfterProcessingComponent(Events all) override;
  void NewEventsToCurrentTime(Events all, Events taken) override;
  std::shared_ptr<const puzzle::Wait> Next() override;
  void Run(Steps steps, std::function<void()> done) override;

 private:
  void Colour(Events all);
  std::vector<EventColorPair> PairsOf(Events events) const;

  Ref<Component> keeper;
  IDebuggerWindow& editorWindow;
  bool debugMode = false, stepOut = false;
  int time = 0;
  std::optional<StepInfo> currentStep;
  const puzzle::GameBoardResults* viewResults = nullptr;
  std::shared_ptr<puzzle::Wait> wait;
};

// The names of the events that a class of components handles, as its Describe tells them.
struct EventDependencyFinder {
  static std::set<std::string_view> GetEventsUsedByComponent(const puzzle::ComponentClass& type);
  static std::set<std::string_view> GetEventsUsedByComponent(std::string_view fullName);  // throws for an unknown one
};

}  // namespace lumora
