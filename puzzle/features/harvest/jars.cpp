#include "puzzle/features/harvest/jars.h"

#include <algorithm>

#include "puzzle/core/board/immovable.h"
#include "puzzle/core/support/loger.h"
#include "puzzle/core/turn/score.h"
#include "puzzle/features/features.h"
#include "puzzle/features/pieces.h"

namespace lumora::puzzle {

namespace {
// Milliseconds.
constexpr int kUncorkDuration = 733;
constexpr int kPieceDuration = 130 + 160;  // until the next one enters
constexpr int kFlyToJarDuration = 1063;
constexpr int kCorkDuration = 333;

// Keeps the ids of twice enchanted pieces apart from those of matches.
constexpr int32_t SingleChipToFakeMatchId(const Match3Chip& chip) { return chip.ChipId - 10000; }

bool Contains(const auto& list, const auto& item) { return std::ranges::find(list, item) != list.end(); }
}  // namespace

// ---- CommonJarSharedInfo ----

bool CommonJarSharedInfo::Match::IsWaitingFor(Vec2Int jar) const {
  return Contains(Jars, jar) && !Contains(ProcessedJars, jar);
}

bool CommonJarSharedInfo::AddConnectedJarAndMatchInfo(Vec2Int jar, int32_t matchId,
                                                      std::span<Match3Slot* const> slots) {
  auto match = std::ranges::find(matches, matchId, &Match::Id);
  if (match == matches.end()) match = matches.insert(match, Match{.Id = matchId});
  if (Contains(match->Jars, jar)) return false;
  match->Jars.push_back(jar);
  match->Slots.assign(slots.begin(), slots.end());
  return true;
}

std::vector<CommonJarSharedInfo::Match*> CommonJarSharedInfo::GetSortedMatchesForJarPosition(Vec2Int jar) {
  std::vector<Match*> group;
  std::vector<Vec2Int> jars = {jar};
  for (size_t i = 0; i < jars.size(); ++i) {
    for (Match& match : matches) {
      if (!Contains(match.Jars, jars[i]) || Contains(group, &match)) continue;
      group.push_back(&match);
      for (Vec2Int other : match.Jars) {
        if (!Contains(jars, other)) jars.push_back(other);
      }
    }
  }
  std::ranges::sort(group);  // every jar of the group must come to the same order
  std::ranges::stable_sort(group, [](const Match* a, const Match* b) {
    return std::pair(a->Slots.size(), a->Jars.size()) > std::pair(b->Slots.size(), b->Jars.size());
  });
  return group;
}

bool CommonJarSharedInfo::IsAllMatchesConnectedToJarProcessed(Vec2Int jar) const {
  return std::ranges::none_of(matches, [&](const Match& match) { return match.IsWaitingFor(jar); });
}

bool CommonJarSharedInfo::IsAllMatchesAndJarProcessed() const {
  return std::ranges::all_of(matches,
                             [](const Match& match) { return match.ProcessedJars.size() == match.Jars.size(); });
}

// ---- CommonJarComponent ----

void CommonJarComponent::ProcessInit(GameBoardResults&, const InitEvent&) {
  if (*sharedInfo) return;
  auto info = std::make_shared<CommonJarSharedInfo>();
  for (const Match3Slot* slot : GameBoard()->AllSlots()) {
    if (auto* jar = OnPiece<CommonJarComponent>(slot)) jar->sharedInfo = info;
  }
}

void CommonJarComponent::DecreaseScore(GameBoardResults& results, int32_t delta) {
  Score = std::max(Score - delta, 0);
  if (Score == 0) DestroyLockedPiece(results, *Chip());
}

void CommonJarComponent::ProcessChipDestroyAttempt(GameBoardResults& results, const ChipDestroyAttempt&) {
  if (Score < 1) return;
  DecreaseScore(results, 1);
  results.AddViewResult(UpdateRainbowJarLabelViewResult{Slot()->Pos, Score});
}

// ---- CommonJarMatchCounterComponent ----

void CommonJarMatchCounterComponent::Process(GameBoardResults& results, const ActivateJarEvent&) {
  auto* jar = Chip()->GetComponent<CommonJarComponent>();
  if (!jar || !jar->SharedInfo()) return;
  CommonJarSharedInfo& info = *jar->SharedInfo();
  Vec2Int position = Slot()->Pos;
  auto matches = info.GetSortedMatchesForJarPosition(position);
  if (matches.empty()) return;
  results.AddViewResult(RainbowJarUncorkAnimationResult{position}, info.SharedDelay);

  // Every match takes its time, also those that lie beside other jars of the group only.
  int start = info.SharedDelay;
  int32_t total = 0;
  for (CommonJarSharedInfo::Match* match : matches) {
    bool isTaking = match->IsWaitingFor(position);
    if (isTaking) match->ProcessedJars.push_back(position);
    bool needToClone = match->ProcessedJars.size() < match->Jars.size();
    int delay = 0;
    for (Match3Slot* slot : match->Slots) {
      Match3Chip* chip = isTaking ? slot->Chip() : nullptr;
      if (chip) {
        chip->GetOrAddComponent<ScoreCounterBlockerComponent>();
        auto* score = chip->GetComponent<ScoreComponent>();
        int32_t value = score ? *score->Score : 1;
        total += value;
        jar->DecreaseScore(results, value);
        auto copy = std::make_shared<Match3Chip>(chip->ChipId);
        for (const Component* component : chip->Components()) copy->AddComponent(component->Clone());
        results.AddViewResult(
            RainbowJarCollectChipViewResult{std::move(copy), delay, needToClone, jar->Score, slot->Pos, position},
            start + kUncorkDuration);
        if (!needToClone) TakeOffBoard(results, *slot);
      }
      delay += kPieceDuration;
    }
    start += delay + kFlyToJarDuration;
    if (!isTaking || !info.IsAllMatchesConnectedToJarProcessed(position)) continue;
    results.AddViewResult(RainbowJarCorkAnimationResult{position}, start);
    if (total == 0) continue;
    start += kCorkDuration;
    results.AddViewResult(ScoreIncreasedResult{results.Keep(std::span<const Vec2Int>(&position, 1)), total}, start);
  }
  if (info.IsAllMatchesAndJarProcessed()) info.Clear();
}

// Without a score or a view of its own.
void CommonJarMatchCounterComponent::TakeOffBoard(GameBoardResults& results, Match3Slot& slot) {
  Match3Chip& chip = *slot.Chip();
  bool goesAtOnce = chip.HasComponent<DestructImmediatelyChipComponent>();
  chip.RemoveAllComponents();
  chip.AddComponent<DestructibleChipComponent>();
  chip.AddComponent<DestructChipFinalizerComponent>();
  if (goesAtOnce) chip.AddComponent<DestructImmediatelyChipComponent>();
  results.AddEvent<ChipDestroyAttempt>(&slot, 0);
}

// ---- CommonJarReactorComponent ----

void CommonJarReactorComponent::ProcessSuccessMatch(GameBoardResults& results,
                                                    const SuccessMatchTriggeredEvent& event) {
  const SuccessMatchEvent& match = *event.InnerEvent;
  if (!Triggers.IsValidTriggerEvent(event) || !WillReactOnThisMatchingType(*match.slot)) return;
  if (Contains(*matchesIds, match.MatchID)) return;
  matchesIds->push_back(match.MatchID);
  Register(results, match.MatchID, match.AffectedSlots);
}

void CommonJarReactorComponent::ProcessDoubleEnchanted(GameBoardResults& results,
                                                       const DoubleEnchantedTriggeredEvent& event) {
  if (!Triggers.IsValidTriggerEvent(event) || !WillReactOnThisMatchingType(*event.InnerEvent->slot)) return;
  Match3Slot* slot = event.SenderComponent->Slot();
  if (slot->Chip()) Register(results, SingleChipToFakeMatchId(*slot->Chip()), {&slot, 1});
}

void CommonJarReactorComponent::Register(GameBoardResults& results, int32_t matchId,
                                         std::span<Match3Slot* const> slots) {
  const auto* jar = Chip()->GetComponent<CommonJarComponent>();
  if (!jar || !jar->SharedInfo()) return;
  CommonJarSharedInfo& info = *jar->SharedInfo();
  info.UpdateSharedDelay(results.LastUnprocessedEventTimeOffset());
  for (const Match3Slot* slot : slots) {
    if (slot->Chip()) slot->Chip()->GetOrAddComponent<DestructViewResultsLockerComponent>();
  }
  Vec2Int position = Slot()->Pos;
  if (!info.AddConnectedJarAndMatchInfo(position, matchId, slots)) {
    GameBoard()->Loger.LogError("you are trying to add multiple times the same pair: matchId " +
                                std::to_string(matchId) + " and jar" + position.ToString());
  }
  results.AddEvent<ActivateJarEvent>(Slot(), 0);
}

bool HoneyJarReactorComponent::WillReactOnThisMatchingType(const Match3Slot& slot) const {
  return ColourAt(&slot) == ChipMatching::Yellow;
}

void DefineJars(PieceDefinitions& pieces) {
  pieces.Components<CommonJarComponent, CommonJarMatchCounterComponent, HoneyJarReactorComponent,
                    RainbowJarReactorComponent>();
  const auto jar = [&](const std::string& name, int score) -> FeatureDefinition& {
    return pieces.Feature(name + '_' + std::to_string(score))
        .With(Make<CommonJarComponent>(score))
        .With<CommonJarMatchCounterComponent, ImmovableChipComponent, DestructibleChipComponentLocker>()
        .With(Destruction());
  };
  for (int score = 1; score <= 12; ++score) {
    jar("RainbowJar", score).With<RainbowJarReactorComponent>();
    jar("HoneyJar", score).With<HoneyJarReactorComponent>();
  }
  pieces.Goal<RainbowJarCollectedTarget>().Needs<RainbowJarReactorComponent>();
  pieces.Goal<HoneyJarCollectedTarget>().Needs<HoneyJarReactorComponent>();
}

}  // namespace lumora::puzzle
