#include "puzzle/animations/animation_factory.h"

#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "puzzle/animations/bonuses.h"
#include "puzzle/animations/collecting.h"
#include "puzzle/animations/destruction.h"
#include "puzzle/animations/endings.h"
#include "puzzle/animations/flights.h"
#include "puzzle/animations/groups.h"
#include "puzzle/animations/hints.h"
#include "puzzle/animations/moves.h"
#include "puzzle/animations/moves_counter.h"
#include "puzzle/animations/obstacles.h"
#include "puzzle/animations/overlay.h"
#include "puzzle/animations/thrown_pieces.h"

namespace lumora {

// Every animation of the game. Results without one are logged and show nothing.
void AnimationFactory::Initialize() {
  Add<MoveChip>();
  Add<PlayGenerateChip>();
  Add<PlayLowestChipHitBottom>();
  Add<PlayShuffleMove>();
  Add<PlayShuffleNoMoves>();

  Add<HintResultAnimation>();
  Add<SingleChipPressPlay>();

  Add<PlayDestroyChipAnimation>();
  Add<PlayDestroyGroupAnimation>();
  Add<PlayGroupUpdatedAnimation>();

  Add<PlayChipCollected>();
  Add<PlayScoreIncrease>();
  Add<PlayClonePiecesToTargetAreaAnimation>();
  Add<PlayFlyDropPieceToTarget>();
  Add<PlayFlyBonusToTargetAnimation>();
  Add<PlayApplyMultiplier>();
  Add<PlayRemoveBubbleAnimation>();
  Add<PlayDestroyMobileBlocker>();

  Add<PlayGenerateBonus>();
  Add<PlayActivateBonusAnimation>();
  Add<PlayActivateBombPlusRocketBonusAnimation>();
  Add<PlayBulbActivationAnimation>();
  Add<PlayRotateRocketAnimation>();
  Add<PlaySlotsOverlay>();

  Add<PlayCrateDecreaseStrengthAnimation>();
  Add<PlayDestroyCrateAnimation>();
  Add<PlayGoldenOreDecreaseStrengthAnimation>();
  Add<PlayDestroyGoldenOre>();
  Add<PlayMultiplierAnimation>();
  Add<PlayActivateRadioAnimation>();
  Add<PlayBubbleGeneration>();
  Add<PlayTicketGeneration>();

  Add<MovesAmountAnimation>();
  Add<PlayPlus3Moves>();
  Add<PlayDownscaleAnimation>();
  Add<PlayEndGamePopup>();
  Add<PlayVictoryAnimation>();
  Add<PlayLosePopup>();
}

template <class T>
void AnimationFactory::Add() {
  viewToModelBindings[puzzle::ViewResult::MarkOf<typename T::ViewResult>()] = container->Make<T>();
}

void AnimationFactory::Inject(Injector& needs) { needs(container); }

BaseAnimation* AnimationFactory::Create(const puzzle::ViewResult& result) {
  if (!container) container = Container::New();  // the animations do without sounds and signals then
  if (viewToModelBindings.empty()) Initialize();
  const auto found = viewToModelBindings.find(result.type->mark);
  if (found != viewToModelBindings.end()) return found->second.get();
  ZemblaLogger::LogError("There is no available animation for view result: {0}", {std::string(result.Name())});
  return nullptr;
}

}  // namespace lumora
