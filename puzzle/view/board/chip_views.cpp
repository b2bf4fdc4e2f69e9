#include "puzzle/view/board/chip_views.h"

#include <cmath>
#include <stdexcept>

#include "engine/animation/animator.h"
#include "engine/draw/renderers.h"

namespace lumora {

void ChangeSortingLayer(const Object& view, SortingLayer from, SortingLayer to) {
  const auto change = [&](auto& item) {
    if (item.sortingLayer == from) item.sortingLayer = to;
  };
  for (Renderer* renderer : view.All<Renderer>(Include::Inactive)) change(*renderer);
  for (SortingGroup* group : view.All<SortingGroup>(Include::Inactive)) change(*group);
}

void BaseChipView::Created() {
  Model = Owner().FindChild("Base");
  if (!Model) throw std::runtime_error("View templates should be a variant of BaseChipView template");
  ModelSortingGroup = Model->Get<SortingGroup>();
  FxModel = Owner().FindChild("FX");
}

// --- pieces that move

void MovableChipView::Created() {
  BaseChipView::Created();
  RegularChipView = Owner().Get<SpriteRenderer>();
  if (!RegularChipView) RegularChipView = Model->Get<SpriteRenderer>();
}

void MovableChipView::StandOn(ChipViewContainer& chip) {
  ClipPlayer& player = chip.Container().GetOrAdd<ClipPlayer>();
  if (const ClipPlayer* own = Owner().InChildren<ClipPlayer>())
    for (const auto& [name, clip] : own->clips)
      if (!player.FindClip(name)) player.AddClip(name, clip);
  Container = chip;
  ContainerAnimation = player;
}

void MovableChipView::SetVisible(bool isVisible) {
  if (!RegularChipView) return;
  RegularChipView->SetEnabled(isVisible);
  if (ContainerAnimation) ContainerAnimation->Stop();
  Owner().SetLocalRotation({});
}

void MovableChipView::PlayOnContainer(const char* clip) {
  if (ContainerAnimation && !ContainerAnimation->IsPlaying(clip)) ContainerAnimation->Play(clip);
}
void MovableChipView::StopOnContainer(const char* clip) {
  if (ContainerAnimation && ContainerAnimation->IsPlaying(clip)) ContainerAnimation->Stop();
  if (Container) Container->Container().SetLocalScale({1, 1, 1});
}

void MovableChipView::PlayChipFall() { PlayOnContainer("PieceAnimations-Fall"); }
void MovableChipView::StartPlayDestroy() { PlayOnContainer("PieceAnimations-Destroy"); }
void MovableChipView::StopPlayDestroy() { StopOnContainer("PieceAnimations-Destroy"); }

void MovableChipView::OnRemoveFromPool() {
  Owner().SetLocalScale({1, 1, 1});
  IPoolable::OnRemoveFromPool();
}

// --- coloured pieces

void RegularPieceView::Describe(Fields& fields) {
  fields("colorID", colorID);
  fields("pieceanimationsDestroy", pieceanimationsDestroy);
  fields("pressSingleChip", pressSingleChip);
  fields("animationController", animationController);
  fields("indicatorRenderer", indicatorRenderer);
  fields("indicators", indicators);
}

std::string RegularPieceView::PoolKey() const { return POOL_KEY + std::string(ToString(colorID)); }

void RegularPieceView::OnAddToPool(Object& poolRoot) {
  StopPlayHint();
  MovableChipView::OnAddToPool(poolRoot);
}

void RegularPieceView::OnRemoveFromPool() {
  hasBurst = false;
  if (Model) Model->SetLocalScale({1, 1, 1});
  if (FxModel) FxModel->SetActive(false);
  MovableChipView::OnRemoveFromPool();
  UpdateIndicator(IndicatorType::Regular, false, true);
}

void RegularPieceView::UpdateIndicator(IndicatorType type, bool rotate90, bool silent) {
  if (!indicatorRenderer) return;
  Object& indicator = indicatorRenderer->Owner();
  indicator.SetLocalEuler({0, 0, rotate90 ? -90.0f : 0.0f});
  const auto index = static_cast<size_t>(type);
  const auto sprite = index < indicators.size() ? indicators[index] : nullptr;
  if (sprite == indicatorRenderer->sprite) return;
  indicatorRenderer->sprite = sprite;
  indicatorShake.Kill(/*complete*/ true);
  if (silent) return;
  indicatorShake = tween::ShakeScale(indicator, {.seconds = 0.4, .strength = {0.065f, 0.065f, 0.065f}, .vibrato = 20});
}

void RegularPieceView::StartPlayDestroy() {
  hasBurst = true;
  if (animationController && !animationController->IsPlaying(pieceanimationsDestroy))
    animationController->Play(pieceanimationsDestroy);
}
void RegularPieceView::StopPlayDestroy() {
  if (animationController && animationController->IsPlaying(pieceanimationsDestroy)) animationController->Stop();
  if (Container) Container->Container().SetLocalScale({1, 1, 1});
}

void RegularPieceView::StartPlayMatchPop() { PlayOnContainer("PieceAnimations-MatchPop"); }
void RegularPieceView::StopPlayMatchPop() { StopOnContainer("PieceAnimations-MatchPop"); }

void RegularPieceView::StartPlayCollect() {
  PlayOnContainer("PieceAnimations-FlyRotate");
  if (FxModel) FxModel->SetParent(nullptr, Placement::World);
}
void RegularPieceView::StopPlayCollect() {
  StopOnContainer("PieceAnimations-FlyRotate");
  if (Container) Container->Container().SetLocalRotation({});
  if (!FxModel) return;
  FxModel->SetParent(&Owner());
  FxModel->SetLocalPosition({});
  FxModel->SetLocalRotation({});
}

void RegularPieceView::StartPlayHint(float offset) {
  constexpr double Beat = 0.45;
  StopPlayHint();
  if (!Model) return;
  const double wait = std::fmod(offset, 2 * Beat);
  hint = tween::Scale(*Model, 1.09f, Beat).With(Ease::InOutSine).After(wait < 0 ? wait + 2 * Beat : wait).Yoyo(-1);
}
void RegularPieceView::StopPlayHint() {
  if (!hint) return;
  hint.Kill();
  hint = {};
  if (Model) Model->SetLocalScale({1, 1, 1});
}

void RegularPieceView::PlayPressSingleChip() {
  if (animationController) animationController->Play(pressSingleChip);
}

void PartOfSolidBodyView::Describe(Fields& fields) { fields("spriteRenderer", spriteRenderer); }
void PartOfSolidBodyView::SetColor(const Color& color) {
  if (spriteRenderer) spriteRenderer->color = color;
}

}  // namespace lumora
