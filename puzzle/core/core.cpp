#include "puzzle/core/core.h"

#include <stdexcept>

#include "puzzle/core/board/chip_factory.h"
#include "puzzle/core/board/colour.h"
#include "puzzle/core/events/events.h"
#include "puzzle/core/events/stepping_executor.h"
#include "puzzle/core/matching/bonus.h"

namespace lumora::puzzle {

std::string_view ToString(CoreState state) {
  constexpr std::string_view kNames[] = {"NotInited", "Inited",  "WaitForInput", "ComputingNotComplete",
                                         "GameEnded", "Stepping"};
  return kNames[size_t(state)];
}

Match3Core::Match3Core() : managersContainer(results, managersResults), executor(managersContainer) {}
Match3Core::~Match3Core() = default;

bool Match3Core::MayRegister(const ComponentClass& manager) {
  if (state == CoreState::NotInited) return true;
  loger->LogError("Can't register manager " + manager.fullName + " because Core has already been inited." +
                  "You have to register managers before init.");
  return false;
}

void Match3Core::InitCore(std::shared_ptr<Match3Level> newLevel, int32_t seed) {
  if (!newLevel) return loger->LogError("Level is null, Core is not inited");
  level = std::move(newLevel);
  random.SetSeed(seed);
  services.RegisterPresetInstance(services);
  services.RegisterPresetInstance(*level);
  services.RegisterPresetInstance(random);
  services.RegisterPresetInstance(*loger);
  services.Add<Match3GameBoard>();
  services.Init();
  InitLevel();
  board = &services.Resolve<Match3GameBoard>();
  if (services.Has<IChipFactory>()) board->ChipFactory = &services.Resolve<IChipFactory>();
  if (services.Has<IBonusRules>()) board->BonusRules = &services.Resolve<IBonusRules>();
  managersContainer.Initialize(*board);
  for (auto resolve : managersTypes) {
    managersContainer.AddComponent(std::unique_ptr<Component>(&resolve(services)));
  }
  for (Component* manager : managersContainer.Components()) managers.push_back(static_cast<ManagerComponent*>(manager));
  state = CoreState::Inited;
}

// Generates the pieces until the player has something to tap; the last try stays whatever it holds.
void Match3Core::InitLevel() {
  constexpr int kMaxTries = 102;
  const auto& steps = level->SlotsGenerationSteps;
  if (steps.Empty()) return;
  auto& factory = services.Resolve<IChipFactory>();
  if (level->Slots.Empty()) return loger->LogError("Level slots are empty");
  for (int tries = 0; tries < kMaxTries; ++tries) {
    for (int x = 0; x < level->Width(); ++x) {
      for (int y = 0; y < level->Height(); ++y) {
        Match3Slot* slot = level->Slots(x, y).get();
        if (slot && steps.Contains(x, y) && steps(x, y)) factory.SetComponentsToSlot(*slot, *steps(x, y));
      }
    }
    if (IsLevelValid()) return;
  }
}

bool Match3Core::IsLevelValid() const {
  Grid<const ColorPieceMatchingComponent*> colours(level->Width(), level->Height());
  for (int x = 0; x < colours.Width(); ++x) {
    for (int y = 0; y < colours.Height(); ++y) {
      const Match3Slot* slot = level->Slots(x, y).get();
      const Match3Chip* chip = slot ? slot->Chip() : nullptr;
      if (!chip) continue;
      if (chip->HasComponent<BonusComponent>()) return true;
      colours(x, y) = chip->GetComponent<ColorPieceMatchingComponent>();
    }
  }
  auto areEqual = [&](const auto* colour, int x, int y) {
    return colours.Contains(x, y) && colours(x, y) && colours(x, y)->MatchingType == colour->MatchingType;
  };
  for (int x = 0; x < colours.Width(); ++x) {
    for (int y = 0; y < colours.Height(); ++y) {
      const auto* colour = colours(x, y);
      if (colour && (areEqual(colour, x + 1, y) || areEqual(colour, x, y + 1))) return true;
    }
  }
  return false;
}

const GameBoardResults* Match3Core::Start() {
  if (state != CoreState::Inited) {
    loger->LogError("Core is not in an Inited state, current state is " + std::string(ToString(state)));
    return nullptr;
  }
  BeginPhase();
  amountOfContinueCompute = 0;
  for (ManagerComponent* manager : managers) manager->InitializeInternal();
  results.AddEvent<InitEvent>(board->AllSlots(), 0);
  return ProcessField();
}

const GameBoardResults* Match3Core::ProcessAction(IAction& action) {
  if (state != CoreState::WaitForInput) {
    loger->LogError("Can't handle input state is not WaitForInput current state: " + std::string(ToString(state)));
    return nullptr;
  }
  BeginPhase();
  if (!action.Do(*board, results)) return &results;
  managersResults.AddEvent<ActionAppliedEvent>(&action);
  executor.ProcessManagers();
  amountOfContinueCompute = 0;
  return ProcessField();
}

const GameBoardResults* Match3Core::ContinueCompute() {
  constexpr int kMaxPhases = 1000;  // of one turn, for managers that never come to rest
  if (state != CoreState::ComputingNotComplete) {
    loger->LogError("State must be ComputingNotComplete. You trying to continue computing, but state is " +
                    std::string(ToString(state)));
    return nullptr;
  }
  BeginPhase();
  if (++amountOfContinueCompute > kMaxPhases) {
    loger->LogError("Continue compute values is too hight " + std::to_string(amountOfContinueCompute) +
                    " stopping computing");
    state = CoreState::WaitForInput;
    return &results;
  }
  managersResults.AddEvent<GameBoardProcessFinishedEvent>();
  executor.ProcessManagers();
  if (results.EventsCount() > 0) return ProcessField();
  state = CoreState::WaitForInput;
  return &results;
}

void Match3Core::BeginPhase() {
  results.Clear();
  board->BeginPhase();
}

const GameBoardResults* Match3Core::ProcessField() {
  if (steppingExecutor) [[unlikely]] {
    StepThroughField();
    return nullptr;
  }
  executor.ProcessBoard(results);
  state = CoreState::ComputingNotComplete;
  return &results;
}

GameBoardEventsExecutorDebug& Match3Core::Debug(std::shared_ptr<IMatch3Debugger> debugger) {
  if (state == CoreState::Stepping) throw std::logic_error("The debugger cannot be changed in the middle of a pass");
  steppingExecutor = std::make_unique<GameBoardEventsExecutorDebug>(managersContainer, std::move(debugger));
  return *steppingExecutor;
}

void Match3Core::StepThroughField() {
  state = CoreState::Stepping;
  steppingExecutor->Process(results, [this] {
    state = CoreState::ComputingNotComplete;
    if (OnSteppedPass) OnSteppedPass(results);
  });
}

uint64_t Match3Core::Fingerprint() const {
  ResultPrinter printer(nullptr);
  for (const Match3Slot* slot : board->AllSlots()) {
    printer.Field(slot->Pos);
    printer.Field(slot->Chip());
    for (const Component* component : slot->SortedComponents()) {
      const ComponentClass& type = component->Class();
      printer.Field(&type);
      type.hasOwnText ? printer.Field(component->ToString()) : printer.Field(type.shortName);
    }
  }
  printer.Field(int64_t(random.Fingerprint()));
  return printer.Hash();
}

}  // namespace lumora::puzzle
