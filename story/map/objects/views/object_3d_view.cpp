/*
 * Shows map objects as 3D models, keeping one cloned model for each look that has been shown.
 * Initialize finds or clones the model of the current look, carries over hiding, flip and sorting,
 * and hands the model's inside and outside adapters to outdoorController. The play methods then
 * switch that model on or set its animator's parameters. The model polls its animator in Update
 * and fires OnAnimationStateChanged, which an interaction turns into a single
 * OnAnimationCompleteAction.
 */
#include "story/map/objects/views/object_3d_view.h"

#include <stdexcept>

#include "engine/assets/content_check.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/views/outdoor_state_machine.h"

namespace lumora {

void ViewRenderModel3D::Describe(Fields& fields) {
  fields("animationDriver", animationDriver);
  fields("indoorRenders", indoorRenders);
  fields("outdoorRenders", outdoorRenders);
  fields("rotateAngle", rotateAngle);
}

// A model without an animator is valid, since the methods that use the animator test for it first.
void ViewRenderModel3D::CheckContent(ContentCheck& check) const {
  if (!animationDriver) return;
  for (const char* parameter : {"Active", "Interaction", "UpgradeTrigger"})
    if (!animationDriver->HasParameter(parameter))
      check.Refuse(*this, "its animator lacks the parameter \"" + std::string(parameter) + '"');
  for (const char* tag : {"Idle", "InteractionStart", "InteractionEnd"})
    if (!animationDriver->HasTag(tag))
      check.Refuse(*this, "its animator has no state with the tag \"" + std::string(tag) + '"');
}

void ViewRenderModel3D::Activate() {
  // The adapters are built on the first activation only. outdoorController is given references to
  // them, so building them anew here would pull them from under it.
  if (!viewInside) {
    viewInside.emplace(ObjectViewState::Indoor, indoorRenders);
    viewOutside.emplace(ObjectViewState::Outdoor, outdoorRenders);
  }
  const Quaternion towardCamera = Quaternion::FromEuler({0, 180, 0});
  // The rotation is set outright rather than added to the present one, so calling Activate again,
  // as PlayEditorView does, leaves the model at the same angle.
  Owner().SetRotation(towardCamera * MapNavigationService::GetIsometricWorldRotation() *
                      Quaternion::FromEuler({0, rotateAngle, 0}));
}

void ViewRenderModel3D::SetParameter(AnimatorId name, bool value) {
  if (animationDriver) animationDriver->SetBool(name, value);
}

void ViewRenderModel3D::PlayEditorView() {
  SetParameter("Active", true);
  // The animator is run on only after "Active" is set, so that the preview shows the result of
  // that parameter and not the pose before it.
  if (animationDriver) animationDriver->Advance(100);
  Activate();
}

void ViewRenderModel3D::ShowIdle() {
  Owner().SetActive(true);
  SetParameter("Active", true);
}

void ViewRenderModel3D::ShowUpgrade() {
  awaitedTag = "Idle";
  Owner().SetActive(true);
  SetParameter("Active", false);
}

// The awaited tag is set after ShowUpgrade, which sets its own, "Idle". In the other order the
// event would wait for the wrong state.
void ViewRenderModel3D::ShowUpgradeHide() {
  ShowUpgrade();
  awaitedTag = "EndUpgradeComplete";
  if (!animationDriver) return;
  animationDriver->Play("Idle");
  animationDriver->SetTrigger("UpgradeTrigger");
}

// With no awaited tag, the next change to a state of another name fires the event, whatever its
// tag.
void ViewRenderModel3D::ShowInteraction(bool begins) {
  awaitedTag.reset();
  SetParameter("Interaction", begins);
}

void ViewRenderModel3D::SetHidden(bool hidden) {
  isViewHidden = hidden;
  // Both adapters are made together in Activate, so testing one is enough. Before that only the
  // flag is kept, which is why the view calls SetHidden after Activate.
  if (viewInside) viewInside->SetHidden(hidden), viewOutside->SetHidden(hidden);
}

void ViewRenderModel3D::SetupViewOrderForRenderer(int order, SortingLayer layer) {
  for (const auto* list : {&indoorRenders, &outdoorRenders})
    for (const Ref<Renderer>& renderer : *list)
      if (renderer) renderer->sortingLayer = layer, renderer->sortingOrder = order;
  if (auto* const body = Owner().Get<SortingGroup>()) body->sortingLayer = layer;  // it sorts among the pictures
}

// Finds a change of state by comparing names from one update to the next. The new name is
// remembered even if its tag is not the awaited one: while "Idle" is awaited, a change to a state
// tagged "InteractionStart" passes silently, and the following change to one tagged "Idle" fires.
// The first state seen counts as a change too, since lastState is still empty.
void ViewRenderModel3D::Update() {
  if (!animationDriver || !animationDriver->IsEnabled()) return;
  const StateInfo state = animationDriver->State();
  if (std::exchange(lastState, state.name) != state.name && awaitedTag.value_or(state.tag) == state.tag)
    OnAnimationStateChanged.Fire();
}

ViewRenderModel3D* MapObject3DView::ModelOf(const std::string& look) const {
  const auto found = mapObjectRenderMap.find(look);
  return found == mapObjectRenderMap.end() ? nullptr : found->second.Get();
}

// Dropping the subscription first keeps an interaction that was under way from reporting its
// completion after its model is gone from view.
void MapObject3DView::PutAway(const std::string& look) {
  completion = {};
  if (ViewRenderModel3D* const model = ModelOf(look)) model->Deactivate();
}

// A model kept from an earlier showing is reused but not switched on here; PlayDefaultView does
// that through ShowIdle. It must run before the play methods, which do little or nothing while the
// current look has no model.
void MapObject3DView::Initialize(const BaseObjectUpgradeModel& look, const MapObjectModel& model) {
  BaseObjectView::Initialize(look, model);
  completion = {};
  for (const auto& [id, other] : mapObjectRenderMap)
    if (id != look.id) PutAway(id);
  if (look.stateViewTemplate3D && !Current()) {
    Object& made = GetWorld().Clone(look.stateViewTemplate3D->Top(), &Owner());
    // The clone takes the look's id as its name, and the template's own name is kept for the error
    // message.
    const std::string name = std::exchange(made.name, look.id);
    auto* const shown = made.Get<ViewRenderModel3D>();
    if (!shown) {
      // The clone is destroyed before the throw and is not yet in the map, so a bad template
      // leaves no half-made child behind.
      GetWorld().Destroy(made);
      throw std::runtime_error("Can't find ViewRenderModel3D on template " + name + " for " + Owner().name);
    }
    mapObjectRenderMap[look.id] = *shown;
    // Activate has to come before the adapters are dereferenced further down, because it is what
    // creates them.
    shown->Activate();
  }
  if (!Current()) return;
  // Hiding belongs to the view and outlives a change of look, so a model made while the view is
  // hidden starts hidden.
  Current()->SetHidden(isViewHidden);
  UpdateToModel(model);
  if (!outdoorController) return;  // a template in its preview
  // AddRenderer skips an adapter that is already listed, so initializing the same look again adds
  // nothing twice.
  outdoorController->AddRenderer(ObjectViewState::Indoor, *Current()->viewInside);
  outdoorController->AddRenderer(ObjectViewState::Outdoor, *Current()->viewOutside);
  outdoorController->Refresh();
}

void MapObject3DView::UpdateToModel(const MapObjectModel& model) {
  if (!Current()) return;
  SetFlipOf(Current()->Owner(), model.flip);
  Current()->SetupViewOrderForRenderer(GetSortingOrderOnLayer(), GetSortingLayerID());
}

void MapObject3DView::SetSortingLayer(SortingLayer layer, int order) {
  BaseObjectView::SetSortingLayer(layer, order);
  if (Current()) Current()->SetupViewOrderForRenderer(order, layer);
}

void MapObject3DView::PlayDefaultView() {
  PutAway(prevUpdateId);  // mostly the same look, which so begins anew
  if (Current()) Current()->ShowIdle();
}

void MapObject3DView::PlayEditorView() {
  if (!Current()) return;
  // Both adapters are listed for the editor, since its preview can be switched between inside and
  // outside.
  outdoorController->AddRenderer(ObjectViewState::Editor, *Current()->viewOutside);
  outdoorController->AddRenderer(ObjectViewState::Editor, *Current()->viewInside);
  outdoorController->Refresh();
  Current()->PlayEditorView();
}

void MapObject3DView::PlayUpgradeAnimatedView(bool) {
  PutAway(prevUpdateId);
  if (Current()) OnAnimationCompleteAction.Fire();
}

void MapObject3DView::PlayInteraction(bool begins) {
  if (!CurrentAnimator()) return OnAnimationCompleteAction.Fire();
  // Without an animator no state change could ever arrive, hence the completion at once above.
  // Otherwise the subscription serves once: it is moved into a local before the event fires, so a
  // listener may begin the next interaction and store a new subscription in the same field without
  // losing it when this one ends.
  completion = Current()->OnAnimationStateChanged.On([this] {
    const Subscription once = std::move(completion);
    OnAnimationCompleteAction.Fire();
  });
  Current()->ShowInteraction(begins);
}

void MapObject3DView::HideView(bool hidden) {
  isViewHidden = hidden;
  if (Current()) Current()->SetHidden(hidden);
}

// The name is a trigger of the animator, not the name of a state; track and looping have no
// meaning here.
void MapObject3DView::PlayAnimation(int, const std::string& trigger, bool) {
  if (Animator* const animator = CurrentAnimator()) animator->SetTrigger(trigger);
}

void MapObject3DView::StopAnimation() {
  if (Animator* const animator = CurrentAnimator()) animator->Rebind();
}

// The state's name is kept only as a hash, together with its normalized time. SetAnimationState
// turns the hash back into an id.
std::optional<ObjectAnimationState> MapObject3DView::GetAnimationState() const {
  if (!CurrentAnimator()) return std::nullopt;
  const StateInfo state = CurrentAnimator()->State();
  return ObjectAnimationState{static_cast<int>(state.name.Hash()), static_cast<float>(state.time)};
}

void MapObject3DView::SetAnimationState(const ObjectAnimationState& state) {
  const AnimatorId name = AnimatorId::OfHash(state.StateName);
  // A state saved from a look with another animator may not exist in this one; then nothing is
  // played and the animator goes on as it was.
  if (Animator* const animator = CurrentAnimator(); animator && animator->HasState(name, 0))
    animator->Play(name, 0, state.StateNormalizedTime);
}

void MapObject3DView::SetupEffectProperty(std::string_view name, float value) {
  // The adapters need no test, because a model enters the map and is activated in the same step of
  // Initialize.
  if (Current()) Current()->viewInside->PlayEffect(name, value), Current()->viewOutside->PlayEffect(name, value);
}
}  // namespace lumora
