#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <string>

#include "puzzle/core/events/events.h"
#include "puzzle/core/matching/bonus.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/core/turn/score.h"
#include "puzzle/features/goal_events.h"

namespace lumora::puzzle {

// The goals of a level, beside the core's ColorPieceCollectedTarget. Each counts one kind of event, and says how it is
// shown.

template <class T>
std::string_view QuestTargetName() {
  static const std::string name = "M3C.Managers.Quests.Targets." + std::string(ShortTypeName<T>());
  return name;
}

// One class of goals, as level documents name it.
struct QuestTargetClass {
  std::string fullName;
  std::shared_ptr<GameBoardCollectableTarget> (*make)(int32_t targetAmount);
  bool (*includes)(const QuestTargetBase& target);  // is the goal of this class or of one derived from it?

  static const QuestTargetClass* Find(std::string_view fullName);  // null when there is none
  template <class T>
  static const QuestTargetClass& Of() {
    return *Find(QuestTargetName<T>());
  }
};
// A new goal of this full class name, or null when there is none.
std::shared_ptr<GameBoardCollectableTarget> MakeQuestTarget(std::string_view fullName, int32_t targetAmount);

// The dragon's coin flies to its goal.
struct DragonCoinCollectResult {
  Vec2Int Slot;
  const QuestTargetBase* Target;
};

// The same for a sprout and a drop piece; their goals show an ordinary ChipCollectedResult so far.
struct SproutCollectedResult {
  Vec2Int SlotIndex;
  const QuestTargetBase* Target;
};
struct DropPieceCollectedViewResult {};

// A goal of the class Self that counts events E: Self says in Collect what one is worth. Pieces with a Piece component
// are marked as counting for it.
template <class Self, class E, class Piece = void>
class EventTarget : public GameBoardCollectableTarget {
 public:
  using GameBoardCollectableTarget::GameBoardCollectableTarget;
  std::string_view FullName() const override { return QuestTargetName<Self>(); }
  bool IsCollectable(const Match3Chip* chip) const override {
    if constexpr (std::is_void_v<Piece>) return false;
    auto isPiece = [](const ComponentClass* type) { return type->id == TypeId<Piece>(); };
    return chip && std::ranges::any_of(chip->GetMakeup().Classes(), isPiece);
  }
  void Describe(DocumentFields& fields) override { fields.Field("TargetAmount", TargetAmount); }

 protected:
  void Count(GameBoardResults& results, const GameBoardBaseEvent& event, Match3Slot& slot) override {
    if (const E* happened = event.As<E>()) static_cast<Self*>(this)->Collect(results, *happened, slot);
  }
  void Add(GameBoardResults& results, int32_t value, Vec2Int position, int start = 0,
           std::optional<int32_t> chipId = {}) {
    currentAmount += value;
    results.AddViewResult(ChipCollectedResult{0, position, this, chipId, currentAmount, 1}, start);
  }
  void ShowScore(GameBoardResults& results, int32_t score, Vec2Int position, int start) {
    results.AddViewResult(ScoreIncreasedResult{results.Keep(std::span<const Vec2Int>(&position, 1)), score}, start);
  }
};

// ---- bonus pieces that went off; each kind has its own goal ----

struct BonusCollectTarget : EventTarget<BonusCollectTarget, ActivateBonusTargetEvent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const ActivateBonusTargetEvent& event, Match3Slot& slot) {
    Add(results, 1, slot.Pos, 0, event.ChipId);
  }
};
template <class Self>
struct BonusTargetOf : BonusCollectTarget {
  using BonusCollectTarget::BonusCollectTarget;
  std::string_view FullName() const override { return QuestTargetName<Self>(); }
};
struct RocketCollectTarget : BonusTargetOf<RocketCollectTarget> {
  using BonusTargetOf::BonusTargetOf;
};
struct BombCollectTarget : BonusTargetOf<BombCollectTarget> {
  using BonusTargetOf::BonusTargetOf;
};
struct BulbCollectTarget : BonusTargetOf<BulbCollectTarget> {
  using BonusTargetOf::BonusTargetOf;
};
struct BombPlusBombCollectTarget : BonusTargetOf<BombPlusBombCollectTarget> {
  using BonusTargetOf::BonusTargetOf;
};
struct BombPlusRocketCollectTarget : BonusTargetOf<BombPlusRocketCollectTarget> {
  using BonusTargetOf::BonusTargetOf;
};
struct RocketPlusRocketCollectTarget : BonusTargetOf<RocketPlusRocketCollectTarget> {
  using BonusTargetOf::BonusTargetOf;
};
struct RocketPlusRocketPlusBombCollectTarget : BonusTargetOf<RocketPlusRocketPlusBombCollectTarget> {
  using BonusTargetOf::BonusTargetOf;
};
struct BulbPlusBulbCollectTarget : BonusTargetOf<BulbPlusBulbCollectTarget> {
  using BonusTargetOf::BonusTargetOf;
};
struct BulbPlusRocketCollectTarget : BonusTargetOf<BulbPlusRocketCollectTarget> {
  using BonusTargetOf::BonusTargetOf;
};
struct BulbPlusBombCollectTarget : BonusTargetOf<BulbPlusBombCollectTarget> {
  using BonusTargetOf::BonusTargetOf;
};

// ---- destroyed pieces of one kind ----

class ChestComponent;
class CrateComponent;
class GoldenOreComponent;
class HoneyJarReactorComponent;
class MobileBlockerComponent;
class RainbowJarReactorComponent;

