#pragma once
#include <functional>
#include <optional>
#include <string>

#include "engine/geometry/math.h"
#include "engine/objects/bound_event.h"
#include "puzzle/features/obstacles/drop_piece.h"
#include "puzzle/view/animated_view.h"
#include "puzzle/view/chip_views.h"

// Special pieces that throw something onto the board or to the goals, and what they throw; and those that hide or hold
// others.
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

struct BubbleGeneratorView final : AnimatedViewOf<BubbleGeneratorView> {
  static constexpr const char* POOL_KEY = "BUBBLE_GENERATOR";
  void PlayGenerateBubble() { Trigger("Generate"); }
};

// Lies over a cell until a piece is destroyed there.
class BubbleView final : public AnimatedViewOf<BubbleView> {
 public:
  static constexpr const char* POOL_KEY = "BubbleView";

  void Spawn(Vec3 startPosition, Vec3 targetPosition);
  void Pop();  // where it was flying to
  void Hide() { Owner().SetActive(false); }
  Object* PieceRootTransform() const { return pieceRootTransform.Get(); }

  void Describe(Fields& fields) override;

 private:
  Ref<Object> pieceRootTransform;
  Ref<PathMovementView> movementHelper;
};

// --- tickets

struct TicketGeneratorView final : AnimatedViewOf<TicketGeneratorView> {
  static constexpr const char* POOL_KEY = "TICKET_GENERATOR";
  void PlayGenerateTicket() { Trigger("Generate"); }
};

class TicketBlockerChipView final : public BaseChipView, public IFallible {
 public:
  static constexpr const char* POOL_KEY = "TicketBlockerPoolKey";

  void Spawn(Vec3 startPosition, Vec3 targetPosition);
  void Hide() { Owner().SetActive(false); }
  void Show() { Owner().SetActive(true); }
  void PlayDestroy();  // where it was flying to
  void PlayPressTicket();
  void StartFalling() override;
  void StopFalling() override;

  void Describe(Fields& fields) override;
  std::string PoolKey() const override { return POOL_KEY; }
  void Created() override;

 private:
  std::string pressTicket = "NonTap";
  Ref<Animator> animator;
  Ref<PathMovementView> movementHelper;
};

// --- presents that must come down to a receiver

class DropPieceView final : public IPoolable {
 public:
  using DropPieceType = puzzle::DropPieceComponent::DropPieceType;

  DropPieceType Type() const { return type; }
  int TotalSprites() const { return static_cast<int>(sprites.size()); }
  int SpriteIndex() const { return spriteIndex; }
  void SetSpriteIndex(int index);  // begins anew after the last

  void Describe(Fields& fields) override;
  std::string PoolKey() const override;

 private:
  DropPieceType type = DropPieceType::DropPiece_1x1;
  std::vector<std::shared_ptr<Sprite>> sprites;
  Ref<SpriteRenderer> spriteRenderer;
  int spriteIndex = 0;
};
template <>
inline constexpr std::string_view EnumNames<DropPieceView::DropPieceType>[] = {"DropPiece_1x1", "DropPiece_2x1",
                                                                               "DropPiece_2x2"};
struct DropPieceReceiverView final : PictureViewOf<DropPieceReceiverView> {
  static constexpr const char* POOL_KEY = "DropPieceReceiverView";
};

// --- what hides or holds a piece

class Net final : public AnimatedViewOf<Net> {
 public:
  static constexpr const char* POOL_KEY = "Net";
  lumora::Animator* Animator() const { return animator.Get(); }
};

class BuriedCrystalView final : public MovableChipView {
 public:
  static constexpr const char* POOL_KEY = "BuriedCrystalChipView";
  void PlayExplodeAnimation();
  void Describe(Fields& fields) override { fields("animator", animator); }
  std::string PoolKey() const override { return POOL_KEY; }

 private:
  Ref<Animator> animator;
};

}  // namespace lumora
