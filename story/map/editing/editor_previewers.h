#pragma once
#include <functional>
#include <memory>

#include "story/map/objects/upgradable_map_object.h"
#include "story/map/objects/views/modifier_view.h"

// What shows one look of a template while it is edited. The object need not be activated. Unused in this game.
namespace lumora {

class PolygonCollider;
class SpriteRenderer;
class TemporaryModifyTemplateLayerController;
class ViewRenderModel3D;

// Follows the edits of an object, and keeps the outline of its first look on the child "HitArea". Looks are named by
// their place in the object's list; one that is not there throws std::out_of_range.
class ObjectEditorPreviewer : public Component {
 public:
  static constexpr int SORTING_ORDER = 100;
  void Initialize(IServices& services, UpgradableMapObject& edited);

 protected:
  virtual void ShowFirst() = 0;
  virtual void ShowEdited() {}
  virtual bool HasHitArea() const { return true; }
  const BaseObjectUpgradeModel& Look(size_t index) const { return object->upgradeList.at(index); }
  void Draw(SpriteRenderer& renderer, std::shared_ptr<Sprite> sprite) const;

  Ref<UpgradableMapObject> object;

 private:
  void DrawHitArea();

  IServices* appServices = nullptr;
  Ref<PolygonCollider> collider;
  Subscription edits;
};

// Shows either a picture, on its child "SpritePreview", or an animation, once, on "AnimationPreview".
class MapObjectEditorPreviewer final : public ObjectEditorPreviewer {
 public:
  void SetPreview(size_t look);
  // Without such an animation these change nothing.
  void SetUpgade(size_t look) { DrawAnimation(Look(look), Look(look).upgradeAnimationName); }
  void StartInteraction(size_t look) { DrawAnimation(Look(look), Look(look).startInteractionAnimationName); }
  void EndInteraction(size_t look) { DrawAnimation(Look(look), Look(look).endInteractionAnimationName); }

 private:
  void ShowFirst() override;
  void ShowEdited() override { DrawSprite(object->GetPreview()); }
  bool DrawAnimation(const BaseObjectUpgradeModel& look, const std::string& name);
  void DrawSprite(std::shared_ptr<Sprite> sprite);

  Ref<RigPlayer> animation;
  Ref<SpriteRenderer> picture;
};

// Lets the object's own view show its looks.
class MapObject3DEditorPreviewer final : public ObjectEditorPreviewer {
 public:
  void SetPreview(size_t look);
  void SetUpgadeBegin(size_t look) { ViewOf(look).PlayUpgradeAnimatedView(false); }
  void SetUpgadeEnd(size_t look);
  void StartInteraction(size_t look);
  void EndInteraction(size_t look) { ViewOf(look).PlayInteractionEndView(); }

 private:
  void ShowFirst() override { SetPreview(0); }
  BaseObjectView& ViewOf(size_t look) const;
};

class WallBlockerObjectEditorPreviewer final : public ObjectEditorPreviewer {
  void ShowFirst() override;
  void ShowEdited() override;
  bool HasHitArea() const override { return object->model.IsInteractableObject(); }
};

// Where an editor's tools keep the model that they turn and wind.
struct ViewRenderModel3DEditorHelper final : Component {
  void Initialize(ViewRenderModel3D& model);

  Ref<ViewRenderModel3D> viewRenderModel3D;
  float animationLastTime = 0;
  bool isInitialized = false;
};

// Lets an author paint the tiles of one look of a modifier, on the layer of its child "LayerEditorPreview".
class MapModifierEditorPreviewer final : public Component {
 public:
  void Initialize(IServices& services, UpgradableMapObject& modifier, const BaseObjectUpgradeModel& look, int order);
  bool IsIdEqual(const std::string& id) const { return id == stateId; }
  bool TryActivate(const std::string& id);  // makes its layer the one that is painted on, if that is its look
  void RefreshSize();
  void SaveUpgrade(BaseObjectUpgradeModel& look) const;
  void UnregisterPreviewer();
  void PlayPreviewAnimation(std::function<void()> done);  // on an object "AnimationPreview" beside its own

 private:
  BaseObjectUpgradeModel* UpgradeModel() const;  // null once its look is gone

  IServices* appServices = nullptr;
  Ref<UpgradableMapObject> object;
  std::string stateId;
  Ref<TemporaryModifyTemplateLayerController> layer;
  Subscription added, removed;
};

// Plays the upgrade of a modifier's look. After the last tile, or with nothing to play, it destroys its object and
// calls back; a loop goes on.
class MapModifierEditorAnimationPreviewer final : public Component {
 public:
  void Initialize(IServices& services, const BaseObjectUpgradeModel& look, const MapObjectModel& model,
                  std::function<void()> done);
  void Update() override;

 private:
  TileAnimations tiles;
  std::function<void()> OnAllAnimationCompleted;
};

}  // namespace lumora
