#include "puzzle/core/matching/matching_group.h"

#include "puzzle/core/matching/bonus.h"
#include "puzzle/core/matching/destruction.h"

namespace lumora::puzzle {

void MatchingGroupComponent::ProcessChipClickEvent(GameBoardResults& results, const ChipClickEvent&) {
  Group* group = Slot()->CurrentGroup;
  if (group && group->matchingType == ChipMatching::Bonus) return ClickOnBonus(results, *group);
  if (group && group->Slots.size() > 1) return ClickOnRegular(results, *group);
  const Match3Chip* chip = Chip();
  auto components = chip ? results.Keep(chip->Components()) : std::span<Component* const>();
  results.AddViewResult(AnimateSingleChipResult{Slot()->Pos, components});
}

void MatchingGroupComponent::ClickOnRegular(GameBoardResults& results, Group& group) {
  IBonusRules* rules = GameBoard()->BonusRules;
  if (auto generator = rules ? rules->GeneratorFor(group) : nullptr) {
    Slot()->AddComponent(std::move(generator));
    for (Match3Slot* slot : group.Slots) {
      if (Merges(*slot)) slot->Chip()->RemoveComponent<DestructViewResultsComponent>();
      slot->GetOrAddComponent<CreatingBonusFlagComponent>().SetIsCreating(true);
    }
    ShowMerge(results, group);
  }
  for (Match3Slot* slot : group.Slots) {
    results.AddEvent<ChipDestroyAttempt>(slot, 0);
    results.AddEvent<GroupDestroyedEvent>(slot, 0, &group);
  }
  results.AddEvent<MovesAmountChangedEvent>(Slot(), 0, -1);
}

// Touching bonus pieces do not go off one by one: they make way for one combination, which goes off at once.
void MatchingGroupComponent::ClickOnBonus(GameBoardResults& results, Group& group) {
  if (group.Slots.size() > 1) {
    std::vector<BonusComponent*> bonuses;
    for (Match3Slot* slot : group.Slots) {
      Match3Chip* chip = slot->Chip();
      if (!chip) continue;
      chip->RemoveComponent<BonusActivatorComponent>();
      if (auto* collectible = chip->GetComponent<CollectibleBonusViewResultComponent>()) {
        collectible->Report(results, chip->ChipId);
        chip->RemoveComponentInstance(*collectible);
      }
      if (auto* bonus = chip->GetComponent<BonusComponent>()) bonuses.push_back(bonus);
    }
    IBonusRules* rules = GameBoard()->BonusRules;
    if (auto generator = rules ? rules->GeneratorForCombination(bonuses) : nullptr) {
      Slot()->AddComponent(std::move(generator));
    }
    ShowMerge(results, group);
  }
  for (Match3Slot* slot : group.Slots) results.AddEvent<ChipDestroyAttempt>(slot, 0);
  results.AddEvent<MovesAmountChangedEvent>(Slot(), 0, -1);
}

bool MatchingGroupComponent::Merges(const Match3Slot& slot) {
  const Match3Chip* chip = slot.Chip();
  return chip && !slot.HasComponent<StaysOutOfMerge>() && !chip->HasComponent<StaysOutOfMerge>() &&
         !chip->HasComponent<DestructibleChipComponentLocker>();
}

void MatchingGroupComponent::ShowMerge(GameBoardResults& results, const Group& group) {
  std::vector<Vec2Int> positions;
  positions.reserve(group.Slots.size());
  for (const Match3Slot* slot : group.Slots)
    if (group.matchingType == ChipMatching::Bonus || Merges(*slot)) positions.push_back(slot->Pos);
  results.AddViewResult(DestroyGroupViewResult{Slot()->Pos, results.Keep(positions)}, 0, 250);
}

void CollectibleBonusViewResultComponent::Report(GameBoardResults& results, int32_t chipId) const {
  results.AddViewResult(CollectBonusViewResult{BonusTarget.get(), Slot()->Pos, chipId});
  results.AddEvent<ActivateBonusTargetEvent>(Slot(), 0, BonusTarget.get(), chipId);
}

}  // namespace lumora::puzzle