template <class Self, class Piece, bool kShowsPiece>
class DestroyedTarget : public EventTarget<Self, ChipDestroyedEvent, Piece> {
 public:
  using EventTarget<Self, ChipDestroyedEvent, Piece>::EventTarget;
  void Collect(GameBoardResults& results, const ChipDestroyedEvent& event, Match3Slot& slot) {
    if (!this->IsCollectable(event.DestroyedChip)) return;
    this->Add(results, 1, slot.Pos, 0, kShowsPiece ? std::optional(event.DestroyedChip->ChipId) : std::nullopt);
  }
};
struct ChestCollectedTarget : DestroyedTarget<ChestCollectedTarget, ChestComponent, false> {
  using DestroyedTarget::DestroyedTarget;
};
struct CrateCollectedTarget : DestroyedTarget<CrateCollectedTarget, CrateComponent, true> {
  using DestroyedTarget::DestroyedTarget;
};
struct GoldenOreCollectedTarget : DestroyedTarget<GoldenOreCollectedTarget, GoldenOreComponent, true> {
  using DestroyedTarget::DestroyedTarget;
};
struct HoneyJarCollectedTarget : DestroyedTarget<HoneyJarCollectedTarget, HoneyJarReactorComponent, false> {
  using DestroyedTarget::DestroyedTarget;
};
struct RainbowJarCollectedTarget : DestroyedTarget<RainbowJarCollectedTarget, RainbowJarReactorComponent, false> {
  using DestroyedTarget::DestroyedTarget;
};
struct TicketCollectedTarget : DestroyedTarget<TicketCollectedTarget, MobileBlockerComponent, true> {
  using DestroyedTarget::DestroyedTarget;
};

// ---- what other special pieces report ----

class CrystalBallComponent;
class DropPieceComponent;
class MagicCarpetComponent;
class MagicMirrorComponent;
class RunestoneComponent;
class SproutComponent;
class TorchComponent;

struct BubbleCollectedTarget : EventTarget<BubbleCollectedTarget, BubbleRemoved> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const BubbleRemoved& event, Match3Slot& slot) {
    Add(results, 1, slot.Pos, 0, event.ChipId);
  }
};

struct CrystalBallCollectedTarget
    : EventTarget<CrystalBallCollectedTarget, CrystalBallRemovedEvent, CrystalBallComponent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const CrystalBallRemovedEvent& event, Match3Slot& slot) {
    Add(results, 1, event.slot->Pos, 1200);
    ShowScore(results, 1, slot.Pos, 1000);
  }
};

struct DragonCoinCollectedTarget : EventTarget<DragonCoinCollectedTarget, DragonCoinCollectedEvent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const DragonCoinCollectedEvent&, Match3Slot& slot) {
    results.AddViewResult(DragonCoinCollectResult{slot.Pos, this});
    ++currentAmount;
  }
};

struct DropPieceCollectedTarget : EventTarget<DropPieceCollectedTarget, DropPieceCollectedEvent, DropPieceComponent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const DropPieceCollectedEvent& event, Match3Slot& slot) {
    Add(results, 1, slot.Pos, 0, event.ChipId);
  }
};

struct MagicCarpetCollectedTarget : EventTarget<MagicCarpetCollectedTarget, MagicCarpetRemoved, MagicCarpetComponent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const MagicCarpetRemoved&, Match3Slot& slot) {
    Add(results, 1, slot.Pos, 1400);
  }
};

struct MagicMirrorCollectedTarget
    : EventTarget<MagicMirrorCollectedTarget, MagicMirrorRemovedEvent, MagicMirrorComponent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const MagicMirrorRemovedEvent& event, Match3Slot& slot) {
    Add(results, 1, event.slot->Pos, 1600);
    ShowScore(results, 1, slot.Pos, 1600);
  }
};

struct RadioNoteCollectedTarget : EventTarget<RadioNoteCollectedTarget, RadioActivatedEvent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const RadioActivatedEvent& event, Match3Slot&) {
    Add(results, 1, event.slot->Pos, 0, event.ChipId);
  }
};

struct RunestoneCollectedTarget : EventTarget<RunestoneCollectedTarget, RunestoneRemovedEvent, RunestoneComponent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const RunestoneRemovedEvent& event, Match3Slot& slot) {
    Add(results, 1, event.slot->Pos, 1200);
    ShowScore(results, 1, slot.Pos, 1000);
  }
};

struct SproutCollectedTarget : EventTarget<SproutCollectedTarget, GrowSproutEvent, SproutComponent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const GrowSproutEvent& event, Match3Slot& slot) {
    if (!IsCollectable(event.DestroyedChip)) return;
    Add(results, event.Score, event.slot->Pos, 1200);
    ShowScore(results, event.Score, slot.Pos, 1000);
  }
};

struct TorchCollectedTarget : EventTarget<TorchCollectedTarget, TorchActivatedEvent, TorchComponent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const TorchActivatedEvent&, Match3Slot& slot) {
    Add(results, 1, slot.Pos, 750);
  }
};

struct WishingWellDropCollectedTarget : EventTarget<WishingWellDropCollectedTarget, DropCollectedEvent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const DropCollectedEvent& event, Match3Slot& slot) {
    Add(results, event.Score, event.slot->Pos, 1800);
    ShowScore(results, event.Score, slot.Pos, 1300);
  }
};

}  // namespace lumora::puzzle
