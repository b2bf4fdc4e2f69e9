#include "puzzle/core/events/stepping_executor.h"

namespace lumora::puzzle {

void DummyMatch3Debugger::Run(Steps steps, std::function<void()> done) {
  while (steps()) continue;
  if (done) done();
}

GameBoardEventsExecutorDebug::GameBoardEventsExecutorDebug(ManagerComponentsContainer& managers,
                                                           std::shared_ptr<IMatch3Debugger> debugger)
    : EventsExecutor(managers), debugger(std::move(debugger)) {}

void GameBoardEventsExecutorDebug::Process(GameBoardResults& newResults, std::function<void()> whenDone) {
  results = &newResults;
  done = std::move(whenDone);
  BeginTime();
}

void GameBoardEventsExecutorDebug::BeginTime() {
  eventsOfNow.clear();
  Match3BaseEvent* events = results->pending.TakeEarliest();
  if (!events) {
    if (OnPassEnded) OnPassEnded();
    return std::exchange(done, nullptr)();
  }
  results->SetElapsedTime(events->DispatchTime);
  const auto earliest = TakeIn(events);
  debugger->EarliestEvents(AllEvents(), earliest);
  debugger->Run([this] { return Advance(); },
                [this] {
                  EndTime(*results);
                  BeginTime();
                });
}

bool GameBoardEventsExecutorDebug::Advance() {
  while (!wait || wait->Stop) {
    wait = nullptr;
    if (stage == Stage::Deliver) {
      Deliver();
    } else if (stage == Stage::TakeInDue) {
      TakeInDue();
    } else if (!AnnounceNext()) {
      return false;
    }
  }
  return true;
}

bool GameBoardEventsExecutorDebug::AnnounceNext() {
  const auto hears = [this](const Component& component) { return Hears(component) && (!Admits || Admits(component)); };
  do {
    if (queue.Empty()) return false;
    announced = &queue.Take();
  } while (!hears(*announced->component));
  stage = Stage::Deliver;
  debugger->Process(*announced->component, static_cast<const GameBoardBaseEvent&>(*announced->event));
  wait = debugger->Next();
  return true;
}

void GameBoardEventsExecutorDebug::Deliver() {
  stage = Stage::Announce;
  if (Admits && !Admits(*announced->component)) return;  // was disabled during the rest
  const int before = results->EventsCount();
  announced->handler(*announced->component, *results, *announced->event);
  debugger->SetViewResults(*results);
  if (results->EventsCount() == before) return;
  stage = Stage::TakeInDue;
  debugger->NewEventsAfterProcessingComponent(AllEvents());
  wait = debugger->Next();
}

void GameBoardEventsExecutorDebug::TakeInDue() {
  stage = Stage::Announce;
  const auto taken = TakeIn(results->pending.TakeDue());
  if (taken.empty()) return;
  debugger->NewEventsToCurrentTime(AllEvents(), taken);
  wait = debugger->Next();
}

IMatch3Debugger::Events GameBoardEventsExecutorDebug::TakeIn(Match3BaseEvent* events) {
  const size_t before = eventsOfNow.size();
  for (const Match3BaseEvent* event = events; event; event = event->next)
    eventsOfNow.push_back(static_cast<const GameBoardBaseEvent*>(event));
  LineUpAll(events);
  return std::span(eventsOfNow).subspan(before);
}

std::vector<const GameBoardBaseEvent*> GameBoardEventsExecutorDebug::AllEvents() const {
  std::vector<const GameBoardBaseEvent*> all = eventsOfNow;
  for (const Match3BaseEvent* event : results->pending.All())
    all.push_back(static_cast<const GameBoardBaseEvent*>(event));
  return all;
}

}  // namespace lumora::puzzle
