#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/draw/drawable.h"
#include "engine/time/tween.h"
#include "puzzle/core/matching/chip_matching.h"
#include "puzzle/view/board/chip_view_container.h"

// What is seen of pieces. Each of these views stands in the container of its piece.
namespace lumora {

class Sprite;
class SpriteRenderer;

template <>
inline constexpr std::string_view EnumNames<puzzle::ChipMatching>[] = {
    "", "Blue", "Green", "Orange", "Purple", "Red", "White", "Yellow", "Fruit", "Barrel", "Bonus", "Random"};

// Moves whatever stands on one sorting layer to another, in the whole view, inactive parts too.
void ChangeSortingLayer(const Object& view, SortingLayer from, SortingLayer to);

// A view that shows that its piece is falling.
class IFallible {
 public:
  virtual ~IFallible() = default;
  virtual void StartFalling() = 0;
  virtual void StopFalling() = 0;
};

// A view that gives way under a finger when its piece can't go like that.
class IPressable {
 public:
  virtual ~IPressable() = default;
  virtual void PlayPress() = 0;
};

// Its object has a child "Base", which holds what belongs to the piece itself and sorts as one thing, and may have a
// child "FX" for its effects.
class BaseChipView : public IPoolable {
 public:
  Ref<Object> Model;
  Ref<SortingGroup> ModelSortingGroup;
  Ref<Object> FxModel;

  void Created() override;
};

class MovableChipView : public BaseChipView {
 public:
  static constexpr const char* POOL_KEY = "RegularPieceView";

  Ref<SpriteRenderer> RegularChipView;  // the picture of the piece

  // Where the piece stands. All that is seen of it moves through the player there, which learns this view's clips.
  void StandOn(ChipViewContainer& chip);

  void SetVisible(bool isVisible);
  void PlayChipFall();  // it lands
  virtual void StartPlayDestroy();
  virtual void StopPlayDestroy();

  std::string PoolKey() const override { return POOL_KEY; }
  void OnRemoveFromPool() override;
  void Created() override;

 protected:
  void PlayOnContainer(const char* clip);
  void StopOnContainer(const char* clip);

  Ref<ChipViewContainer> Container;
  Ref<ClipPlayer> ContainerAnimation;
};

// A piece of some colour.
class RegularPieceView : public MovableChipView {
 public:
  // What a tap on its group would leave.
  enum class IndicatorType { Regular, Rocket, Bomb, ColorBomb };

  puzzle::ChipMatching ColorID() const { return colorID; }
  void UpdateIndicator(IndicatorType type, bool rotate90 = false, bool silent = false);

  void StartPlayDestroy() override;  // it bursts
  bool HasBurst() const { return hasBurst; }
  void StopPlayDestroy() override;
  void StartPlayMatchPop();
  void StopPlayMatchPop();  // unused in this game
  // It turns while it flies to its goal; its effects stay behind.
  void StartPlayCollect();
  void StopPlayCollect();  // unused in this game
  // It swells softly, over and over. An offset in seconds lets a wave run through several pieces.
  void StartPlayHint(float offset);
  void StopPlayHint();
  void PlayPressSingleChip();  // it can't go alone

  void Describe(Fields& fields) override;
  std::string PoolKey() const override;
  void OnAddToPool(Object& poolRoot) override;
  void OnRemoveFromPool() override;

 protected:
  puzzle::ChipMatching colorID = puzzle::ChipMatching::None;

 private:
  std::string pieceanimationsDestroy = "Zudader_RegularPiece_Destroyed";
  std::string pressSingleChip = "PieceAnimations-NonTap";
  Ref<ClipPlayer> animationController;
  Ref<SpriteRenderer> indicatorRenderer;
  std::vector<std::shared_ptr<Sprite>> indicators;  // by IndicatorType
  bool hasBurst = false;
  Tween hint, indicatorShake;
};

// --- pieces that hang together

class SolidBodyView final : public MovableChipView {
 public:
  static constexpr const char* Solid_POOL_KEY = "SolidBody";
  std::string PoolKey() const override { return Solid_POOL_KEY; }
  void Describe(Fields&) override {}
};

class PartOfSolidBodyView final : public MovableChipView {
 public:
  static constexpr const char* POOL_KEY = "PartOfBody";
  void SetColor(const Color& color);
  std::string PoolKey() const override { return POOL_KEY; }
  void Describe(Fields& fields) override;

 private:
  Ref<SpriteRenderer> spriteRenderer;
};

}  // namespace lumora
