/*
 * Applies one look to a whole figure: layer, visibility, tint and stencil go to the renderer of
 * each part, and all but the tint also to the player's customization, if there is one. The
 * renderers are gathered anew for each call, so nothing here has to be told when the parts change.
 * Beside that stand the portraits, which are checked for double names when created, and a
 * component that instantiates templates below its own object.
 */
#include "story/map/people/npc_parts.h"

#include <algorithm>
#include <set>

#include "base/zembla_logger.h"
#include "engine/draw/renderers.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "story/story_modules.h"

namespace lumora {

void NpcMaterialModel::Describe(Fields& fields) {
  fields("material", material);
  fields("npcState", npcState);
}

// The first entry for the state wins. Null means either that there is no entry or that the entry
// has no material.
std::shared_ptr<Material> NpcPart::FindMaterialForState(NpcState state) const {
  const auto found = std::ranges::find(materialModel, state, &NpcMaterialModel::npcState);
  return found == materialModel.end() ? nullptr : found->material;
}

void NpcPart::Describe(Fields& fields) {
  fields("renderer", renderer);
  fields("materialModel", materialModel);
}

void NpcParts::Describe(Fields& fields) {
  fields("parts", parts);
  fields("playerCustomization", playerCustomization);
}

std::vector<Renderer*> NpcParts::Renderers() const {
  std::vector<Renderer*> renderers;
  for (const NpcPart& part : parts)
    if (part.renderer) renderers.push_back(part.renderer.Get());
  return renderers;
}

void NpcParts::SetupFloorLevelSorting(FloorLevel level) const {
  const SortingLayer layer(NameOfKind(level) + "_OBJECT_GENERATED");
  for (Renderer* renderer : Renderers()) {
    renderer->sortingLayer = layer;
    // Inactive parents are searched too, so a figure that is hidden now has the right layer when
    // it is shown again.
    if (auto* group = renderer->Owner().InParents<SortingGroup>(Include::Inactive)) group->sortingLayer = layer;
  }
  if (playerCustomization) playerCustomization->SetupLayerName(layer);
}

void NpcParts::SetVisibility(bool visible) const {
  for (Renderer* renderer : Renderers()) renderer->SetEnabled(visible);
  if (playerCustomization) playerCustomization->SetVisible(visible);
}

void NpcParts::SetMaterialColor(Color color) const {
  for (Renderer* renderer : Renderers())
    for (size_t i = 0; i < std::max<size_t>(renderer->materials.size(), 1); ++i)
      renderer->OwnMaterial(i).SetColor(color);
}

// With 3 the material gets Stencil::Outside and the reference 3; with 0 it gets Stencil::Off, and
// the reference goes back to 0.
void NpcParts::SetStencil(int mask) const {
  for (Renderer* renderer : Renderers()) {
    Material& material = renderer->OwnMaterial();
    material.stencil = mask ? Stencil::Outside : Stencil::Off;
    material.properties.numbers["_StencilRef"] = static_cast<float>(mask);
  }
  if (playerCustomization) playerCustomization->SetStencil(mask);
}

// The customization is asked first; after it, one renderer whose bounds hold the point is enough.
// Renderers that are not working do not count, so a hidden part cannot be hit.
bool NpcParts::Covers(Vec2 world) const {
  if (playerCustomization && playerCustomization->Covers(world)) return true;
  return std::ranges::any_of(Renderers(), [&](const Renderer* renderer) {
    return renderer->IsWorking() && renderer->Bounds().Contains(world);
  });
}

void NpcDialogSprite::Describe(Fields& fields) {
  fields("Name", Name);
  fields("Sprite", Sprite);
}

void NpcDialogSprites::Describe(Fields& fields) {
  fields("dialogSprites", dialogSprites);
  fields("figure", figure);
}

// GetSpriteByName returns the first match, so a second portrait of the same name could not be
// reached. It is reported but stays in the list.
void NpcDialogSprites::Created() {
  std::set<std::string> names;
  for (const NpcDialogSprite& entry : dialogSprites)
    if (!names.insert(entry.Name).second)
      ZemblaLogger::LogError("NpcDialogSprites has dublicated names in list " + entry.Name);
}

void SpawnSceneObjectComponent::Inject(Injector& needs) { needs(container); }

void SpawnSceneObjectComponent::Describe(Fields& fields) {
  fields.Operation("SpawnSceneObject", &SpawnSceneObjectComponent::SpawnSceneObject);
}

void SpawnSceneObjectComponent::SpawnSceneObject(std::shared_ptr<Template> source) {
  if (!source) return;
  // The container is looked up once and then kept for later calls.
  if (!container)
    container = GetWorld().PersistentScene().container->Get<Container>(std::string(VarovUvazedeModuleContainer));
  Instantiate(*container, *source, &Owner());
}

}  // namespace lumora
