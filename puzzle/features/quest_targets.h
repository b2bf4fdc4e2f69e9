#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <string>

#include "puzzle/core/events/events.h"
#include "puzzle/core/matching/bonus.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/core/turn/score.h"
#include "puzzle/features/features.h"

namespace lumora::puzzle {

// What the goals of special pieces are made of, and the goals of the bonuses. Each counts one kind of event, and says
// how it is shown.

// A new goal of this full class name, or null when there is none.
std::shared_ptr<GameBoardCollectableTarget> MakeQuestTarget(std::string_view fullName, int32_t targetAmount);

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
    results.AddViewResult(ChipCollectedResult{0, position, this, chipId, currentAmount, value}, start);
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

// ---- destroyed pieces of one kind; with kShowsPiece, each counts when it has flown to the goal ----

template <class Self, class Piece, bool kShowsPiece>
class DestroyedTarget : public EventTarget<Self, ChipDestroyedEvent, Piece> {
 public:
  using EventTarget<Self, ChipDestroyedEvent, Piece>::EventTarget;
  void Collect(GameBoardResults& results, const ChipDestroyedEvent& event, Match3Slot& slot) {
    if (!this->IsCollectable(event.DestroyedChip)) return;
    this->Add(results, 1, slot.Pos, 0, kShowsPiece ? std::optional(event.DestroyedChip->ChipId) : std::nullopt);
  }
};

}  // namespace lumora::puzzle
