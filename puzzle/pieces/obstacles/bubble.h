#pragma once
#include "puzzle/animations/goals/flights.h"
#include "puzzle/features/bubble.h"
#include "puzzle/view/board/animated_view.h"
#include "puzzle/view/effects/effects.h"

// Bubbles over cells.
namespace lumora {

// Lies over a cell until a piece is destroyed there.
class BubbleView final : public AnimatedViewOf<BubbleView> {
 public:
  static constexpr const char* POOL_KEY = "BubbleView";

  void Spawn(Vec3 startPosition, Vec3 targetPosition);
  void Pop();  // where it was flying to
  void Hide() { Owner().SetActive(false); }
  Object* PieceRootTransform() const { return pieceRootTransform.Get(); }

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  Ref<Object> pieceRootTransform;
  Ref<PathMovementView> movementHelper;
};

// A bubble that grows around a piece.
class BubbleFormView final : public PlainEffectView<BubbleFormView> {
 public:
  static constexpr const char* POOL_KEY = "BubbleFormView";
  Object* PieceRootTransform() const { return pieceRootTransform.Get(); }
  void Describe(Fields& fields) override { fields("pieceRootTransform", pieceRootTransform); }
  void CheckContent(ContentCheck& check) const override;

 private:
  Ref<Object> pieceRootTransform;
};

// Marks a cell that bubbles could come from. Unused in this game.
struct BubblePoolView final : PictureViewOf<BubblePoolView> {
  static constexpr const char* POOL_KEY = "BubblePoolView";
  Ref<lumora::BehaviourPool> BehaviourPool;
  void SpawnBubble() {}
};

// From then on the bubble moves with its piece.
class PlayAddBubbleAnimation final : public Animation<puzzle::AddBubbleViewResult> {
  void Play(const puzzle::AddBubbleViewResult& result, const Cue& cue) override;
};

class PlayRemoveBubbleAnimation final : public FlightAnimation<puzzle::RemoveBubbleViewResult> {
  void Play(const puzzle::RemoveBubbleViewResult& bubble, const Cue& cue) override;
};

}  // namespace lumora
