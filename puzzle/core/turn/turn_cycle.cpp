/*
 * Wires up a tile-tap level: first the services that managers take by reference in their
 * constructors, then the managers themselves, which from there on work together through queued
 * events.
 */
#include "puzzle/core/turn/turn_cycle.h"

#include "puzzle/core/core.h"
#include "puzzle/core/matching/groups_creator.h"
#include "puzzle/core/matching/groups_manager.h"
#include "puzzle/core/turn/end_game.h"
#include "puzzle/core/turn/moves_counter.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/core/turn/settling.h"
#include "puzzle/core/turn/shuffle.h"

namespace lumora::puzzle {

void RegisterTileTapManagers(Match3Core& core) {
  IOCContainer& services = core.Services();
  services.Add<GroupsCreator>();
  services.Add<Match3Shuffler>();
  services.Add<MatchingCache>();
  services.Add<ZudaDerAnyMoveFinder>();
  // These two bindings choose the tile-tap rules. Managers such as HintManager and
  // ZudaDerShuffleManager know only the interface, so despite its name the worst-move finder here
  // is ZudaDerRandomMoveFinder.
  services.Add<IMatch3AnyMatchFinder>().To<ZudaDerAnyMatch>();
  services.Add<IMatch3WorstMoveFinder>().To<ZudaDerRandomMoveFinder>();

  core.RegisterManager<HintManager>();
  core.RegisterManager<AnyMatchManager>();
  core.RegisterManager<SolidBodyManager>();
  core.RegisterManager<ZudaDerShuffleManager>();
  core.RegisterManager<GroupsManager>();
  core.RegisterManager<MovesCounterManager>();
  core.RegisterManager<QuestManager>();
  core.RegisterManager<GravityAndGenerationManagerZudaDer>();
  core.RegisterManager<GeneratorsManager>();
  core.RegisterManager<GameStateManager>();
  core.RegisterManager<HintAndShuffleState>();
  core.RegisterManager<EndGameState>();
}

}  // namespace lumora::puzzle
