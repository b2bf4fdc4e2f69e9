#pragma once
#include "engine/animation/animator.h"
#include "puzzle/view/pool/view_pool.h"

namespace lumora {

// A view whose animator shows what happens to it: its own, unless the template names another.
class AnimatedView : public IPoolable {
 public:
  void Describe(Fields& fields) override { fields("animator", animator); }
  void Created() override {
    if (!animator) animator = Owner().Get<lumora::Animator>();
  }

 protected:
  void Trigger(AnimatorId trigger) const {
    if (animator) animator->SetTrigger(trigger);
  }
  void Play(AnimatorId state) const {
    if (animator) animator->Play(state);
  }
  Ref<lumora::Animator> animator;
};

// The same, pooled under Self::POOL_KEY.
template <class Self>
class AnimatedViewOf : public AnimatedView {
 public:
  std::string PoolKey() const override { return Self::POOL_KEY; }
};

// Only a picture.
template <class Self>
class PictureViewOf : public IPoolable {
 public:
  std::string PoolKey() const override { return Self::POOL_KEY; }
  void Describe(Fields&) override {}
};

}  // namespace lumora
