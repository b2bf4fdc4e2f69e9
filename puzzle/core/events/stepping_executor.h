#pragma once

#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "puzzle/core/events/executor.h"

namespace lumora::puzzle {

// A rest between two steps. It lasts until somebody sets Stop.
struct Wait {
  bool Stop = false;
};

// Is told every step of a pass, and says when the next one may follow. What it is shown is valid until the next pass.
class IMatch3Debugger {
 public:
  using Events = std::span<const GameBoardBaseEvent* const>;
  // Works until it has to rest; answers false when its work is done.
  using Steps = std::function<bool()>;

  virtual ~IMatch3Debugger() = default;

  // `all` are the events of this time and those that wait for a later one.
  virtual void EarliestEvents(Events all, Events earliest) = 0;                           // a new time begins
  virtual void Process(const Component& component, const GameBoardBaseEvent& event) = 0;  // is about to handle it
  virtual void SetViewResults(const GameBoardResults& results) = 0;                       // it has done so
  virtual void NewEventsAfterProcessingComponent(Events all) = 0;
  virtual void NewEventsToCurrentTime(Events all, Events taken) = 0;

  virtual std::shared_ptr<const Wait> Next() = 0;  // null: go on at once
  // Calls `steps` until they are done, at once or frame by frame, and then `done`.
  virtual void Run(Steps steps, std::function<void()> done) = 0;

  // For the tool that drives the debugger; the executor calls neither.
  virtual bool CanProcessComponent(const Component& component) const = 0;
  virtual void EndTurn() = 0;
};

// Looks at nothing and never rests.
class DummyMatch3Debugger : public IMatch3Debugger {
 public:
  void EarliestEvents(Events, Events) override {}
  void Process(const Component&, const GameBoardBaseEvent&) override {}
  void SetViewResults(const GameBoardResults&) override {}
  void NewEventsAfterProcessingComponent(Events) override {}
  void NewEventsToCurrentTime(Events, Events) override {}
  std::shared_ptr<const Wait> Next() override { return nullptr; }
  void Run(Steps steps, std::function<void()> done) override;
  bool CanProcessComponent(const Component&) const override { return true; }
  void EndTurn() override {}
};

// Plays the board's events in the very order of EventsExecutor, but one delivery at a time, as its debugger allows.
// Match3Core::Debug puts it in the other's place.
class GameBoardEventsExecutorDebug : private EventsExecutor {
 public:
  GameBoardEventsExecutorDebug(ManagerComponentsContainer& managers, std::shared_ptr<IMatch3Debugger> debugger);

  // Both for the tool, and optional.
  std::function<bool(const Component&)> Admits;  // a component that it does not admit hears nothing
  std::function<void()> OnPassEnded;

  // `done` is called when no event is left: before this returns, or whenever the debugger has let it come so far.
  void Process(GameBoardResults& results, std::function<void()> done);

 private:
  enum class Stage { Announce, Deliver, TakeInDue };

  void BeginTime();
  bool Advance();
  bool AnnounceNext();
  void Deliver();
  void TakeInDue();
  IMatch3Debugger::Events TakeIn(Match3BaseEvent* events);
  std::vector<const GameBoardBaseEvent*> AllEvents() const;

  const std::shared_ptr<IMatch3Debugger> debugger;
  GameBoardResults* results = nullptr;
  std::function<void()> done;
  std::vector<const GameBoardBaseEvent*> eventsOfNow;
  Stage stage = Stage::Announce;
  const DeliveryQueue::Delivery* announced = nullptr;
  std::shared_ptr<const Wait> wait;
};

}  // namespace lumora::puzzle
