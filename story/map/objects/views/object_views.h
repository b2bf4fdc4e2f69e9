#pragma once
#include "story/map/objects/views/base_object_view.h"
#include "story/map/objects/views/modifier_view.h"
#include "story/map/objects/views/object_3d_view.h"
#include "story/map/objects/views/render_models.h"

namespace lumora {

struct ModuleLibrary;
class RigPlayer;
struct RigEntry;

// Shows a look with up to four pictures and a rig, each on a child of its own: "InsideViewer", "OutsideViewer",
// "SpriteCutoutMask", "SpriteInteractionMask" and "AnimationPlayer". A child that is there already keeps its place and
// its sorting order, which is how a carpet lies low and a long thing sorts by its middle. The cutout mask of a chair or
// door cuts only the person who uses it, and only if the object has a "stencilMaskRefValue" from 1 to 254.
class MapObjectView : public BaseObjectView {
 public:
  void Initialize(const BaseObjectUpgradeModel& look, const MapObjectModel& model) override;
  void UpdateToModel(const MapObjectModel& model) override;
  void SetSortingLayer(SortingLayer layer, int order) override;

  void PlayDefaultView() override;
  void PlayEditorView() override;
  void PlayChangeSkinView() override;
  void StopChangeSkinView() override { SetHidden(false, false); }
  void PlayUpgradeAnimatedView(bool) override { SetHidden(true, false); }
  void StopUpgradeAnimatedView() override { SetHidden(false, false); }
  void PlayOutsideView() override;
  void PlayMask() override;
  void StopMask() override;
  void ProcessView() override;
  void HideView(bool hidden) override;
  bool IsViewHidden() const override { return insideRenderer.IsHidden() && animationRenderer.IsHidden(); }

  void PlayAnimation(int trackIndex, const std::string& name, bool isLoop) override;
  void StopAnimation() override;
  void PlayReversedAnimation(const std::function<void()>& completeAction, float) override;
  float GetAnimationDurationByName(const std::string& name) const;

 protected:
  virtual void FillOutdoorController();
  void CreateAnimator();
  void CreateSpriteRenderer(ViewRenderModel& model, const char* child, std::shared_ptr<Material> material,
                            int order = 0);
  void CreateCutoutMask();
  void CreateInteractionMask(ObjectType materialOf);
  void GiveSprites();
  bool HasIdleAnimation() const { return upgradeModel->IsAnimationValid(upgradeModel->idleAnimationName); }

  ViewRenderModel insideRenderer, outsideRenderer, cutoutMaskRenderer, interactionMaskRenderer, animationRenderer;

 private:
  void SetHidden(bool pictures, bool rig);
  void SetupEffectMaterial(const std::shared_ptr<Material>& material) override;
  void StopEffectMaterial() override { SetupEffectMaterial(nullptr); }
  void SetupEffectProperty(std::string_view name, float value) override;
  void StopEffectProperty(std::string_view name) override;

  Ref<RigPlayer> skeletonAnimator;
  std::shared_ptr<RigEntry> currentEntry;  // what was started last
  Subscription completion;
  bool isViewHidden = false, hidesPictures = false, awaitsRig = false;
};

// Its picture belongs to the inside, and its rig to the outside; its masks are there in both.
class DoorObjectView : public MapObjectView {
 public:
  void PlayDefaultView() override;
  void PlayEditorView() override;
  void PlayAnimation(int trackIndex, const std::string& name, bool isLoop) override;
  void PlayMask() override;

 private:
  void FillOutdoorController() override;
};

class WindowObjectView final : public DoorObjectView {
 public:
  void PlayDefaultView() override;
};

// Is seen only in an editor.
class WallBlockerObjectView final : public MapObjectView {
 public:
  std::shared_ptr<Sprite> editorPreview;

  void PlayEditorView() override;
  void PlayDefaultView() override {}
  void PlayAnimation(int, const std::string&, bool) override {}
  void PlayMask() override {}
  void Describe(Fields& fields) override;
};

// Keeps the particles of its object sorted with a view. Unused in this game.
class ParticleEffectView final : public Component {
 public:
  Ref<BaseObjectView> baseObjectView;
  int OrderOffset = 0;

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Enabled() override;
  void Disabled() override { sorting = {}; }

 private:
  Subscription sorting;
};

void AddObjectViewClasses(ModuleLibrary& library);
}  // namespace lumora
