#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "puzzle/core/board/board.h"
#include "puzzle/core/board/level.h"
#include "puzzle/core/events/action.h"
#include "puzzle/core/events/executor.h"
#include "puzzle/core/events/results.h"
#include "puzzle/core/support/ioc_container.h"
#include "puzzle/core/support/loger.h"
#include "puzzle/core/support/random.h"
#include "puzzle/core/turn/manager.h"

namespace lumora::puzzle {

class GameBoardEventsExecutorDebug;
class IMatch3Debugger;

enum class CoreState { NotInited, Inited, WaitForInput, ComputingNotComplete, GameEnded, Stepping };

// The simulation of one puzzle level, without window, clock or threads. The same level, seed and actions always give
// the same game.
//
//   Match3Core core;
//   core.Services().Add<IChipFactory>().To<ChipFactory>();
//   RegisterTileTapManagers(core);
//   core.InitCore(level, seed);
//   const GameBoardResults* results = core.Start();
//   for (;;) {
//     Show(*results);                              // the timeline of this phase
//     results = core.State() == CoreState::ComputingNotComplete ? core.ContinueCompute()
//                                                               : core.ProcessAction(NextTap());
//   }
//
// Calls that do not fit the state are reported to the loger and answer null. Several cores may run on several threads.
class Match3Core {
 public:
  Match3Core();
  ~Match3Core();

  // ---- before InitCore ----
  template <class T>
  void RegisterManager() {
    if (!MayRegister(ClassOf<T>())) return;
    services.Add<T>();
    managersTypes.push_back([](IOCContainer& in) -> ManagerComponent& { return in.Resolve<T>(); });
  }
  IOCContainer& Services() { return services; }
  void SetLoger(ILoger& newLoger) { loger = &newLoger; }  // must outlive the core

  // Generates the level's pieces and builds the board. The level is used up by playing it. Errors of the services and
  // of the board's size are thrown.
  void InitCore(std::shared_ptr<Match3Level> level, int32_t seed);

  // ---- playing: each computes one whole phase and returns its results, valid until the next call ----
  const GameBoardResults* Start();
  const GameBoardResults* ProcessAction(IAction& action);
  const GameBoardResults* ContinueCompute();

  // ---- under a debugger ----
  // From now on the board's events are played step by step. A call that starts such a pass answers null; the state is
  // Stepping until its results go to OnSteppedPass. Throws during such a pass.
  GameBoardEventsExecutorDebug& Debug(std::shared_ptr<IMatch3Debugger> debugger);
  std::function<void(const GameBoardResults&)> OnSteppedPass;

  CoreState State() const { return state; }
  Match3GameBoard& GameBoard() const { return *board; }
  Match3Level& Level() const { return *level; }
  template <class T>
  T& Manager() {
    return services.Resolve<T>();
  }
  // Tells two games apart: board and random source together.
  uint64_t Fingerprint() const;

 private:
  bool MayRegister(const ComponentClass& manager);
  void InitLevel();
  bool IsLevelValid() const;
  const GameBoardResults* ProcessField();
  void StepThroughField();
  void BeginPhase();

  CoreState state = CoreState::NotInited;
  int amountOfContinueCompute = 0;
  EmptyLoger silence;
  ILoger* loger = &silence;
  std::shared_ptr<Match3Level> level;
  GameBoardResults results;
  ManagersContainerResults managersResults;
  std::vector<ManagerComponent& (*)(IOCContainer&)> managersTypes;
  std::vector<ManagerComponent*> managers;
  Match3Random random;
  IOCContainer services;  // owns the board and the managers
  Match3GameBoard* board = nullptr;
  ManagerComponentsContainer managersContainer;
  EventsExecutor executor;
  std::unique_ptr<GameBoardEventsExecutorDebug> steppingExecutor;
};

std::string_view ToString(CoreState state);

}  // namespace lumora::puzzle
