#include "puzzle/pieces/bonuses/bonus_animations.h"

#include <algorithm>
#include <map>

#include "engine/animation/animator.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/levels.h"
#include "framework/views/sounds.h"
#include "puzzle/animations/board/moves.h"
#include "puzzle/animations/goals/goals.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/pieces/bonuses/bonus_views.h"
#include "puzzle/view/effects/effects.h"

namespace lumora {

// --- a new one

void PlayGenerateBonus::Inject(Injector& needs) { needs.Optional(signalBus); }

void PlayGenerateBonus::TrackAnalytic(const puzzle::Match3Chip& chip) const {
  if (!signalBus || chip.HasComponent<puzzle::ChipReplacedByBonusFlagComponent>()) return;
  if (const auto* bonus = chip.GetComponent<puzzle::BonusComponent>())
    signalBus->Fire(OnBonusCreatedSignal{std::string(bonus->Class().fullName)});
}

void PlayGenerateBonus::Play(const puzzle::BonusGenerationResult& bonus, const Cue& cue) {
  TrackAnalytic(*bonus.Chip);
  const Vec2Int entry = bonus.GeneratorCoords + Vec2Int(0, 1);
  ChipViewContainer* chip = cue.view.CreateMatch3ChipView(bonus.Chip, cue.view.FieldLayer(), entry);
  if (!chip) return;
  Match3SlotView& to = *cue.view.GetSlotViewBySlot(bonus.Coords);
  to.Chip = chip;
  chip->Owner().SetActive(false);

  const bool isReplacement = bonus.Chip->HasComponent<puzzle::ChipReplacedByBonusFlagComponent>();
  cue.Insert(Fall(cue, *chip, to).OnStart([=, chip = Ref(chip)] {
    if (!chip) return;
    chip->Owner().SetActive(true);
    const Object& visual = chip->Container();
    if (auto* piece = visual.InChildren<MovableChipView>()) piece->SetVisible(true);
    if (auto* animator = visual.InChildren<Animator>(); animator && animator->HasParameter("spawn"))
      animator->SetBool("spawn", true);
    if (auto* sound = visual.InChildren<ShotSound>(); sound && isReplacement)
      sound->ReplaceSound("Spawn_SpecialPiece", "Lightbulb_Replace");
  }));
}

// --- going off

template <class Result>
void BonusActivation<Result>::Inject(Injector& needs) {
  needs.Optional(signalBus);
}

namespace {

// Whether a light bulb has just put it there.
bool IsReplacement(std::span<const puzzle::ComponentClass* const> parts) {
  static const auto& replacement = puzzle::ClassOf<puzzle::ChipReplacedByBonusFlagComponent>();
  return std::ranges::find(parts, &replacement) != parts.end();
}

}  // namespace

template <class Result>
void BonusActivation<Result>::Report(const puzzle::ComponentClass& bonus,
                                     std::span<const puzzle::ComponentClass* const> parts) const {
  if (signalBus && !IsReplacement(parts)) signalBus->Fire(OnBonusActivatedSignal{std::string(bonus.fullName)});
}
template class BonusActivation<puzzle::ActivateBonusViewResult>;
template class BonusActivation<puzzle::ActivateBombPlusRocketBonusViewResult>;
template class BonusActivation<puzzle::ActivateBulbBonusResult>;

namespace {

// Bonuses that wait for each other swell, and can hardly hold still.
void Tremble(const Cue& cue, const ChipViewContainer& chip) {
  constexpr double Wait = 1.4, Shaking = 0.7;
  constexpr float Size = 1.25f;
  if (cue.start < Wait) return;
  Object& visual = chip.Container();
  const tween::Shaking how{.seconds = Shaking, .strength = {0.05f, 0.05f, 0}, .vibrato = 30, .fadesOut = false};
  cue.batch.Insert(cue.start - Wait, tween::Scale(visual, Size, Wait).With(Ease::InQuad));
  cue.batch.Insert(cue.start - Shaking, tween::ShakePosition(visual, how));
  cue.Insert(tween::Scale(visual, 1, 0.05));
}

void GoOff(const Cue& cue, BonusView& bonus, Vec2Int slot) {
  cue.Insert([bonus = Ref(bonus), piece = cue.TakePiece(slot)] {
    if (!bonus) return;
    bonus->PlayActivateAnimation();
    piece.ReturnAfter(bonus->TotalActivateAnimationLength());
  });
}

}  // namespace

void PlayActivateBonusAnimation::Play(const puzzle::ActivateBonusViewResult& result, const Cue& cue) {
  const Ref bonus = cue.ViewAt<BonusView>(result.BonusPosition);
  if (!bonus) return;
  Report(*result.BonusType, result.ChipComponentsTypes);
  if (IsReplacement(result.ChipComponentsTypes)) Tremble(cue, *cue.ChipAt(result.BonusPosition));
  GoOff(cue, *bonus, result.BonusPosition);
}

void PlayActivateBombPlusRocketBonusAnimation::Play(const puzzle::ActivateBombPlusRocketBonusViewResult& result,
                                                    const Cue& cue) {
  const Ref bonus = cue.ViewAt<BombPlusRocketView>(result.BonusPosition);
  if (!bonus) return;
  Report(*result.BonusType, result.ChipComponentsTypes);
  using enum puzzle::BombPlusRocketBonusComponent::Orientation;
  const auto has = [waves = static_cast<int>(result.Orientations)](auto one) { return waves & static_cast<int>(one); };
  bonus->SetWaves(has(Horizontal), has(Vertical));
  GoOff(cue, *bonus, result.BonusPosition);
}

void PlayBulbActivationAnimation::Play(const puzzle::ActivateBulbBonusResult& result, const Cue& cue) {
  constexpr double Strike = 1.25, Fading = 0.25;  // seconds until the other pieces are struck, and of going out
  const Ref bulb = cue.ViewAt<BulbView>(result.BulbPosition);
  if (!bulb) return;
  Report(*result.BonusType, result.ChipComponentsTypes);
  std::vector<BulbView::Target> targets;
  for (const Vec2Int slot : result.OtherPieces)
    targets.push_back({cue.view.SlotPositionToWorldPosition(slot), cue.ViewAt<RegularPieceView>(slot)});
  bulb->Init(std::move(targets));

  cue.Insert(cue.Wait(Strike));
  if (!result.OtherPieces.empty()) return GoOff(cue, *bulb, result.BulbPosition);
  cue.Insert([=, piece = cue.TakePiece(result.BulbPosition)] {
    if (!bulb) return;
    bulb->PlayActivateAnimation();
    tween::Scale(bulb->Owner(), 0, Fading).After(Strike - Fading);
    piece.ReturnAfter(Strike);
  });
}

void PlayRotateRocketAnimation::Play(const puzzle::RotateRocketViewResult& result, const Cue& cue) {
  const Ref rocket = cue.ViewAt<RocketView>(result.RocketPosition);
  if (!rocket) return;
  const bool isHorizontal = result.CurrentRocketOrientation == puzzle::RocketBonusComponent::Orientation::Horizontal;
  cue.Insert([=] {
    if (rocket) rocket->RotateRocket(isHorizontal);
  });
}

// --- flying to a goal

namespace {

// What flies to the goal of a combination. Any other bonus flies as it is.
template <class TPicture>
Ref<Object> Picture(const IAnimatableView& view, Vec3 place) {
  const Ref picture = TakeEffect<TPicture>(view, place);
  return picture ? Ref(picture->Owner()) : nullptr;
}
const std::map<std::string_view, Ref<Object> (*)(const IAnimatableView& view, Vec3 place)> Pictures{
    {puzzle::QuestTargetName<puzzle::BombPlusRocketCollectTarget>(), Picture<BombPlusRocketViewTarget>},
    {puzzle::QuestTargetName<puzzle::BombPlusBombCollectTarget>(), Picture<BombPlusBombViewTarget>},
    {puzzle::QuestTargetName<puzzle::RocketPlusRocketCollectTarget>(), Picture<RocketPlusRocketViewTarget>},
    {puzzle::QuestTargetName<puzzle::RocketPlusRocketPlusBombCollectTarget>(),
     Picture<RocketPlusRocketPlusBombViewTarget>},
    {puzzle::QuestTargetName<puzzle::BulbPlusBulbCollectTarget>(), Picture<BulbPlusBulbViewTarget>},
    {puzzle::QuestTargetName<puzzle::BulbPlusRocketCollectTarget>(), Picture<BulbPlusRocketViewTarget>},
    {puzzle::QuestTargetName<puzzle::BulbPlusBombCollectTarget>(), Picture<BulbPlusBombViewTarget>}};

}  // namespace

void PlayFlyBonusToTargetAnimation::Play(const puzzle::CollectBonusViewResult& bonus, const Cue& cue) {
  const ScoresPanel* const panel = bonus.BonusTarget ? cue.view.GetScoresPanel() : nullptr;
  IScoreItem* goal = panel ? panel->GetScoreItemByType(bonus.BonusTarget->FullName()) : nullptr;
  const HeldPiece chip = cue.HitPiece(bonus.pos);
  if (!goal || !chip) return;
  if (goal->GetTargetScore() - goal->GetCurrentScore() - goal->GetCountPreparedItems() < 1) return;
  const auto picture = Pictures.find(bonus.BonusTarget->FullName());
  const Ref flying = picture == Pictures.end() ? CopyOf(*chip.Get(), *container, cue.view)
                                               : picture->second(cue.view, chip->Owner().Position());
  if (flying) cue.Insert(FlightToGoal(*flying, *goal, bonus.ChipId));
}

}  // namespace lumora
