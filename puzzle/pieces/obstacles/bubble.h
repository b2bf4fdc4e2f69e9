#pragma once
#include "puzzle/animations/goals/flights.h"
#include "puzzle/features/bubble.h"
#include "puzzle/view/board/animated_view.h"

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

class PlayRemoveBubbleAnimation final : public FlightAnimation<puzzle::RemoveBubbleViewResult> {
  void Play(const puzzle::RemoveBubbleViewResult& bubble, const Cue& cue) override;
};

}  // namespace lumora
