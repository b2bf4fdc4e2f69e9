/*
 * Carries what a view has decided over to its renderers. Sprites and materials wait in a
 * ViewRenderModel until RefreshView writes them out, while effects, layer, flip and hiding go
 * through at once; effects and hiding are also remembered, so the next refresh repeats them on
 * whatever renderer is attached by then. The 3D adapter has no pictures to swap and turns its
 * alpha and its hidden flag into enabled or disabled renderers.
 */
#include "story/map/objects/views/render_models.h"

#include <cmath>

#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "story/groundwork/game_config.h"

namespace lumora {

void SetFlipOf(Object& object, bool flip) {
  Vec3 scale = object.LocalScale();
  // Just the sign is written, so a width of 2 becomes -2 and stays -2 when the same flip is asked
  // for again.
  scale.x = std::copysign(scale.x, flip ? -1.f : 1.f);
  object.SetLocalScale(scale);
}

void ViewRenderModel::SetupRenderer(Renderer& attached, std::shared_ptr<Material> material, SortingLayer layer) {
  renderer = attached;
  renderMaterial = std::move(material);
  temporaryMaterial = nullptr;
  SetSortingLayer(layer);
}

void ViewRenderModel::SetSprite(std::shared_ptr<Sprite> inside, std::shared_ptr<Sprite> outside) {
  insideSprite = std::move(inside);
  outsideSprite = std::move(outside);
}

void ViewRenderModel::RefreshView(ObjectViewState state) {
  using enum ObjectViewState;
  if (!renderer) return;
  // This must come before the next line, which replaces Editor. A model with an outside picture is
  // emptied while the inside is previewed, and then gets its inside picture if it has one.
  if (state == Editor && editorPreviewState != Outdoor && outsideSprite) ShowNothing();
  if (state == Editor) state = editorPreviewState == Outdoor ? Outdoor : Indoor;
  // Default, Hidden and IndoorOutdoor pass this choice without touching the sprite.
  const auto& shown = state == Outdoor ? outsideSprite : insideSprite;
  if (auto* const sprites = dynamic_cast<SpriteRenderer*>(renderer.Get());
      sprites && shown && (state == Indoor || state == Outdoor))
    sprites->sprite = shown;

  renderer->SetMaterial(temporaryMaterial ? temporaryMaterial : renderMaterial);
  for (const auto& [property, value] : floatEffectsMap) ApplyEffect(property, value);
  if (stencilRefValue != -1 && renderer->SharedMaterial().properties.Has(GameConfigModel::STENCIL_PROPERTY_NAME))
    renderer->block.numbers[std::string(GameConfigModel::STENCIL_PROPERTY_NAME)] = stencilRefValue;
  // Hiding that was asked for before there was a renderer takes effect here.
  SetHidden(isHidden);
}

void ViewRenderModel::SetSortingLayer(SortingLayer layer) {
  if (renderer) renderer->sortingLayer = layer;
}

void ViewRenderModel::ShowNothing() {
  if (auto* const sprites = dynamic_cast<SpriteRenderer*>(renderer.Get())) sprites->sprite = nullptr;
}

void ViewRenderModel::SetHidden(bool hidden) {
  isHidden = hidden;
  if (renderer) renderer->Owner().SetActive(!hidden);
}

bool ViewRenderModel::CanBeSeen() const {
  // Without a working renderer the answer is yes, so whoever waits for a picture is not held up by
  // one that is not drawn.
  return !renderer || !renderer->IsWorking() || renderer->GetWorld().Use<Drawing>().Has(*renderer);
}

void ViewRenderModel::SetFlip(bool flip) {
  if (renderer) SetFlipOf(renderer->Owner(), flip);
}

void ViewRenderModel::PlayEffect(std::string_view property, float value) {
  floatEffectsMap[std::string(property)] = value;
  if (renderer) ApplyEffect(std::string(property), value);
}

void ViewRenderModel::ApplyEffect(const std::string& property, float value) {
  renderer->block.numbers[property] = value;
  if (property == GameConfigModel::ALPHA_PROPERTY_NAME)
    renderer->SetEnabled(value > 0);  // the unseen side costs nothing
}

ViewRenderModel3DAdapter::ViewRenderModel3DAdapter(ObjectViewState side, std::vector<Ref<Renderer>> renders)
    : side(side), renders(std::move(renders)), currentAlpha(side == ObjectViewState::Outdoor ? 0 : 1) {}

void ViewRenderModel3DAdapter::SetHidden(bool hidden) {
  isHidden = hidden;
  RefreshView(side);
}

void ViewRenderModel3DAdapter::RefreshView(ObjectViewState) {
  for (const Ref<Renderer>& renderer : renders)
    if (renderer) renderer->SetEnabled(!isHidden && currentAlpha > 0);
}

void ViewRenderModel3DAdapter::PlayEffect(std::string_view property, float value) {
  if (property == GameConfigModel::ALPHA_PROPERTY_NAME) {
    // The return skips the block too, so an inside keeps its strength; an outside at 0.5 stays
    // enabled and has 0.5 written.
    if (side == ObjectViewState::Indoor) return;
    currentAlpha = value;
    RefreshView(side);
  }
  for (const Ref<Renderer>& renderer : renders)
    if (renderer) renderer->block.numbers[std::string(property)] = value;
}
}  // namespace lumora
