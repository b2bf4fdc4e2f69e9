/*
 * Shows map objects through pictures, masks and a rig, and hands these to outdoorController, which
 * decides by its state which of them are seen and how strongly. Initialize prepares the renderers,
 * gives them the sprites of the look and registers them; the play methods then change sprites,
 * hiding and animation. New pictures are held back while an idle rig cannot be seen yet, and
 * ProcessView asks again until it can. Doors, windows and wall blockers change the registration or
 * the playing, and a small component keeps particles sorted with a view.
 */
#include "story/map/objects/views/object_views.h"

#include "engine/assets/content_check.h"
#include "engine/draw/particles.h"
#include "engine/draw/texture.h"
#include "engine/objects/world.h"
#include "engine/rigs/rig_player.h"
#include "framework/module_frame/module.h"
#include "story/groundwork/game_config.h"
#include "story/map/objects/views/outdoor_state_machine.h"

namespace lumora {

using ViewState = ObjectViewState;

void MapObjectView::Initialize(const BaseObjectUpgradeModel& look, const MapObjectModel& model) {
  BaseObjectView::Initialize(look, model);
  for (ViewRenderModel* each :
       {&insideRenderer, &outsideRenderer, &cutoutMaskRenderer, &interactionMaskRenderer, &animationRenderer})
    each->SetStencilValue(model.stencilMaskRefValue);
  // The rig comes before GiveSprites, which asks whether it can be seen already. Only the inside
  // picture gets its sprite renderer in this method; the outside picture gets one in
  // PlayOutsideView, and the masks when they are first needed.
  CreateAnimator();
  CreateSpriteRenderer(insideRenderer, "InsideViewer", Config().GetObjectDefaultMaterial(model.type));
  GiveSprites();
  if (updateId != prevUpdateId) interactionMaskRenderer.ShowNothing(), cutoutMaskRenderer.ShowNothing();
  interactionMaskRenderer.SetSprite(look.insideSpriteSet.interactionMask, look.outsideSpriteSet.interactionMask);
  cutoutMaskRenderer.SetSprite(look.insideSpriteSet.cutoutMask, look.outsideSpriteSet.cutoutMask);
  UpdateToModel(model);
  // The list is filled on every Initialize, which is harmless because AddRenderer skips
  // duplicates. Refresh then brings everything listed to the current state.
  FillOutdoorController();
  outdoorController->Refresh();
}

// The rig is listed as IndoorOutdoor, which the state machine shows in both states but never gives
// an alpha. So the rig stays at full strength while the pictures fade into each other.
void MapObjectView::FillOutdoorController() {
  for (ViewRenderModel* each : {&insideRenderer, &cutoutMaskRenderer, &interactionMaskRenderer})
    outdoorController->AddRenderer(ViewState::Indoor, *each);
  outdoorController->AddRenderer(ViewState::IndoorOutdoor, animationRenderer);
  outdoorController->AddRenderer(ViewState::Outdoor, outsideRenderer);
}

// Looks for the rig player in three steps: the one already known, then a child that may be
// inactive, then a new child. The player is kept from look to look and only its rig is exchanged,
// while its renderer is set up once.
void MapObjectView::CreateAnimator() {
  if (!upgradeModel->skeletonAnimationTemplate) return;
  if (!skeletonAnimator) skeletonAnimator = Owner().InChildren<RigPlayer>(Include::Inactive);
  if (!skeletonAnimator) skeletonAnimator = CreateChildSceneObject("AnimationPlayer").Add<RigPlayer>();
  skeletonAnimator->SetRig(upgradeModel->skeletonAnimationTemplate);
  if (!animationRenderer.IsInitalized())
    animationRenderer.SetupRenderer(skeletonAnimator->GetRenderer(),
                                    Config().GetObjectDefaultMaterial(ObjectType::Default), GetSortingLayerID());
}

// Works once for each model. Later calls return at once, even with another material, so a change
// of material has to go through SetupMaterial. The order given here counts only for a child that
// is made here.
void MapObjectView::CreateSpriteRenderer(ViewRenderModel& model, const char* child, std::shared_ptr<Material> material,
                                         int order) {
  if (model.IsInitalized()) return;
  const auto all = Owner().All<SpriteRenderer>(Include::Inactive);
  const auto found = std::ranges::find(all, child, [](const SpriteRenderer* one) { return one->Owner().name; });
  SpriteRenderer& renderer = found != all.end() ? **found : CreateChildSceneObject(child).Add<SpriteRenderer>();
  if (found == all.end()) renderer.sortingOrder = order;
  model.SetupRenderer(renderer, std::move(material), GetSortingLayerID());
}

// What lay there stays until the rig that takes its place can be seen.
void MapObjectView::GiveSprites() {
  // A hidden view does not wait, as it has no old picture on show that would need to be kept.
  // While this is true the sprites of the former look stay, and ProcessView tries again.
  awaitsRig = HasIdleAnimation() && !isViewHidden && !animationRenderer.CanBeSeen();
  if (awaitsRig) return;
  // Each of the two pictures fills only its own half of the inside and outside pair, whereas the
  // masks are given both halves.
  insideRenderer.SetSprite(upgradeModel->insideSpriteSet.staticView, nullptr);
  outsideRenderer.SetSprite(nullptr, upgradeModel->outsideSpriteSet.staticView);
}

void MapObjectView::UpdateToModel(const MapObjectModel& model) {
  for (ViewRenderModel* each :
       {&insideRenderer, &outsideRenderer, &cutoutMaskRenderer, &interactionMaskRenderer, &animationRenderer}) {
    each->SetFlip(model.flip);
    each->SetSortingLayer(GetSortingLayerID());
  }
}

void MapObjectView::SetSortingLayer(SortingLayer layer, int order) {
  // The base comes first, because UpdateToModel reads the layer back through GetSortingLayerID.
  // Only the layer is passed on to the renderers; the order of each child within it is left alone.
  BaseObjectView::SetSortingLayer(layer, order);
  if (targetModel) UpdateToModel(*targetModel);
}

// What the story has hidden stays so, whatever its states show.
void MapObjectView::SetHidden(bool pictures, bool rig) {
  // The wish is remembered because it may not take effect yet. With pictures true while the rig is
  // awaited, the pictures stay visible, and ProcessView applies the stored wish once the rig can
  // be seen.
  hidesPictures = pictures;
  insideRenderer.SetHidden((pictures && !awaitsRig) || isViewHidden);
  outsideRenderer.SetHidden((pictures && !awaitsRig) || isViewHidden);
  animationRenderer.SetHidden(rig || isViewHidden);
}

void MapObjectView::ProcessView() {
  if (!awaitsRig) return;
  GiveSprites();
  if (awaitsRig) return;
  // The rig's own hiding is passed back unchanged, so that only the pictures are affected by the
  // end of the wait.
  SetHidden(hidesPictures, animationRenderer.IsHidden());
  outdoorController->Refresh();
}

void MapObjectView::HideView(bool hidden) {
  // The flag must be set before SetHidden, which reads it.
  isViewHidden = hidden;
  SetHidden(hidden, hidden);
  cutoutMaskRenderer.SetHidden(hidden);
  interactionMaskRenderer.SetHidden(hidden);
}

// An idle animation wins over a static picture. A look with neither keeps the hiding it had.
void MapObjectView::PlayDefaultView() {
  if (HasIdleAnimation()) {
    animationRenderer.SetHidden(isViewHidden);
    PlayAnimation(0, upgradeModel->idleAnimationName, true);
  } else if (upgradeModel->insideSpriteSet.staticView) {
    GiveSprites();
    animationRenderer.SetHidden(true);
  }
  UpdateToModel(*targetModel);
}

void MapObjectView::PlayEditorView() {
  for (ViewRenderModel* each : {&insideRenderer, &outsideRenderer, &animationRenderer})
    outdoorController->AddRenderer(ViewState::Editor, *each);
  // The inside picture already has its renderer from Initialize, so its material has to be
  // replaced directly.
  insideRenderer.SetupMaterial(Config().GetObjectDefaultMaterial(targetModel->type));
  // The editor state does not ask for the outside picture as entering Outdoor does, so it is made
  // here.
  PlayOutsideView();
  outdoorController->Refresh();
}

void MapObjectView::PlayChangeSkinView() {
  // With an idle animation the pictures are hidden and the rig is shown; with only a static
  // picture it is the reverse; with neither, both are left visible.
  SetHidden(HasIdleAnimation(), !HasIdleAnimation() && upgradeModel->insideSpriteSet.staticView);
  if (HasIdleAnimation()) PlayAnimation(0, upgradeModel->idleAnimationName, true);
  GiveSprites();
  UpdateToModel(*targetModel);
}

// The state machine calls this on entering Outdoor, so the outside renderer is made when it is
// first needed. UpdateToModel follows to give a new renderer its flip and layer.
void MapObjectView::PlayOutsideView() {
  CreateSpriteRenderer(outsideRenderer, "OutsideViewer", Config().GetOutsideMaterial(targetModel->type));
  GiveSprites();
  UpdateToModel(*targetModel);
}

void MapObjectView::CreateCutoutMask() {
  const auto material = Config().GetObjectStencilMaskMaterial(targetModel->type);
  const bool cuts = material && material->stencil == Stencil::Write;  // only what is painted after it
  // A mask that writes the stencil must be painted before the pictures it is to cut, so a new
  // child gets -1, below the default order of 0.
  CreateSpriteRenderer(cutoutMaskRenderer, "SpriteCutoutMask", material, cuts ? -1 : 0);
  cutoutMaskRenderer.SetSprite(upgradeModel->insideSpriteSet.cutoutMask, upgradeModel->outsideSpriteSet.cutoutMask);
}

// The material's type is a parameter because a door takes the default material here rather than
// that of its own type.
void MapObjectView::CreateInteractionMask(ObjectType materialOf) {
  CreateSpriteRenderer(interactionMaskRenderer, "SpriteInteractionMask", Config().GetObjectDefaultMaterial(materialOf));
  interactionMaskRenderer.SetSprite(upgradeModel->insideSpriteSet.interactionMask,
                                    upgradeModel->outsideSpriteSet.interactionMask);
}

void MapObjectView::PlayMask() {
  CreateCutoutMask();
  CreateInteractionMask(targetModel->type);
  // The masks may have been made just now, so flip and layer are applied after their creation, and
  // Refresh then shows them as the current state demands.
  UpdateToModel(*targetModel);
  outdoorController->Refresh();
}

// Only the sprites are taken away. The renderers stay, so PlayMask can fill them again without
// making new children.
void MapObjectView::StopMask() {
  cutoutMaskRenderer.SetSprite(nullptr, nullptr);
  interactionMaskRenderer.SetSprite(nullptr, nullptr);
  outdoorController->Refresh();
}

// A name that the look does not know is ignored without any completion. The rig player is used
// untested, so IsAnimationValid must hold only for looks that have a rig.
void MapObjectView::PlayAnimation(int trackIndex, const std::string& name, bool isLoop) {
  if (!upgradeModel->IsAnimationValid(name)) return;
  animationRenderer.SetHidden(isViewHidden);
  UpdateToModel(*targetModel);
  currentEntry = skeletonAnimator->Play(trackIndex, name, isLoop);
  // Assigning the subscription drops the one to the previous entry, so an animation that was
  // replaced no longer reports.
  completion = currentEntry->completed.On([this](RigEntry&) { OnAnimationCompleteAction.Fire(); });
  if (!isViewHidden || isLoop) return;
  currentEntry = nullptr;  // a hidden rig does not play, and nobody may wait for it
  // The completion is posted and not fired within this call. By the time it runs the view may be
  // destroyed or have started another animation, and both are tested.
  GetWorld().Post([view = Ref(*this)] {
    if (view && !view->currentEntry) view->OnAnimationCompleteAction.Fire();
  });
}

void MapObjectView::StopAnimation() {
  if (skeletonAnimator) skeletonAnimator->ClearTrack(0);
}

// Runs the last animation back at half speed to a tenth of its length. With a duration of 2 the
// target is 0.2: from time 1.2 it runs backward, while time 0.1 is raised to 0.2, halted and
// reported. The action is called only by a call that finds the target reached, so the caller has
// to ask repeatedly. The exact comparison works because std::max returns the target itself.
void MapObjectView::PlayReversedAnimation(const std::function<void()>& completeAction, float) {
  if (!currentEntry || currentEntry->loops) return;
  const float target = currentEntry->duration * 0.1f;
  currentEntry->time = std::max(currentEntry->time, target);
  currentEntry->timeScale = currentEntry->time == target ? 0 : -0.5f;
  if (currentEntry->time == target && completeAction) completeAction();
}

float MapObjectView::GetAnimationDurationByName(const std::string& name) const {
  const auto& rig = upgradeModel->skeletonAnimationTemplate;
  return rig ? rig->Duration(name) : 0;
}

// The masks are left out, since they shape other pictures or mark an area. Null ends the effect,
// and Refresh hands the current alpha out again after the change of material.
void MapObjectView::SetupEffectMaterial(const std::shared_ptr<Material>& material) {
  for (ViewRenderModel* each : {&insideRenderer, &outsideRenderer, &animationRenderer})
    each->SetupEffectMaterial(material);
  outdoorController->Refresh();
}

void MapObjectView::SetupEffectProperty(std::string_view name, float value) {
  for (ViewRenderModel* each : {&insideRenderer, &outsideRenderer, &animationRenderer}) each->PlayEffect(name, value);
}

void MapObjectView::StopEffectProperty(std::string_view name) {
  for (ViewRenderModel* each : {&insideRenderer, &outsideRenderer, &animationRenderer}) each->StopEffect(name);
}

// Replaces the base's list entirely. Here the rig fades in with the outside, while the masks under
// Default have full alpha inside and follow the outside's alpha otherwise.
void DoorObjectView::FillOutdoorController() {
  outdoorController->AddRenderer(ViewState::Indoor, insideRenderer);
  outdoorController->AddRenderer(ViewState::Default, cutoutMaskRenderer);
  outdoorController->AddRenderer(ViewState::Default, interactionMaskRenderer);
  outdoorController->AddRenderer(ViewState::Outdoor, animationRenderer);
  outdoorController->AddRenderer(ViewState::Outdoor, outsideRenderer);
}

// Nothing is hidden here, unlike in the base: picture and rig belong to different states, and the
// state machine chooses between them.
void DoorObjectView::PlayDefaultView() {
  if (HasIdleAnimation()) PlayAnimation(0, upgradeModel->idleAnimationName, true);
  GiveSprites();
  UpdateToModel(*targetModel);
}

void DoorObjectView::PlayAnimation(int trackIndex, const std::string& name, bool isLoop) {
  if (!upgradeModel->IsAnimationValid(name)) return;
  // The name is tested before this so that an unknown animation makes no mask. The mask precedes
  // the base call, whose UpdateToModel gives it flip and layer.
  CreateCutoutMask();
  MapObjectView::PlayAnimation(trackIndex, name, isLoop);
  outdoorController->Refresh();
}

void DoorObjectView::PlayMask() {
  CreateCutoutMask();
  CreateInteractionMask(ObjectType::Default);
  UpdateToModel(*targetModel);
  outdoorController->Refresh();
}

void DoorObjectView::PlayEditorView() {
  if (!HasIdleAnimation()) return MapObjectView::PlayEditorView();
  // With an idle animation the editor shows the rig in place of the inside picture. Removing a
  // renderer that is not listed does nothing, so this may be called again.
  outdoorController->RemoveRenderer(ViewState::Outdoor, animationRenderer);
  outdoorController->RemoveRenderer(ViewState::Indoor, insideRenderer);
  outdoorController->RemoveRenderer(ViewState::Editor, interactionMaskRenderer);
  outdoorController->AddRenderer(ViewState::Editor, animationRenderer);
  outdoorController->AddRenderer(ViewState::Editor, cutoutMaskRenderer);
  PlayMask();
  PlayAnimation(0, upgradeModel->idleAnimationName, false);
}

// A window has both masks from the start, whereas a door makes its cutout mask with an animation
// and its interaction mask in PlayMask.
void WindowObjectView::PlayDefaultView() {
  DoorObjectView::PlayDefaultView();
  PlayMask();
}

void WallBlockerObjectView::PlayEditorView() {
  outdoorController->AddRenderer(ViewState::Editor, insideRenderer);
  insideRenderer.SetupMaterial(Config().GetObjectDefaultMaterial(ObjectType::Default));
  // The preview takes the place of the look's own inside sprite.
  insideRenderer.SetSprite(editorPreview, nullptr);
  outdoorController->Refresh();
}

void WallBlockerObjectView::Describe(Fields& fields) { fields("editorPreview", editorPreview); }

void ParticleEffectView::Describe(Fields& fields) {
  fields("baseObjectView", baseObjectView);
  fields("OrderOffset", OrderOffset);
}

void ParticleEffectView::CheckContent(ContentCheck& check) const {
  if (!baseObjectView || !Owner().Get<ParticleSystem>())
    check.Refuse(*this, "it needs a view, and particles beside it");
}

// The event tells only of later changes, so the current sorting is applied once by hand. With a
// view at order 5 and an offset of 2, the particles get 7.
void ParticleEffectView::Enabled() {
  if (!baseObjectView) return;
  const auto follow = [this](SortingLayer layer, int order) {
    if (auto* const particles = Owner().Get<ParticleSystem>())
      particles->sortingLayer = layer, particles->sortingOrder = order + OrderOffset;
  };
  sorting = baseObjectView->OnSetSortLayer.On(follow);
  follow(baseObjectView->GetSortingLayerID(), baseObjectView->GetSortingOrderOnLayer());
}

// A new view class needs its own entry here before the library knows it.
void AddObjectViewClasses(ModuleLibrary& library) {
  library.Add<MapObjectView>();
  library.Add<DoorObjectView>();
  library.Add<WindowObjectView>();
  library.Add<WallBlockerObjectView>();
  library.Add<MapObject3DView>();
  library.Add<MapModifierView>();
  library.Add<ViewRenderModel3D>();
  library.Add<ParticleEffectView>();
}
}  // namespace lumora
