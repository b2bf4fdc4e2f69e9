#pragma once
#include <string>
#include <vector>

#include "base/interface.h"
#include "engine/objects/object.h"

// For an editor: a map object's template on an isometric grid, with previewers below it. Unused in this game.
namespace lumora {

class BaseMapObject;
class MapModifier;
class MapModifierEditorPreviewer;
class Mesh;
class UpgradableMapObject;
struct IServices;
class ObjectEditorPreviewer;

// An object of another kind than the preview's is refused with std::bad_cast.
struct ITemplateScenePreview : Interface {
  virtual void EnableScenePreview(BaseMapObject& object) = 0;
  virtual void DisableScenePreview(BaseMapObject& object) = 0;
};

// What an editor implements to drive them.
struct ITemplateScenePreviewService : Interface {
  virtual void SetupTemplateScene(BaseMapObject& object) = 0;
  virtual void SaveAndClose(BaseMapObject& object, Ref<Object>& root, const std::string& assetPath) = 0;
};

// Keeps one previewer, on the child "EditorPreview". For an object without looks it waits for the first.
class MapObjectTemplateScenePreview : public ITemplateScenePreview {
 public:
  explicit MapObjectTemplateScenePreview(IServices& services) : services(services) {}
  void EnableScenePreview(BaseMapObject& object) override;
  void DisableScenePreview(BaseMapObject& object) override;

 private:
  virtual ObjectEditorPreviewer& AddPreviewer(Object& child) const;
  virtual bool NeedsLooks() const { return true; }
  void Rebuild(UpgradableMapObject& object);

  IServices& services;
  Subscription edits;
};

class MapObject3DTemplateScenePreview final : public MapObjectTemplateScenePreview {
  using MapObjectTemplateScenePreview::MapObjectTemplateScenePreview;
  ObjectEditorPreviewer& AddPreviewer(Object& child) const override;
};

class WallBlockerTemplateScenePreview final : public MapObjectTemplateScenePreview {
  using MapObjectTemplateScenePreview::MapObjectTemplateScenePreview;
  ObjectEditorPreviewer& AddPreviewer(Object& child) const override;
  bool NeedsLooks() const override { return false; }
};

// Keeps a previewer for each look, below the child "EditorGrid", and shows one at a time. Disabling it writes what was
// painted into the looks.
class MapModifierTemplateScenePreview final : public ITemplateScenePreview {
 public:
  explicit MapModifierTemplateScenePreview(IServices& services) : services(services) {}
  void EnableScenePreview(BaseMapObject& object) override;
  void DisableScenePreview(BaseMapObject& object) override;

 private:
  MapModifierEditorPreviewer* PreviewerOf(const std::string& stateId) const;
  void Select(const std::string& stateId);
  void Refresh(MapModifier& modifier);
  void TearDown();

  IServices& services;
  Ref<Object> grid;
  std::vector<Ref<MapModifierEditorPreviewer>> previewers;
  Subscription edits, selections;
};

// How an editor draws an object's footprint.
struct MapObjectGizmoPreviewer final : Component {
  Color gizmoColor{1, 0, 0, 0.4f};
  float height = 0.37f;
  std::shared_ptr<Mesh> mesh;
  Ref<UpgradableMapObject> upgradableObject;
  void Describe(Fields& fields) override;
};

}  // namespace lumora
