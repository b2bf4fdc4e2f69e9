#include "modules/level_tools/debugger_panel.h"

#include <algorithm>

#include "base/text.h"
#include "engine/assets/content_check.h"
#include "engine/draw/renderers.h"
#include "engine/objects/world.h"
#include "engine/widgets/controls.h"
#include "puzzle/view/match3_controller.h"

namespace lumora {
namespace {

std::string InItsColour(const EventColorPair& pair, const std::string& text) {
  return "<color=" + pair.Color.Text() + ">" + text + "</color>";
}

std::string NameOfEvent(const EventColorPair& pair) { return std::string(puzzle::EventName(pair.Event->type)); }

std::string CellName(const puzzle::Match3Slot& slot) {
  return Compose("({0}, {1})", {std::to_string(slot.Pos.X), std::to_string(slot.Pos.Y)});
}

std::string CellsOfEvent(const EventColorPair& pair) {
  const auto& slots = pair.Event->AffectedSlots;
  if (slots.size() > 1) return std::to_string(slots.size()) + " cells";
  return slots.empty() ? "" : CellName(*slots.front());
}

}  // namespace

void DebuggerPanel::Describe(Fields& fields) {
  fields("timeText", timeText);
  fields("stepText", stepText);
  fields("eventsText", eventsText);
  fields("resultsText", resultsText);
  fields("pages", pages);
  fields("tabMarks", tabMarks);
  fields("switches", switches);
  fields("switchSample", switchSample);
  fields("marks", marks);
  fields("markSample", markSample);
  fields.Operation("Step", &DebuggerPanel::Step);
  fields.Operation("StepOut", &DebuggerPanel::StepOut);
  fields.Operation("Play", &DebuggerPanel::Play);
  fields.Operation("ShowPage", &DebuggerPanel::ShowPage);
}

void DebuggerPanel::CheckContent(ContentCheck& check) const {
  for (const char* operation : {"Step", "StepOut", "Play", "ShowPage"}) check.MustCall(*this, operation);
  if (pages.size() != tabMarks.size()) check.Refuse(*this, "each page needs the mark of its tab");
}

void DebuggerPanel::Open(Match3Controller& keeper) {
  board = keeper;
  debugger = std::make_shared<Match3Debugger>(keeper, *this);
  puzzle::GameBoardEventsExecutorDebug& executor = keeper.GetCore().Debug(debugger);
  executor.Admits = [&asked = *debugger](const auto& component) { return asked.CanProcessComponent(component); };
  executor.OnPassEnded = [&told = *debugger] { told.EndTurn(); };
  Owner().SetActive(true);
  ShowPage(0);
}

// --- buttons

void DebuggerPanel::Step() {
  debugger->StartDebug();
  debugger->StepForward();
  DoRepaint();
}

void DebuggerPanel::StepOut() {
  if (debugger->IsPaused()) debugger->StepOut();
}

void DebuggerPanel::Play() {
  debugger->Play();
  DoRepaint();
}

void DebuggerPanel::ShowPage(int page) {
  for (size_t i = 0; i < pages.size(); ++i) {
    pages[i]->SetActive(std::cmp_equal(i, page));
    tabMarks[i]->SetActive(std::cmp_equal(i, page));
  }
}

// --- what it shows

// Once a frame, however many steps have passed in it.
void DebuggerPanel::LateUpdate() {
  if (!board) return;
  if (!hasBegun && board->GetCore().State() == puzzle::CoreState::WaitForInput) {
    hasBegun = true;
    Step();
  }
  if (!hasBegun || !std::exchange(isStale, false)) return;
  timeText->text = std::to_string(debugger->Time()) + " ms";
  stepText->text = StepText();
  eventsText->text = EventsText();
  resultsText->text = ResultsText();
  MarkCells();
  ListComponents();
}

std::string DebuggerPanel::StepText() const {
  const auto& step = debugger->CurrentStep();
  if (!step) return debugger->DebugMode() ? "Make a move" : "Moves play at once";
  const std::string count = std::to_string(step->EventsToDraw.size());
  if (step->kind == StepInfo::Kind::EarliestEvents) return "Earliest events: " + count;
  if (step->kind == StepInfo::Kind::NewEventsAfterProcessingComponent) return "New events: " + count;
  if (step->kind == StepInfo::Kind::NewEventsToCurrentTime) return "New events for this time: " + count;
  const EventColorPair& event = step->EventsToDraw.front();
  const puzzle::Match3Slot* slot = static_cast<const puzzle::GameBoardComponent*>(step->HolderComponent)->Slot();
  return Compose("{0} {1} handles {2}", {std::string(step->HolderComponent->Class().shortName),
                                         slot ? CellName(*slot) : "", InItsColour(event, NameOfEvent(event))});
}

std::string DebuggerPanel::EventsText() const {
  const auto& step = debugger->CurrentStep();
  std::vector<std::string> lines;
  for (const EventColorPair& pair : debugger->AllEvents) {
    const bool isOfStep = step && std::ranges::count(step->EventsToDraw, pair.Event, &EventColorPair::Event);
    lines.push_back(InItsColour(pair, Compose("{0} ms   {1}   {2}", {std::to_string(pair.Event->DispatchTime),
                                                                     NameOfEvent(pair), CellsOfEvent(pair)})) +
                    (isOfStep ? "   «" : ""));
  }
  return Join(lines, "\n");
}

std::string DebuggerPanel::ResultsText() const {
  std::vector<std::string> lines;
  for (const puzzle::ViewResult* result : debugger->GetViewResults()) lines.push_back(result->Details());
  return Join(lines, "\n");
}

// A dot for each event, row by row from the cell's upper left corner. Where there are too many, the latest are left
// out.
void DebuggerPanel::MarkCells() {
  constexpr size_t PerRow = 3;
  constexpr float Spacing = 0.31f;  // of a cell
  marks->DestroyChildren();
  const auto& view = dynamic_cast<const IAnimatableView&>(*board->FieldMediator());
  for (const auto& [slot, events] : debugger->SlotEvents) {
    for (size_t i = 0; i < std::min(events.size(), PerRow * PerRow); ++i) {
      Object& mark = GetWorld().Clone(*markSample, marks.Get());
      const Vec2 place = {static_cast<float>(i % PerRow) - 1, 1 - static_cast<float>(i / PerRow)};
      mark.SetPosition(view.SlotPositionToWorldPosition(slot->Pos) + Vec3(place * Spacing, 0));
      mark.Get<SpriteRenderer>()->color = events[i].Color;
      mark.SetActive(true);
    }
  }
}

// By name, those that handle nothing last. Classes that come onto the board later join the list.
void DebuggerPanel::ListComponents() {
  for (const puzzle::Match3Slot* slot : board->GetCore().GameBoard().AllSlots())
    for (const puzzle::Component* component : slot->SortedComponents())
      if (listed.insert(&component->Class()).second) AddSwitch(component->Class());
}

void DebuggerPanel::AddSwitch(const puzzle::ComponentClass& type) {
  const auto events = EventDependencyFinder::GetEventsUsedByComponent(type);
  Object& row = GetWorld().Clone(*switchSample, switches.Get());
  row.name = type.shortName;
  row.FindChild("Name")->Get<Text>()->text = type.shortName;
  row.FindChild("Events")->Get<Text>()->text =
      events.empty() ? "no events" : Join(std::vector<std::string>(events.begin(), events.end()), ", ");
  const auto rank = [](const puzzle::ComponentClass& any) { return std::pair(any.listeners.empty(), any.shortName); };
  const auto comesBefore = [&](const puzzle::ComponentClass* other) { return rank(*other) < rank(type); };
  row.SetSiblingIndex(static_cast<size_t>(std::ranges::count_if(listed, comesBefore)));
  row.SetActive(true);
  Keep(row.Get<Toggle>()->onChanged.On([this, &type](bool isOn) {
    debugger->DisabledComponents.erase(&type);
    if (!isOn) debugger->DisabledComponents.insert(&type);
  }));
}

}  // namespace lumora
