#include "puzzle/pieces/obstacles/crate_and_ore.h"

#include "base/zembla_logger.h"
#include "engine/services/signals.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/views.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

// --- tiers

void BaseTier::Describe(Fields& fields) {
  AnimatedView::Describe(fields);
  fields("press", press);
  fields("tier", currnetTier);
}

// --- obstacles

void BaseObstacleChipView::Created() {
  for (const BaseTier* tier : Owner().All<BaseTier>(Include::Inactive))
    tier->Owner().SetActive(tier->CurrentTier() == BaseTier::Tier::Tier1);
}

void BaseObstacleChipView::CheckStrength(int strength) {
  if (strength > TierCount) {
    ZemblaLogger::LogError("Component strength " + std::to_string(strength - 1) +
                           " is greater than max RockView tier levels amount " + std::to_string(TierCount - 1));
  }
}

void BaseObstacleChipView::PlayExplode(int strength) {
  if (std::min(strength, TierCount) - 1 == tiers.current) return PlayPressObstacle();  // stronger than it can show
  SetVisible(true);
  if (const Ref<BaseTier> hit = tiers.Current()) {
    hit->PlayExplodeObstacle();
    Run([=, this] { return DisableAfter(hit, BreakingTime); });
  }
  if (strength < 1) {
    Run([this] { return PushToPool(); });
    return;
  }
  tiers.current = std::min(strength, TierCount) - 1;
  if (tiers.Current()) tiers.Current()->Owner().SetActive(true);
}

Routine BaseObstacleChipView::DisableAfter(Ref<BaseTier> tier, float time) {
  co_await Seconds(time);
  if (tier) tier->Owner().SetActive(false);
}

Routine BaseObstacleChipView::PushToPool() {
  co_await Seconds(BreakingTime);
  PlayDestroy();
}

void BaseObstacleChipView::PlayPressObstacle() {
  const auto isShown = [](const Ref<BaseTier>& tier) { return tier && tier->Owner().IsActiveSelf(); };
  if (std::ranges::count_if(tiers.views, isShown) > 1) return;  // a hit is still being shown
  if (tiers.Current()) tiers.Current()->PlayPressObstacle();
}

// --- animations

namespace {

template <class TView>
const std::string& TierName() {
  return std::is_same_v<TView, CrateChipView> ? TypeName<CrateObstacleTier>() : TypeName<GoldenOreTier>();
}

const char* SoundOf(const CrateChipView&, bool breaks) { return breaks ? "Crate_Break" : "Crate_Hit"; }
const char* SoundOf(const GoldenOreChipView&, bool breaks) { return breaks ? "GoldenOre_Break" : "GoldenOre_Hit"; }

}  // namespace

template <class Result, class TView>
void DecreaseStrengthAnimation<Result, TView>::Inject(Injector& needs) {
  needs.Optional(signalBus);
  needs.Optional(audioManager);
}

template <class Result, class TView>
void DecreaseStrengthAnimation<Result, TView>::Play(const Result& hit, const Cue& cue) {
  if (signalBus) signalBus->Fire(OnLevelStrengthDecreaseSignal{hit.ChipId, TierName<TView>()});
  const Ref obstacle = cue.ViewAt<TView>(hit.Slot);
  if (!obstacle) return;
  // What is left of a broken one goes when the last splinter has fallen.
  const HeldPiece broken = hit.Strength > 0 ? HeldPiece() : cue.TakePiece(hit.Slot);
  cue.Insert(cue.Wait(cue.duration).OnStart([=, this, left = hit.Strength] {
    if (!obstacle) return;
    obstacle->PlayExplode(left);
    if (audioManager) audioManager->PlaySound(SoundOf(*obstacle, left <= 0));
    broken.ReturnAfter(BaseObstacleChipView::BreakingTime + 0.1);
  }));
}
template class DecreaseStrengthAnimation<puzzle::CrateStrengthDecreaseResult, CrateChipView>;
template class DecreaseStrengthAnimation<puzzle::GoldenOreStrengthDecreaseResult, GoldenOreChipView>;

template <class Result, class TView>
void DestroyObstacleAnimation<Result, TView>::Play(const Result& result, const Cue& cue) {
  const Ref obstacle = cue.ViewAt<TView>(result.Position);
  if (!obstacle)
    return ZemblaLogger::LogError("PlayDestroyRock.Slot ({0}) have not chip.", {result.Position.ToString()});
  const HeldPiece piece = cue.TakePiece(result.Position);
  cue.Insert(tween::Scale(piece->Owner(), 0, cue.duration).With(Ease::InBack).OnComplete([=] {
    if (obstacle) obstacle->PlayDestroy();
    piece.Return();
  }));
}
template class DestroyObstacleAnimation<puzzle::DestroyCrateViewResult, CrateChipView>;
template class DestroyObstacleAnimation<puzzle::DestroyGoldenOreViewResult, GoldenOreChipView>;

void BaseTier::CheckContent(ContentCheck& check) const { TemplateNeeds(check, *this).Triggers({press, "IsDestroyed"}); }

namespace {

template <class TComponent, class TView, class TTier>
struct ObstacleBuilder : ViewBuilderGeneric<TComponent, ChipViewContainer> {
  void ConstructConcrete(TComponent& obstacle, ChipViewContainer& chip, Vec2Int) override {
    auto* view = this->template GetFromPool<TView>(TView::POOL_KEY);
    if (!view) return;
    PlaceOnContainer(*view, chip);
    view->template ConstructTiers<TTier>(this->view->Pool(), obstacle.CurrentStrength());
  }
};
using CratePieceBuilder = ObstacleBuilder<puzzle::CrateComponent, CrateChipView, CrateObstacleTier>;
using GoldenOrePieceBuilder = ObstacleBuilder<puzzle::GoldenOreComponent, GoldenOreChipView, GoldenOreTier>;

}  // namespace

void AddCrateAndOre(Piece& piece) {
  piece.Views<CrateChipView, CrateObstacleTier>();
  piece.Templates("Game/Crate", {"CrateTier1", "CrateTier2", "CrateTier3", "CrateTier4", "CrateTier5"});
  piece.EmptyView<CrateChipView>(10);
  piece.Builder<CratePieceBuilder>();
  piece.GoalLike<puzzle::CrateCollectedTarget, CrateObstacleTier>("CrateTier1");
  piece.Animations<PlayCrateDecreaseStrengthAnimation, PlayDestroyCrateAnimation>();

  piece.Views<GoldenOreChipView, GoldenOreTier, GoldenOreTargetTag>();
  piece.Templates("Game/GoldenOre", {"GoldenOreTier1", "GoldenOreTier2", "GoldenOreTier3", "GoldenOreTier4",
                                     "GoldenOreTier5", "GoldenOreTarget"});
  piece.EmptyView<GoldenOreChipView>(10);
  piece.Builder<GoldenOrePieceBuilder>();
  piece.GoalLike<puzzle::GoldenOreCollectedTarget, GoldenOreTargetTag>(GoldenOreTargetTag::POOL_KEY);
  piece.Animations<PlayGoldenOreDecreaseStrengthAnimation, PlayDestroyGoldenOre>();
}

}  // namespace lumora
