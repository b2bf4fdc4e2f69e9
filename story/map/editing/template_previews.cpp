/*
 * Hangs previewers below a map object that is being edited and takes them down again. An ordinary
 * object has one, and AddPreviewer() chooses its class. A modifier has one to a look, and the
 * editor's selection event decides which is active. Both kinds listen through subscriptions that
 * are ended when the preview is taken down.
 */
#include "story/map/editing/template_previews.h"

#include <algorithm>

#include "engine/draw/mesh.h"
#include "engine/objects/world.h"
#include "engine/tiles/tile_grid.h"
#include "story/map/editing/editor_previewers.h"
#include "story/map/objects/factory_service.h"
#include "story/map/objects/map_object.h"

namespace lumora {
namespace {

void AddPreviewGrid(Object& object) {
  TileGrid& grid = object.GetOrAdd<TileGrid>();
  grid.shape = TileGrid::Shape::Isometric;
  grid.plane = TileGrid::Plane::XY;
  grid.cellSize = {1, 0.5f, 1};
}

Object& CreatePreviewChild(Object& parent) { return parent.GetWorld().Create("EditorPreview", &parent); }

}  // namespace

void MapObjectTemplateScenePreview::EnableScenePreview(BaseMapObject& object) {
  auto& edited = dynamic_cast<MapObject&>(object);
  AddPreviewGrid(edited.Owner());
  if (!NeedsLooks() || !edited.upgradeList.empty()) return Rebuild(edited);
  // Waits for the first look: Rebuild() ends this subscription through DisableScenePreview(), so
  // later edits no longer come through here.
  edits = edited.OnUpdatedInEditor.On([this, &edited] {
    if (!edited.upgradeList.empty()) Rebuild(edited);
  });
}

void MapObjectTemplateScenePreview::Rebuild(UpgradableMapObject& object) {
  DisableScenePreview(object);
  AddPreviewer(CreatePreviewChild(object.Owner())).Initialize(services, object);
}

void MapObjectTemplateScenePreview::DisableScenePreview(BaseMapObject& object) {
  // Looks for the base class and on inactive objects too, so a previewer of another kind or one
  // switched off is also removed.
  FactoryService::Destroy(object.Owner().All<ObjectEditorPreviewer>(Include::Inactive));
  edits.End();
}

ObjectEditorPreviewer& MapObjectTemplateScenePreview::AddPreviewer(Object& child) const {
  return child.Add<MapObjectEditorPreviewer>();
}
ObjectEditorPreviewer& MapObject3DTemplateScenePreview::AddPreviewer(Object& child) const {
  return child.Add<MapObject3DEditorPreviewer>();
}
ObjectEditorPreviewer& WallBlockerTemplateScenePreview::AddPreviewer(Object& child) const {
  return child.Add<WallBlockerObjectEditorPreviewer>();
}

void MapModifierTemplateScenePreview::EnableScenePreview(BaseMapObject& object) {
  auto& modifier = dynamic_cast<MapModifier&>(object);
  TearDown();
  modifier.Owner().SetPosition({});
  grid = modifier.GetWorld().Create("EditorGrid", &modifier.Owner());
  AddPreviewGrid(*grid);

  std::string shown;
  // Runs from the last look to the first, so "shown" becomes the last one with a complexView: of
  // a, b and c, where c has none, it is b.
  for (int order = static_cast<int>(modifier.upgradeList.size()); order-- > 0;) {
    const BaseObjectUpgradeModel& look = modifier.upgradeList[order];
    previewers.emplace_back(CreatePreviewChild(*grid).Add<MapModifierEditorPreviewer>());
    previewers.back()->Initialize(services, modifier, look, order);
    previewers.back()->RefreshSize();
    if (shown.empty() && !look.complexView.empty()) shown = look.id;
  }
  edits = modifier.OnUpdatedInEditor.On([this, &modifier] { Refresh(modifier); });
  selections = modifier.OnUpgradeSelectedInEditor.On([this](const std::string& stateId) { Select(stateId); });
  Select(shown);
}

// An id that no previewer has switches them all off and activates none.
void MapModifierTemplateScenePreview::Select(const std::string& stateId) {
  for (const auto& previewer : previewers) previewer->Owner().SetActive(previewer->IsIdEqual(stateId));
  if (auto* chosen = PreviewerOf(stateId)) chosen->TryActivate(stateId);
}

void MapModifierTemplateScenePreview::Refresh(MapModifier& modifier) {
  const auto& looks = modifier.upgradeList;
  // The count is compared too, because after a removal the remaining looks would still find their
  // previewers. A renamed look keeps the count but finds none, and so leads to a rebuild as well.
  if (looks.size() != previewers.size() ||
      !std::ranges::all_of(looks, [&](const auto& look) { return PreviewerOf(look.id); }))
    return EnableScenePreview(modifier);
  for (const auto& previewer : previewers) previewer->RefreshSize();
}

MapModifierEditorPreviewer* MapModifierTemplateScenePreview::PreviewerOf(const std::string& stateId) const {
  for (const auto& previewer : previewers)
    if (previewer && previewer->IsIdEqual(stateId)) return previewer.Get();
  return nullptr;
}

void MapModifierTemplateScenePreview::DisableScenePreview(BaseMapObject& object) {
  // Saving comes before TearDown(), which drops the previewers that hold the painted tiles. Looks
  // are matched by id, as the previewers stand in reverse order.
  for (BaseObjectUpgradeModel& look : dynamic_cast<MapModifier&>(object).upgradeList)
    if (const auto* previewer = PreviewerOf(look.id)) previewer->SaveUpgrade(look);
  TearDown();
}

void MapModifierTemplateScenePreview::TearDown() {
  // The previewers unregister while the grid above them still stands. With nothing built yet this
  // does nothing, so EnableScenePreview() can start with it.
  for (const auto& previewer : std::exchange(previewers, {}))
    if (previewer) previewer->UnregisterPreviewer();
  if (grid) grid->GetWorld().DestroyNow(*grid);  // later its layers would take their successors off the floor
  edits.End();
  selections.End();
}

void MapObjectGizmoPreviewer::Describe(Fields& fields) {
  fields("gizmoColor", gizmoColor);
  fields("height", height);
  fields("mesh", mesh);
  fields("upgradableObject", upgradableObject);
}

}  // namespace lumora
