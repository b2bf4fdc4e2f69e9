#include "puzzle/view/effects/effects.h"

#include "engine/draw/drawing.h"
#include "engine/draw/particles.h"
#include "engine/objects/world.h"

namespace lumora {

void ShowEffect(const Ref<IPoolable>& effect) {
  if (effect) effect->Owner().SetActive(true);
}
void ReturnEffect(const IAnimatableView& view, const Ref<IPoolable>& effect) {
  if (effect) view.Pool().PushToPool(effect.Get());
}

// --- colours

template <class T>
void ByColour<T>::Describe(Fields& fields) {
  fields("barrel", Barrel);
  fields("blue", Blue);
  fields("green", Green);
  fields("orange", Orange);
  fields("pink", Pink);
  fields("purple", Purple);
  fields("red", Red);
  fields("white", White);
  fields("yellow", Yellow);
}

template <class T>
const T* ByColour<T>::Of(puzzle::ChipMatching colour) const {
  switch (colour) {
    case puzzle::ChipMatching::Blue:
      return &Blue;
    case puzzle::ChipMatching::Green:
      return &Green;
    case puzzle::ChipMatching::Orange:
      return &Orange;
    case puzzle::ChipMatching::Fruit:
      return &Pink;
    case puzzle::ChipMatching::Purple:
      return &Purple;
    case puzzle::ChipMatching::Red:
      return &Red;
    case puzzle::ChipMatching::White:
      return &White;
    case puzzle::ChipMatching::Yellow:
      return &Yellow;
    default:
      return nullptr;
  }
}

void ChipFXcolorSwapper::Describe(Fields& fields) {
  colours.Describe(fields);
  fields("renderers", renderers);
  fields("tintSpriteElseMaterial", tintSpriteElseMaterial);
  fields("useSharedMaterialColor", useSharedMaterialColor);
  fields("trailEndAlpha", trailEndAlpha);
  fields("trailEndBrightnessMultiply", trailEndBrightnessMultiply);
}

void ChipFXmaterialSwapper::Describe(Fields& fields) {
  materials.Describe(fields);
  fields("renderers", renderers);
  fields("alsoSwapSpriteTexture", alsoSwapSpriteTexture);
}

namespace {
bool IsDefault(const Material& material) { return material.name.find("Default") != std::string::npos; }
}  // namespace

void ChipFXcolorSwapper::Swap(puzzle::ChipMatching colour) {
  const Color* found = colours.Of(colour);
  if (!found) return;
  for (const Ref<Renderer>& renderer : renderers) {
    if (auto* sprite = dynamic_cast<SpriteRenderer*>(renderer.Get())) {
      tintSpriteElseMaterial ? TintSprite(*sprite, *found) : TintSpriteMaterial(*sprite, *found);
    } else if (auto* particles = dynamic_cast<ParticleSystem*>(renderer.Get())) {
      TintParticleSystemeMaterial(*particles, *found);
    } else if (auto* trail = dynamic_cast<TrailRenderer*>(renderer.Get())) {
      TintTrail(*trail, *found);
    }
  }
}

void ChipFXcolorSwapper::TintSprite(SpriteRenderer& sprite, const Color& color) { sprite.color = color; }

void ChipFXcolorSwapper::TintSpriteMaterial(SpriteRenderer& sprite, const Color& color) {
  if (IsDefault(sprite.SharedMaterial())) return TintSprite(sprite, color);
  (useSharedMaterialColor ? sprite.SharedMaterial() : sprite.OwnMaterial()).SetColor(color);
}

void ChipFXcolorSwapper::TintParticleSystemeMaterial(ParticleSystem& particles, const Color& color) {
  particles.startColor = color;
  for (size_t i = 0; i < particles.materials.size(); ++i) {
    if (!particles.materials[i] || (useSharedMaterialColor && IsDefault(*particles.materials[i]))) continue;
    Material& material = useSharedMaterialColor ? *particles.materials[i] : particles.OwnMaterial(i);
    material.SetColor(color);
    material.properties.colors["_TintColor"] = color;
  }
}

void ChipFXcolorSwapper::TintTrail(TrailRenderer& trail, const Color& color) {
  const float dim = trailEndBrightnessMultiply;
  trail.startColor = color;
  trail.endColor = Color{color.r * dim, color.g * dim, color.b * dim, trailEndAlpha};
}

void ChipFXmaterialSwapper::Swap(puzzle::ChipMatching colour) {
  const auto* found = materials.Of(colour);
  if (!found || !*found) return;
  for (const Ref<Renderer>& renderer : renderers) {
    if (!renderer) continue;
    renderer->SetMaterial(*found);
    auto* sprite = dynamic_cast<SpriteRenderer*>(renderer.Get());
    if (sprite && alsoSwapSpriteTexture) SwapSpriteTexture(*sprite, **found);
  }
}

void ChipFXmaterialSwapper::SwapSpriteTexture(SpriteRenderer& sprite, const Material& material) {
  const std::shared_ptr<Texture>* texture = material.properties.textures.Find("_MainTex");
  if (!texture || !*texture || !sprite.sprite) return;
  const Vec2 size{static_cast<float>((*texture)->Width()), static_cast<float>((*texture)->Height())};
  const Vec2 pivot = sprite.sprite->pivot * sprite.sprite->PixelSize() / size.x;
  sprite.sprite =
      std::make_shared<Sprite>(*texture, Rect{0, 0, size.x, size.y}, Vec2{pivot.x, pivot.y * size.x / size.y});
}

// --- animators

void AnimationStateInfoHelper::Enter(Animator&, const StateInfo& state, int) {
  if (const auto call = OnEnterEvent) call(), OnEnterEvent = nullptr;
  if (const auto call = GetAnimationInfoOnEnter) call(state), GetAnimationInfoOnEnter = nullptr;
}
void AnimationStateInfoHelper::Exit(Animator&, const StateInfo& state, int) {
  if (const auto call = OnExitEvent) call(), OnExitEvent = nullptr;
  if (const auto call = GetAnimationInfoOnExit) call(state), GetAnimationInfoOnExit = nullptr;
}

// --- templates

void AnimatorFixer::Enabled() {
  if (Animator* animator = Owner().Get<Animator>()) animator->Advance(0);
}

void CustomTransparentSortingAxis::Enabled() { former = std::exchange(GetWorld().Use<Drawing>().sortAxis, customAxis); }
void CustomTransparentSortingAxis::Disabled() { GetWorld().Use<Drawing>().sortAxis = former; }

void SetTriggerOnEnable::Describe(Fields& fields) {
  fields("animator", animator);
  fields("triggerName", triggerName);
}
void SetTriggerOnEnable::Enabled() {
  if (animator) animator->SetTrigger(triggerName);
}

void SimpleSceneObjectActivator::SceneObjectTime::Describe(Fields& fields) {
  fields("time", time);
  fields("sceneObject", sceneObject);
}
void SimpleSceneObjectActivator::Enabled() {
  for (const SceneObjectTime& entry : objects)
    Run([this, entry] { return StartActivateSceneObject(entry.sceneObject, entry.time); });
}
void SimpleSceneObjectActivator::Disabled() {
  for (const SceneObjectTime& entry : objects)
    if (entry.sceneObject) entry.sceneObject->SetActive(false);
}
Routine SimpleSceneObjectActivator::StartActivateSceneObject(Ref<Object> object, float time) {
  if (time > 0) co_await Seconds(time);
  if (object) object->SetActive(true);
}

}  // namespace lumora
