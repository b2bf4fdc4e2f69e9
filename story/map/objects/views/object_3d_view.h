#pragma once
#include <map>
#include <optional>

#include "engine/animation/animator.h"
#include "story/map/objects/views/base_object_view.h"
#include "story/map/objects/views/render_models.h"

namespace lumora {

// The top of the template of one look of a 3D object. Its animator, if it has one, needs the parameters "Active",
// "Interaction" and "UpgradeTrigger", a state "Idle", and states with the tags "Idle", "InteractionStart" and
// "InteractionEnd".
class ViewRenderModel3D final : public Component {
 public:
  Ref<Animator> animationDriver;
  std::vector<Ref<Renderer>> indoorRenders, outdoorRenders;
  float rotateAngle = -90;  // degrees around its own upright axis

  void Activate();  // turns it into the map's perspective
  void Deactivate() { Owner().SetActive(false); }
  void PlayEditorView();
  void ShowIdle();
  void ShowUpgrade();
  void ShowUpgradeHide();
  void ShowInteraction(bool begins);
  // When its animator has come to the state that the last of these waits for; an interaction waits for any other.
  Event<> OnAnimationStateChanged;

  void SetHidden(bool hidden);
  bool IsViewHidden() const { return isViewHidden; }
  void SetupViewOrderForRenderer(int order, SortingLayer layer);
  std::optional<ViewRenderModel3DAdapter> viewInside, viewOutside;  // once it is activated

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Update() override;

 private:
  void SetParameter(AnimatorId name, bool value);

  std::optional<AnimatorId> awaitedTag, lastState;
  bool isViewHidden = false;
};

// Makes a model of each look when it is first shown, and keeps it.
class MapObject3DView final : public BaseObjectView {
 public:
  void Initialize(const BaseObjectUpgradeModel& look, const MapObjectModel& model) override;
  void UpdateToModel(const MapObjectModel& model) override;
  void SetSortingLayer(SortingLayer layer, int order) override;

  void PlayDefaultView() override;
  void PlayEditorView() override;
  void StopChangeSkinView() override {}
  void PlayUpgradeAnimatedView(bool) override;  // each half completes at once
  void PlayInteractionStartView() override { PlayInteraction(true); }
  void PlayInteractionEndView() override { PlayInteraction(false); }
  void HideView(bool hidden) override;
  bool IsViewHidden() const override { return !Current() || Current()->IsViewHidden(); }

  void PlayAnimation(int, const std::string& trigger, bool) override;  // never completes
  void StopAnimation() override;
  std::optional<ObjectAnimationState> GetAnimationState() const override;
  void SetAnimationState(const ObjectAnimationState& state) override;

 private:
  ViewRenderModel3D* ModelOf(const std::string& look) const;
  ViewRenderModel3D* Current() const { return ModelOf(updateId); }
  Animator* CurrentAnimator() const { return Current() ? Current()->animationDriver.Get() : nullptr; }
  void PutAway(const std::string& look);
  void PlayInteraction(bool begins);
  void SetupEffectProperty(std::string_view name, float value) override;

  std::map<std::string, Ref<ViewRenderModel3D>> mapObjectRenderMap;
  Subscription completion;
  bool isViewHidden = false;
};
}  // namespace lumora
