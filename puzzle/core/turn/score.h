/*
 * Works out what destroyed pieces are worth and who reports it. ScoreComponent holds a piece's
 * Score and the group it was destroyed with; ScoreTotalCounterComponent reads both, reports a
 * single score or the group's sum, and sets what it reported to 0. BombScoreCounterComponent takes
 * over on pieces that report together: it locks the single reporter and shares a collection that
 * is reported once.
 */
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"
#include "puzzle/core/matching/group.h"

namespace lumora::puzzle {

// What a piece adds to the goals when it is destroyed: 1, or more when it is enchanted. A tap group reports its sum
// once, through the first of its pieces to be handled.

struct ScoreCalculatedEvent : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
  int32_t ScoreValue;
};

// AffectedPositions owns nothing. The senders build their positions in local storage and pass them
// through results.Keep, so the view does not get a span of a dead vector.
struct ScoreIncreasedResult {
  std::span<const Vec2Int> AffectedPositions;
  int32_t ScoreValue;
};

// Marks a piece whose destruction counts for a goal.
class CollectableFlagComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) { is.Named("M3C.GameplayFeatures.Collectable.CollectableFlagComponent"); }
};

// Something on a piece that raises its score.
class EnchantmentComponent : public ChipComponent {
 public:
  virtual int32_t PieceScore() const = 0;
};

// Keeps the piece's worth up to date: it is worked out at the start and on each enchantment, and
// again at destruction unless a group has already fixed it.
class ScoreComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Score.ScoreComponent");
    is.Priority(1000);
    is.Handles<&ScoreComponent::ProcessGroupDestroyed>();
    is.Handles<&ScoreComponent::ProcessChipDestroyed>();
    is.Handles<&ScoreComponent::ProcessDoubleEnchanted>();
    is.Handles<&ScoreComponent::ProcessInit>();
    is.Handles<&ScoreComponent::ProcessEnchanted>();
    is.Key<&ScoreComponent::Score>("Score");
  }

  Fresh<int32_t> Score = 0;
  void CalculateScore();
  bool IsAffectedByMatch() const { return bool(*destroyedWith); }
  // Reads through the group reference, so IsAffectedByMatch must be true first.
  std::span<Match3Slot* const> SlotsInvolvedInMatch() const { return (*destroyedWith)->Slots; }
  // For features that take the piece's score for themselves.
  void RemoveSlotFromMatch() { destroyedWith = GroupRef(); }
  std::string ToString() const override { return "Score: " + std::to_string(*Score); }

 private:
  void ProcessGroupDestroyed(GameBoardResults&, const GroupDestroyedEvent& event) {
    if (IsAffectedByMatch()) return;
    CalculateScore();
    destroyedWith = GroupRef(event.Group);
  }
  // In a group the first piece to report sets the others to 0; working the score out again here
  // would make them report a second time.
  void ProcessChipDestroyed(GameBoardResults&, const ChipDestroyedEvent&) { CalculateUnlessInMatch(); }
  void ProcessDoubleEnchanted(GameBoardResults&, const ChipDoubleEnchantedEvent&) { CalculateUnlessInMatch(); }
  void ProcessInit(GameBoardResults&, const InitEvent&) { CalculateScore(); }
  void ProcessEnchanted(GameBoardResults&, const EnchantedEvent&) { CalculateScore(); }
  void CalculateUnlessInMatch() {
    if (!IsAffectedByMatch()) CalculateScore();
  }
  Fresh<GroupRef> destroyedWith;
};

// Reports the score of its piece, or of the whole group it went with.
class ScoreTotalCounterComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Score.ScoreTotalCounterComponent");
    is.Handles<&ScoreTotalCounterComponent::ProcessEvent>();
    is.Key<&ScoreTotalCounterComponent::SpawnViewResult>("SpawnViewResult");
  }
  explicit ScoreTotalCounterComponent(bool spawnViewResult = true) : SpawnViewResult(spawnViewResult) {}

  bool SpawnViewResult;
  std::string ToString() const override { return std::string("Visuals on: ") + (SpawnViewResult ? "True" : "False"); }

 private:
  void ProcessEvent(GameBoardResults& results, const ChipDestroyedEvent& event);
  void Report(GameBoardResults& results, std::span<const Vec2Int> positions, int32_t score);
};

// Reports the scores of several pieces together, once.
class BombScoreCounterComponent : public ChipComponent {
 public:
  // Shared by the linked counters. Items are bare pointers that own nothing; Link adds a counter
  // and its destructor takes it out.
  struct BombScoreCounterComponentCollection {
    static constexpr std::string_view kDocumentName =
        "M3C.GameplayFeatures.Score.BombScoreCounterComponent+BombScoreCounterComponentCollection";
    std::vector<BombScoreCounterComponent*> Items;
    bool Processed = false;
    void Describe(DocumentFields& fields);
  };

  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Score.BombScoreCounterComponent");
    is.Handles<&BombScoreCounterComponent::ProcessEvent>();
    is.Key<&BombScoreCounterComponent::linked>("LinkedScoreCounters");
  }
  // Starts with an empty collection: a counter is not in Items until Link is called, so unlinked
  // it reports nothing.
  BombScoreCounterComponent() : linked(std::make_shared<BombScoreCounterComponentCollection>()) {}
  // A copy gets its own collection, so a report by the original's partners does not mark the copy
  // as processed.
  BombScoreCounterComponent(const BombScoreCounterComponent& other)
      : ChipComponent(other), linked(std::make_shared<BombScoreCounterComponentCollection>()) {}
  ~BombScoreCounterComponent() override { std::erase(linked->Items, this); }

  // Makes this one report together with the others of the collection.
  void Link(std::shared_ptr<BombScoreCounterComponentCollection> counters) {
    // It leaves the old collection first, so that it is listed in one place and the destructor,
    // which looks only in linked, finds it.
    std::erase(linked->Items, this);
    linked = std::move(counters);
    linked->Items.push_back(this);
  }
  bool GetLockedComponents(ComponentTypes& locked) const override { return Lock<ScoreTotalCounterComponent>(locked); }

 private:
  void ProcessEvent(GameBoardResults& results, const ChipDestroyedEvent& event);
  std::shared_ptr<BombScoreCounterComponentCollection> linked;
};

class BombScoreWasCountedFlag : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) { is.Named("M3C.GameplayFeatures.Score.BombScoreWasCountedFlag"); }
};

class ScoreCounterBlockerComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) { is.Named("M3C.GameplayFeatures.Score.ScoreCounterBlockerComponent"); }
  // Only the reporter is locked. ScoreComponent stays, so another piece of the same group can
  // still add this piece's score to its sum.
  bool GetLockedComponents(ComponentTypes& locked) const override { return Lock<ScoreTotalCounterComponent>(locked); }
};

class ScoreTotalCounterComponentLocker : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) { is.Named("M3C.GameplayFeatures.Score.ScoreTotalCounterComponentLocker"); }
  bool GetLockedComponents(ComponentTypes& locked) const override { return Lock<ScoreTotalCounterComponent>(locked); }
};

}  // namespace lumora::puzzle
