/*
 * Decides which generator, if any, goes onto a cell after a group was tapped or bonuses were
 * joined. A group is judged by its size and the constants of the board, a combination by how many
 * rockets, bombs and bulbs are in it. The generator of a combination sets its bonus off at once,
 * while that of a group leaves a piece to be tapped. Null means that nothing is left behind.
 */
#include "puzzle/features/bonuses/bonus_rules.h"

#include "puzzle/features/bonuses/bonus_generators.h"
#include "puzzle/features/bonuses/combinations.h"

namespace lumora::puzzle {

std::unique_ptr<Component> BonusRules::GeneratorFor(const Group& group) {
  if (group.matchingType == ChipMatching::Barrel) return nullptr;  // they stay, as fruits: there is no room for it
  const GroupBonus bonus = board.Constants.BonusOf(int(group.Slots.size()));
  std::unique_ptr<BonusGeneratorComponent> generator;
  if (bonus == GroupBonus::ColorBomb) generator = Make<ColorBombGeneratorComponent>();
  if (bonus == GroupBonus::Bomb) generator = Make<BombGeneratorComponent>();
  if (bonus == GroupBonus::Rocket) generator = Make<RocketBonusGeneratorComponent>();
  // The generator needs the group itself, as a rocket takes its way from the group's pieces. If
  // the size earns no bonus, the pointer is still null here.
  if (generator) generator->Init(group);
  return generator;
}

std::unique_ptr<Component> BonusRules::GeneratorForCombination(std::span<BonusComponent* const> bonuses) {
  auto combination = MakeComboComponent(bonuses);
  if (!combination) return nullptr;
  auto generator = Make<SimpleBonusGenerator>(std::move(combination));
  // Without this the combined bonus would stay on the cell as a piece.
  generator->ActivateAfterCreation = true;
  return generator;
}

std::unique_ptr<BonusComponent> BonusRules::MakeComboComponent(std::span<BonusComponent* const> bonuses) const {
  int rockets = 0, bombs = 0;
  auto lastRocket = RocketBonusComponent::Orientation::Horizontal;
  std::vector<ChipMatching> bulbs;
  for (const BonusComponent* bonus : bonuses) {
    if (auto* rocket = dynamic_cast<const RocketBonusComponent*>(bonus)) {
      ++rockets;
      // The last rocket's way wins, but it matters just when a single rocket meets a bomb.
      lastRocket = rocket->RocketOrientation;
    } else if (dynamic_cast<const BombBonusComponent*>(bonus)) {
      ++bombs;
    } else if (auto* bulb = dynamic_cast<const BulbBonusComponent*>(bonus)) {
      bulbs.push_back(bulb->MatchingType);
    }
  }
  using Band = BombPlusRocketBonusComponent::Orientation;
  bool isVertical = lastRocket == RocketBonusComponent::Orientation::Vertical;
  const ZudaDerConstants& sizes = board.Constants;
  // Goes from the strongest combination down, and the first match wins: a bulb, a bomb and a
  // rocket make a bulb with a bomb, and the rocket has no say. A lone bonus matches nothing and
  // gives null.
  if (bulbs.size() >= 2) return Make<BulbPlusBulbComponent>(bulbs[0], bulbs[1]);
  if (bulbs.size() == 1 && bombs > 0) return Make<BulbPlusBombComponent>(bulbs[0]);
  if (bulbs.size() == 1 && rockets > 0) return Make<BulbPlusRocketComponent>(bulbs[0]);
  if (bombs > 0 && rockets > 0) {
    // One bomb and one vertical rocket give a vertical band, and a second rocket gives both bands.
    // More bombs change nothing here.
    Band bands = rockets > 1 ? Band::Both : isVertical ? Band::Vertical : Band::Horizontal;
    return Make<BombPlusRocketBonusComponent>(sizes.BombPlusRocketExtent, bands);
  }
  if (bombs > 1) return Make<BombPlusBombBonusComponent>(sizes.DoubleBombExplosionSize);
  if (rockets > 1) return Make<RocketPlusRocketBonusComponent>(sizes.DefaultRocketExtent);
  return nullptr;
}

}  // namespace lumora::puzzle
