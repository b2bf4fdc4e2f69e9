#include "puzzle/features/boosters/star_meter.h"

#include <algorithm>

#include "puzzle/core/matching/match_pattern.h"
#include "puzzle/core/support/random.h"
#include "puzzle/features/enchanted.h"

namespace lumora::puzzle {

void GlintStarManager::ProcessSuccessMatch(const SuccessMatchEvent& event) {
  if (lastMatch == event.MatchID) return;
  lastMatch = event.MatchID;
  if (state == State::WaitingForSuccessMatchEvent) state = State::WaitingForProcessFinishedEvent;
  SetPercents(percents + event.Pattern->MatchMeterPoints + CalculateAdditionalCascadePoints());
}

void GlintStarManager::ProcessGameBoardFinished(const GameBoardProcessFinishedEvent&) {
  if (state == State::WaitingForProcessFinishedEvent) state = State::WaitingForStableEvent;
}

void GlintStarManager::ProcessStartStarState(const StartGlintStarStateEvent&) {
  state = State::WaitingForSuccessMatchEvent;
  int32_t delay = 0;
  if (IsReadyToShoot()) {
    delay = EnchantPieces();
    SetPercents(0);
  }
  Queue<GlintStarCompletedEvent>(delay);
}

void GlintStarManager::SetPercents(int32_t value) {
  percents = value;
  Results().AddViewResult(GlintStarMeterChangedViewResult{percents});
}

int32_t GlintStarManager::EnchantPieces() {
  constexpr int kBetweenStars = 100;
  Results().AddViewResult(RotateStarViewResult());
  std::vector<Match3Slot*> targets = GetEnchantedComponents();
  std::ranges::stable_sort(targets, {}, [](const Match3Slot* slot) { return slot->Pos.X; });
  int start = starBurst;
  for (Match3Slot* slot : targets) {
    slot->Chip()->GetComponent<EnchantedComponent>()->SetEnchanted();
    Results().AddViewResult(EnchantedSlots{slot->Pos, slot->Pos}, start + starFly,
                            EnchantedComponent::kEnchantedDuration);
    Results().AddViewResult(ShootGlintStarViewResult{slot->Pos}, start, starFly);
    start += kBetweenStars;
  }
  return targets.empty() ? 0 : 1650 + kBetweenStars * int32_t(targets.size());
}

// Up to five pieces that are not enchanted yet, in the order in which they were drawn.
std::vector<Match3Slot*> GlintStarManager::GetEnchantedComponents() const {
  std::vector<Match3Slot*> candidates;
  for (Match3Slot* slot : GameBoard().AllSlots()) {
    const auto* enchanted = OnPiece<EnchantedComponent>(slot);
    if (enchanted && !enchanted->Enchanted) candidates.push_back(slot);
  }
  std::vector<Match3Slot*> chosen;
  while (chosen.size() < std::min<size_t>(5, candidates.size())) {
    Match3Slot* drawn = candidates[GameBoard().Random.NextInt(0, int(candidates.size()))];
    if (std::ranges::find(chosen, drawn) == chosen.end()) chosen.push_back(drawn);
  }
  return chosen;
}

}  // namespace lumora::puzzle
