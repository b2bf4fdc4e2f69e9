#include "puzzle/view/debugger/match3_debugger.h"

#include <algorithm>
#include <stdexcept>

namespace lumora {

// --- the window's commands

void Match3Debugger::StepForward() {
  if (wait) wait->Stop = true;
}

void Match3Debugger::Play() {
  debugMode = false;
  StepForward();
}

void Match3Debugger::StepOut() {
  stepOut = true;
  StepForward();
}

bool Match3Debugger::CanProcessComponent(const puzzle::Component& component) const {
  return !DisabledComponents.contains(&component.Class());
}

void Match3Debugger::EndTurn() {
  stepOut = false;
  currentStep.reset();
  time = 0;
  Colour({});
  editorWindow.DoRepaint();
}

std::span<const puzzle::ViewResult* const> Match3Debugger::GetViewResults() const {
  return viewResults ? viewResults->GetViewResults() : std::span<const puzzle::ViewResult* const>();
}

// --- steps

void Match3Debugger::Colour(Events all) {
  constexpr Color colors[] = {{0, 0.7f, 0, 1},    {0.7f, 0, 0.7f, 1}, {0.7f, 0, 0, 1},
                              {0.7f, 0.7f, 0, 1}, {0, 0, 0.8f, 1},    {0, 0.7f, 0.7f, 1}};
  AllEvents.clear();
  for (const auto* event : all) AllEvents.push_back({event, colors[AllEvents.size() % std::size(colors)]});
  std::ranges::stable_sort(AllEvents, {}, [](const EventColorPair& pair) { return pair.Event->DispatchTime; });
  SlotEvents.clear();
  for (const EventColorPair& pair : AllEvents)
    for (const puzzle::Match3Slot* slot : pair.Event->AffectedSlots) SlotEvents[slot].push_back(pair);
}

std::vector<EventColorPair> Match3Debugger::PairsOf(Events events) const {
  std::vector<EventColorPair> pairs;
  for (const auto* event : events)
    if (const auto pair = std::ranges::find(AllEvents, event, &EventColorPair::Event); pair != AllEvents.end())
      pairs.push_back(*pair);
  return pairs;
}

void Match3Debugger::EarliestEvents(Events all, Events earliest) {
  if (!debugMode) return;
  Colour(all);
  currentStep = {StepInfo::Kind::EarliestEvents, PairsOf(earliest)};
  time = earliest.empty() ? 0 : earliest.front()->DispatchTime;
}

void Match3Debugger::Process(const puzzle::Component& component, const puzzle::GameBoardBaseEvent& event) {
  if (!debugMode) return;
  const puzzle::GameBoardBaseEvent* const handled[] = {&event};
  if (const auto pairs = PairsOf(handled); !pairs.empty())
    currentStep = {StepInfo::Kind::ProcessComponent, pairs, &component};
}

void Match3Debugger::NewEventsAfterProcessingComponent(Events all) {
  if (!debugMode) return;
  const std::vector<EventColorPair> before = AllEvents;
  Colour(all);
  currentStep = {StepInfo::Kind::NewEventsAfterProcessingComponent, AllEvents};
  std::erase_if(currentStep->EventsToDraw, [&](const EventColorPair& pair) {
    return std::ranges::find(before, pair.Event, &EventColorPair::Event) != before.end();
  });
}

void Match3Debugger::NewEventsToCurrentTime(Events all, Events taken) {
  if (!debugMode) return;
  Colour(all);
  currentStep = {StepInfo::Kind::NewEventsToCurrentTime, PairsOf(taken)};
}

std::shared_ptr<const puzzle::Wait> Match3Debugger::Next() {
  if (!debugMode) return nullptr;
  wait = stepOut ? nullptr : std::make_shared<puzzle::Wait>();
  editorWindow.DoRepaint();
  return wait;
}

void Match3Debugger::Run(Steps steps, std::function<void()> done) {
  if (!debugMode) return puzzle::DummyMatch3Debugger().Run(std::move(steps), std::move(done));
  keeper->Run([steps = std::move(steps), done = std::move(done)]() -> Routine {
    while (steps()) co_await NextFrame();
    if (done) done();
  });
}

// --- who handles what

std::set<std::string_view> EventDependencyFinder::GetEventsUsedByComponent(const puzzle::ComponentClass& type) {
  std::set<std::string_view> events;
  for (const auto& listener : type.listeners) events.insert(puzzle::EventName(listener.event));
  return events;
}

std::set<std::string_view> EventDependencyFinder::GetEventsUsedByComponent(std::string_view fullName) {
  const puzzle::ComponentClass* type = puzzle::ComponentClass::Find(fullName);
  if (!type) throw std::invalid_argument("assembly doesn't contain type " + std::string(fullName));
  return GetEventsUsedByComponent(*type);
}

}  // namespace lumora
