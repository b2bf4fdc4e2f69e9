#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/draw/renderers.h"
#include "puzzle/core/matching/chip_matching.h"
#include "puzzle/view/animatable_view.h"
#include "puzzle/view/pool/view_pool.h"

// Short-lived decorations of the board. They wait in the pool; an animation takes one, puts it where it belongs,
// switches it on when it shall be seen, and gives it back.
namespace lumora {

class ParticleSystem;

class EffectView : public IPoolable {
 public:
  void OnRemoveFromPool() override {}  // stays off
  void Describe(Fields&) override {}
};
template <class Self>
class PlainEffectView : public EffectView {
 public:
  std::string PoolKey() const override { return Self::POOL_KEY; }
};
// Off, at this place above the board. Null, and a line in the log, when it has no template.
template <class TView>
Ref<TView> TakeEffect(const IAnimatableView& view, Vec3 place, std::string_view key = TView::POOL_KEY) {
  const Ref effect = view.Pool().GetFromPool<TView>(key);
  if (!effect) return nullptr;
  effect->Owner().SetActive(false);
  effect->Owner().SetParent(&view.EffectLayer());
  effect->Owner().SetPosition(place);
  return effect;
}
// Both do nothing without an effect.
void ShowEffect(const Ref<IPoolable>& effect);
void ReturnEffect(const IAnimatableView& view, const Ref<IPoolable>& effect);

struct ScoreIncreaseEffect final : PlainEffectView<ScoreIncreaseEffect> {
  static constexpr const char* POOL_KEY = "ScoreIncreaseEffect";
};
struct SuperGlintPlus3MovesEffect final : PlainEffectView<SuperGlintPlus3MovesEffect> {
  static constexpr const char* POOL_KEY = "SuperGlintPlus3MovesEffect";
};

// --- effects in the colour of a piece

// One thing for each colour of a piece.
template <class T>
struct ByColour {
  T Barrel, Blue, Green, Orange, Pink, Purple, Red, White, Yellow;

  void Describe(Fields& fields);
  // Fruit is pink. Null for everything that has nothing of its own.
  const T* Of(puzzle::ChipMatching colour) const;
};

// Tints sprites, particles and trails.
class ChipFXcolorSwapper final : public Component {
 public:
  void Swap(puzzle::ChipMatching colour);
  void TintSprite(SpriteRenderer& sprite, const Color& color);
  void TintSpriteMaterial(SpriteRenderer& sprite, const Color& color);
  void TintParticleSystemeMaterial(ParticleSystem& particles, const Color& color);
  void TintTrail(TrailRenderer& trail, const Color& color);
  void Describe(Fields& fields) override;

 private:
  ByColour<Color> colours{.Barrel = {0.7f, 0.5f, 0.3f},
                          .Blue = {0, 0.35f, 1},
                          .Green = {0, 1, 0},
                          .Orange = {1, 0.65f, 0},
                          .Pink = {1, 0.75f, 0.75f},
                          .Purple = {0.5f, 0, 1},
                          .Red = {1, 0, 0},
                          .White = {1, 1, 1},
                          .Yellow = {1, 1, 0}};
  std::vector<Ref<Renderer>> renderers;
  bool tintSpriteElseMaterial = false;  // sprites: their own colour instead of their material's
  bool useSharedMaterialColor = true;   // else each renderer gets its own copy of the material
  float trailEndAlpha = 0, trailEndBrightnessMultiply = 0;
};

// Gives renderers another material. Unused in this game.
class ChipFXmaterialSwapper final : public Component {
 public:
  void Swap(puzzle::ChipMatching colour);  // nothing happens for what has no material
  void SwapSpriteTexture(SpriteRenderer& sprite, const Material& material);
  void Describe(Fields& fields) override;

 private:
  ByColour<std::shared_ptr<Material>> materials;
  std::vector<Ref<Renderer>> renderers;
  bool alsoSwapSpriteTexture = false;
};

// --- for animators

// Tells code when an animator enters or leaves a state. Each call is made once and forgotten.
class AnimationStateInfoHelper final : public StateBehaviour {
 public:
  std::function<void(const StateInfo&)> GetAnimationInfoOnEnter, GetAnimationInfoOnExit;
  std::function<void()> OnEnterEvent, OnExitEvent;

  void Enter(Animator&, const StateInfo& state, int layer) override;
  void Exit(Animator&, const StateInfo& state, int layer) override;
};

// --- for templates; unused in this game

// Lets the animator beside it show its present state in the very frame in which the object becomes active.
class AnimatorFixer final : public Component {
 public:
  void Enabled() override;
  void Describe(Fields&) override {}
};

// Stands on a camera: of the things of one sorting order, those that lie farther along this axis are painted first.
class CustomTransparentSortingAxis final : public Component {
 public:
  void Enabled() override;
  void Disabled() override;
  void Describe(Fields& fields) override { fields("customAxis", customAxis); }

 private:
  Vec3 customAxis{0, 0, 1}, former;
};

// Sets a trigger whenever its object becomes active.
class SetTriggerOnEnable final : public Component {
 public:
  void Enabled() override;
  void Describe(Fields& fields) override;

 private:
  Ref<Animator> animator;
  std::string triggerName;
};

// Switches other objects on, each so many seconds after its own object became active, and off together with it.
class SimpleSceneObjectActivator final : public Component {
 public:
  void Enabled() override;
  void Disabled() override;
  void Describe(Fields& fields) override { fields("objects", objects); }

 private:
  struct SceneObjectTime {
    float time = 0;
    Ref<Object> sceneObject;
    void Describe(Fields& fields);
  };
  Routine StartActivateSceneObject(Ref<Object> object, float time);
  std::vector<SceneObjectTime> objects;
};

}  // namespace lumora
