#pragma once

#include <memory>
#include <span>
#include <vector>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/features/trigger.h"

namespace lumora::puzzle {

// A jar wants a number of pieces; at 0 it is destroyed. A hit counts as one piece. Pieces beside it that are enchanted
// twice fly into it, and in swap-and-match levels matches beside it. The rainbow jar takes every colour, the honey jar
// only yellow.
//
// One match may lie beside several jars. They all show it, one after the other on one timeline, and the last one takes
// the pieces off the board. What they must know of each other for that is in their CommonJarSharedInfo.

// ---- what the view sees ----

struct UpdateRainbowJarLabelViewResult {
  Vec2Int slotPos;
  int32_t newScore;
};
struct RainbowJarUncorkAnimationResult {
  Vec2Int Slot;
};
struct RainbowJarCorkAnimationResult {
  Vec2Int Slot;
};
struct RainbowJarCollectChipViewResult {
  std::shared_ptr<const Match3Chip> Chip;  // a copy: the piece itself may be gone
  int32_t CollectDelay;                    // milliseconds
  bool NeedToClone;                        // the piece stays for other jars
  int32_t NewScore;
  Vec2Int SlotWithChipToCollect;
  Vec2Int SlotWithJar;
};

struct ActivateJarEvent : GameBoardBaseEvent {};  // collect what lies beside this jar

// The matches of the moment and the jars beside them.
class CommonJarSharedInfo {
 public:
  struct Match {
    int32_t Id;
    std::vector<Match3Slot*> Slots;
    std::vector<Vec2Int> Jars;           // that want it
    std::vector<Vec2Int> ProcessedJars;  // that have shown it

    bool IsWaitingFor(Vec2Int jar) const;
  };

  int32_t SharedDelay = 0;  // when all jars start to open
  void UpdateSharedDelay(int32_t newDelay) { SharedDelay = std::max(newDelay, SharedDelay); }

  // False when the pair is known already.
  bool AddConnectedJarAndMatchInfo(Vec2Int jar, int32_t matchId, std::span<Match3Slot* const> slots);
  // All matches of the jar's group, the biggest first: jars that share a match are one group, and so on.
  std::vector<Match*> GetSortedMatchesForJarPosition(Vec2Int jar);
  bool IsAllMatchesConnectedToJarProcessed(Vec2Int jar) const;
  bool IsAllMatchesAndJarProcessed() const;
  void Clear() { matches.clear(); }

 private:
  std::vector<Match> matches;  // in the order of their registration
};

class CommonJarComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.RainbowJar.CommonJarComponent");
    is.Priority(100);
    is.SubPriority(1);
    is.Handles<&CommonJarComponent::ProcessInit>();
    is.Handles<&CommonJarComponent::ProcessChipDestroyAttempt>();
    is.Key<&CommonJarComponent::Score>("Score");
  }
  explicit CommonJarComponent(int32_t score = 0) : Score(score) {}
  bool GetLockedComponents(ComponentTypes& locked) const override {
    return Score > 0 && Lock<DestructImmediatelyChipComponent>(locked);
  }

  int32_t Score;                                                           // pieces still wanted
  CommonJarSharedInfo* SharedInfo() const { return (*sharedInfo).get(); }  // null until the jar starts
  void DecreaseScore(GameBoardResults& results, int32_t delta);            // at 0 the jar is destroyed

 private:
  void ProcessInit(GameBoardResults& results, const InitEvent& event);
  void ProcessChipDestroyAttempt(GameBoardResults& results, const ChipDestroyAttempt& event);
  Fresh<std::shared_ptr<CommonJarSharedInfo>> sharedInfo;
};

// Collects the pieces.
class CommonJarMatchCounterComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.RainbowJar.CommonJarMatchCounterComponent");
    is.Priority(100);
    is.Handles<&CommonJarMatchCounterComponent::Process>();
  }

 private:
  void Process(GameBoardResults& results, const ActivateJarEvent& event);
  static void TakeOffBoard(GameBoardResults& results, Match3Slot& slot);
};

// Notices what happens beside the jar.
class CommonJarReactorComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Priority(101);
    is.Handles<&CommonJarReactorComponent::ProcessInit>();
    is.Handles<&CommonJarReactorComponent::ProcessDoubleEnchanted>();
    is.Handles<&CommonJarReactorComponent::ProcessSuccessMatch>();
    is.Handles<&CommonJarReactorComponent::ProcessChipDestroyed>();
    is.WrittenKey<&CommonJarReactorComponent::Triggers>("Triggers");
  }

 protected:
  virtual bool WillReactOnThisMatchingType(const Match3Slot& slot) const = 0;

 private:
  void ProcessInit(GameBoardResults&, const InitEvent&) { Triggers.Spread(*this); }
  void ProcessChipDestroyed(GameBoardResults&, const ChipDestroyedEvent&) { Triggers.Clear(); }
  void ProcessSuccessMatch(GameBoardResults& results, const SuccessMatchTriggeredEvent& event);
  void ProcessDoubleEnchanted(GameBoardResults& results, const DoubleEnchantedTriggeredEvent& event);
  void Register(GameBoardResults& results, int32_t matchId, std::span<Match3Slot* const> slots);

  MatchDoubleEnchantedSpreader Triggers;
  Fresh<std::vector<int32_t>> matchesIds;  // a match that touches several sides counts once
};

class RainbowJarReactorComponent : public CommonJarReactorComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.RainbowJar.RainbowJarReactorComponent");
    CommonJarReactorComponent::Describe(is);
  }

 private:
  bool WillReactOnThisMatchingType(const Match3Slot&) const override { return true; }
};

class HoneyJarReactorComponent : public CommonJarReactorComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.RainbowJar.HoneyJarReactorComponent");
    CommonJarReactorComponent::Describe(is);
  }

 private:
  bool WillReactOnThisMatchingType(const Match3Slot& slot) const override;
};

struct HoneyJarCollectedTarget : DestroyedTarget<HoneyJarCollectedTarget, HoneyJarReactorComponent, false> {
  using DestroyedTarget::DestroyedTarget;
};
struct RainbowJarCollectedTarget : DestroyedTarget<RainbowJarCollectedTarget, RainbowJarReactorComponent, false> {
  using DestroyedTarget::DestroyedTarget;
};

}  // namespace lumora::puzzle
