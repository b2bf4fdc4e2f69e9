#pragma once
#include "engine/draw/renderers.h"
#include "puzzle/animations/animation.h"
#include "puzzle/features/magic/wishing_well.h"
#include "puzzle/view/board/animated_view.h"

// Wells, and the drops that they give for what is dunked.
namespace lumora {

class WishingWellView final : public AnimatedViewOf<WishingWellView> {
 public:
  static constexpr const char* POOL_KEY = "WishingWellView";
  void DunkRegular() { Trigger("dunk"); }
  void DunkEnchanted() { Trigger("dunkEnchanted"); }
  Vec3 DropWorldPosition() const { return (dropTransform ? *dropTransform : Owner()).Position(); }
  SpriteRenderer* PieceRenderer() const { return pieceRenderer.Get(); }  // a drop is dunked below it
  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  Ref<Object> dropTransform;
  Ref<SpriteRenderer> pieceRenderer;
};
class WishingWellDropView final : public IPoolable {
 public:
  static const char* Key(bool isEnchanted) {
    return isEnchanted ? "WishingWellDropViewEnchanted" : "WishingWellDropViewRegular";
  }
  std::string PoolKey() const override { return Key(isEnchanted); }
  void Describe(Fields& fields) override { fields("isEnchanted", isEnchanted); }
  void OnAddToPool(Object& poolRoot) override;

 private:
  bool isEnchanted = false;
};

// The piece sinks into the well, and a drop flies from there to its goal.
class PlayDropCollectedAnimation final : public Animation<puzzle::DropCollectedViewResult> {
  void Play(const puzzle::DropCollectedViewResult& result, const Cue& cue) override;
};

}  // namespace lumora
