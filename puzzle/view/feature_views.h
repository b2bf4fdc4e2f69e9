#pragma once
#include <functional>
#include <optional>
#include <string>

#include "engine/bound_event.h"
#include "engine/math.h"
#include "puzzle/view/chip_views.h"

// Special pieces that throw something onto the board or to the goals, and what they throw.
namespace lumora {

class PathMovementView;

// A view that shows that its piece is falling.
class IFallible {
 public:
  virtual ~IFallible() = default;
  virtual void StartFalling() = 0;
  virtual void StopFalling() = 0;
};

// --- radios and their notes

class RadioChipView final : public BaseChipView {
 public:
  static constexpr const char* POOL_KEY = "RadioPoolKey";
  void PlayCollect();
  void Describe(Fields& fields) override { fields("animator", animator); }
  std::string PoolKey() const override { return POOL_KEY; }

 private:
  Ref<Animator> animator;
};

// Comes out of its radio with an animation of its own, if it has one, and then flies to its goal.
class NoteView final : public IPoolable {
 public:
  static constexpr const char* POOL_KEY = "NotePoolKey";

  // Without a goal it is complete as soon as it is out.
  void PlayFlyAnimation(Vec3 startPosition, std::optional<Vec3> scorePanelPosition, std::function<void()> complete);
  void MoveToScorePanel();  // called by the animation

  void Describe(Fields& fields) override;
  std::string PoolKey() const override { return POOL_KEY; }

 private:
  BoundEvent<> StartPlayFlyAnimation, FinishFlyAnimation;
  Ref<Object> movemantObject;
  Ref<PathMovementView> movementHelper;
  std::optional<Vec3> scorePanelPosition;
  std::function<void()> complete;
};

// --- bubbles

class BubbleGeneratorView final : public IPoolable {
 public:
  static constexpr const char* POOL_KEY = "BUBBLE_GENERATOR";
  void PlayGenerateBubble();
  void Describe(Fields&) override {}
  std::string PoolKey() const override { return POOL_KEY; }
};

// Lies over a cell until a piece is destroyed there.
class BubbleView final : public IPoolable {
 public:
  static constexpr const char* POOL_Key = "BubbleView";

  void Spawn(Vec3 startPosition, Vec3 targetPosition);
  void Pop();  // where it was flying to
  void Hide() { Owner().SetActive(false); }
  Object* PieceRootTransform() const { return pieceRootTransform.Get(); }

  void Describe(Fields& fields) override;
  std::string PoolKey() const override { return POOL_Key; }

 private:
  Ref<Animator> animator;
  Ref<Object> pieceRootTransform;
  Ref<PathMovementView> movementHelper;
};

// --- tickets

class TicketGeneratorView final : public IPoolable {
 public:
  static constexpr const char* POOL_KEY = "TICKET_GENERATOR";
  void PlayGenerateTicket();
  void Describe(Fields&) override {}
  std::string PoolKey() const override { return POOL_KEY; }
};

class TicketBlockerChipView final : public BaseChipView, public IFallible {
 public:
  static constexpr const char* MobileBlockerPoolKey = "TicketBlockerPoolKey";

  void Spawn(Vec3 startPosition, Vec3 targetPosition);
  void Hide() { Owner().SetActive(false); }
  void Show() { Owner().SetActive(true); }
  void PlayDestroy();  // where it was flying to
  void PlayPressTicket();
  void StartFalling() override;
  void StopFalling() override;

  void Describe(Fields& fields) override;
  std::string PoolKey() const override { return MobileBlockerPoolKey; }
  void Created() override;

 private:
  std::string pressTicket = "NonTap";
  Ref<Animator> animator;
  Ref<PathMovementView> movementHelper;
};

}  // namespace lumora
