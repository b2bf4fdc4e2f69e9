/*
 * Registers the bonuses with the piece definitions: their components, the pieces that carry them
 * and the goals that count them. One helper builds the bonus pieces, so they share the same
 * activation, gravity and destruction parts and differ in the bonus and its collectible.
 * Combinations are registered as components without a piece of their own, since they come about in
 * play when bonuses are joined.
 */
#include "puzzle/core/board/colour.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/matching/matching_group.h"
#include "puzzle/core/turn/gravity.h"
#include "puzzle/features/bonuses/combinations.h"
#include "puzzle/features/features.h"
#include "puzzle/features/pieces.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {
namespace {

void DefineBonusPiece(PieceDefinitions& pieces, std::string name, std::unique_ptr<BonusComponent> bonus) {
  // The bonus has to be asked for its goal before it is moved into the piece, as the pointer is
  // null afterwards.
  auto collectible = Make<CollectibleBonusViewResultComponent>(bonus->GoalKind());
  // The matching kind is Bonus even for a bulb with a colour. A red bulb is therefore no target
  // for another red bulb, which compares this kind with its own colour.
  pieces.Feature(std::move(name))
      .With(std::move(bonus))
      .With(std::move(collectible))
      .With<BonusActivatorComponent>()
      .With(Make<ColorPieceMatchingComponent>(ChipMatching::Bonus))
      .With<GravityApplierZudaDer, DestructImmediatelyChipComponent, DestructChipFinalizerComponent,
            MovesAccumulator>();
}

// Taps make every bonus, so their goals need nothing on the board.
template <class... T>
void DefineBonusGoals(PieceDefinitions& pieces) {
  (pieces.Goal<T>(), ...);
}

}  // namespace

void DefineBonuses(PieceDefinitions& pieces) {
  pieces
      .Components<BombBonusComponent, BombGeneratorComponent, BombPlusBombBonusComponent, BombPlusRocketBonusComponent,
                  BulbBonusComponent, BulbPlusBombComponent, BulbPlusBulbComponent, BulbPlusRocketComponent,
                  ChipReplacedByBonusFlagComponent, ColorBombGeneratorComponent, DestroyedByBulbFlagComponent,
                  RandomRocketBonusGeneratorComponent, ReplaceByBulbFlagComponent, RocketBonusComponent,
                  RocketBonusGeneratorComponent, RocketPlusRocketBonusComponent, SimpleBonusGenerator>();

  using enum RocketBonusComponent::Orientation;
  DefineBonusPiece(pieces, "Rocket_Horizontal", Make<RocketBonusComponent>(Horizontal));
  DefineBonusPiece(pieces, "Rocket_Vertical", Make<RocketBonusComponent>(Vertical));
  // The extent comes from freshly made constants, so values set on a board do not reach this
  // definition.
  DefineBonusPiece(pieces, "Bomb", Make<BombBonusComponent>(ZudaDerConstants().BombExplosionSize));
  // Each plain colour gets its own bulb piece with the colour in the name, as in Bulb_Red.
  for (ChipMatching colour : kPlainColours)
    DefineBonusPiece(pieces, std::string("Bulb_").append(ToString(colour)), Make<BulbBonusComponent>(colour));

  // Lists the target types that the GoalKind methods of these bonuses return, and
  // BonusCollectTarget besides. A bonus with a new kind of goal needs its type added here.
  DefineBonusGoals<BonusCollectTarget, RocketCollectTarget, BombCollectTarget, BulbCollectTarget,
                   RocketPlusRocketCollectTarget, BombPlusRocketCollectTarget, RocketPlusRocketPlusBombCollectTarget,
                   BombPlusBombCollectTarget, BulbPlusRocketCollectTarget, BulbPlusBombCollectTarget,
                   BulbPlusBulbCollectTarget>(pieces);
}

}  // namespace lumora::puzzle
