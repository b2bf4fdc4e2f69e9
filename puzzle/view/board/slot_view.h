#pragma once
#include <memory>

#include "engine/geometry/math.h"
#include "puzzle/core/board/vec2int.h"
#include "puzzle/view/board/chip_view_container.h"

namespace lumora {

class Sprite;
class SpriteRenderer;
using puzzle::Vec2Int;

// A cell of the board on the screen, with its background and its part of the border around all cells.
class Match3SlotView final : public IPoolable {
 public:
  static constexpr const char* POOL_KEY = "SlotView";

  // The piece that stands here, or is on its way here. Kept up to date by whoever moves, adds and removes pieces.
  Ref<ChipViewContainer> Chip;
  Ref<ChipViewContainer> Taken;  // the last one that was taken from here, for what flies from here to its goal
  Vec2Int Coordinate;
  bool IsEmpty = false;  // a hole of the level
  lumora::ViewCache ViewCache;
  void PlaceAt(Vec2Int coordinate, bool isEmpty);

  // --- border: which parts show
  enum EdgeState { NoEdge = 0, Left = 1, Center = 2, Right = 4 };  // flags, as seen facing outward
  enum class CornerState { None, Inner, Outer };
  void SetEdgesStates(EdgeState right, EdgeState top, EdgeState left, EdgeState bottom);
  void SetCornersState(CornerState topRight, CornerState topLeft, CornerState bottomLeft, CornerState bottomRight);

  std::shared_ptr<Sprite> GetSprite() const;  // the background

  void Describe(Fields& fields) override;
  std::string PoolKey() const override { return POOL_KEY; }
  void OnAddToPool(Object& poolRoot) override;

 private:
  struct Edge {
    Ref<Object> left, center, right;
    void Describe(Fields& fields);
    void Show(EdgeState state) const;
  };
  struct Edges {
    Edge Right, Top, Left, Bottom;
    void Describe(Fields& fields);
  };
  struct Corners {
    Ref<Object> TopRight, TopLeft, BottomLeft, BottomRight;
    void Describe(Fields& fields);
  };
  struct Outline {
    Edges edges;
    Corners inner, outer;
    void Describe(Fields& fields);
  };
  Outline outline;
  Ref<SpriteRenderer> spriteRenderer;
  Color otherColor;  // of the ground in every other cell, like on a chessboard
};

// No cell at all, or a hole.
inline bool IsEmpty(const Match3SlotView* slot) { return !slot || slot->IsEmpty; }

}  // namespace lumora
