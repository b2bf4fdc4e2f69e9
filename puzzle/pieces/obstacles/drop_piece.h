#pragma once
#include "engine/draw/renderers.h"
#include "puzzle/animations/goals/flights.h"
#include "puzzle/features/harvest/drop_piece.h"
#include "puzzle/view/board/animated_view.h"

// Presents that must come down to a receiver.
namespace lumora {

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

// A piece that fell out of the board.
class PlayFlyDropPieceToTarget final : public FlightAnimation<puzzle::CloneDropPiecesToTargetAreaViewResult> {
  void Play(const puzzle::CloneDropPiecesToTargetAreaViewResult& piece, const Cue& cue) override;
};

}  // namespace lumora
