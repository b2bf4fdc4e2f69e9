#include "puzzle/pieces/magic/crystal_ball.h"

#include "puzzle/pieces/boosters/bomb_drops.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

void CrystalBallView::SetStage(int newStage) {
  stage = newStage;
  if (animator) animator->SetInt("stage", stage);
}
void CrystalBallView::SetNextStage() {
  if (stage >= puzzle::CrystalBallComponent::kBurstStage) return;
  SetStage(stage + 1);
  Trigger("transitToNextStage");
}
void CrystalBallView::Burst() {
  SetStage(puzzle::CrystalBallComponent::kBurstStage - 1);
  SetNextStage();
}

void CrystalBallView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Triggers({"transitToNextStage"}).Parameters({"stage"});
}

// Calls when the light arrives, and lets the batch wait for the change.
static void WhenLightReachesBall(const Cue& cue, Vec2Int ball, Vec2Int from, std::function<void()> change) {
  constexpr double transitionAnimTime = 0.367;
  const double delay = puzzle::CrystalBallComponent::CalculateDelay(ball, from, cue.view.FieldSize());
  cue.batch.Insert(cue.start + delay, cue.Wait(transitionAnimTime).OnStart(std::move(change)));
}

static void LayStardust(const IAnimatableView& view, Vec2Int ball, uint32_t mask) {
  constexpr double Glittering = 2;
  constexpr Vec2Int Around[] = {{1, 1}, {1, 0}, {1, -1}, {0, 1}, {0, -1}, {-1, 1}, {-1, 0}, {-1, -1}};  // from bit 0 on
  for (size_t bit = 0; bit < std::size(Around); ++bit) {
    if (!(mask >> bit & 1)) continue;
    const Ref dust = TakeEffect<BombStardustTileView>(view, view.SlotPositionToWorldPosition(ball + Around[bit]));
    ShowEffect(dust);
    DelayedCall(view, Glittering, [dust, &view] { ReturnEffect(view, dust); });
  }
}

void PlayCrystalBallNextStageAnimation::Play(const puzzle::CrystalBallNextStageViewResult& result, const Cue& cue) {
  const Ref ball = cue.ViewAt<CrystalBallView>(result.CrystalBallPosition);
  WhenLightReachesBall(cue, result.CrystalBallPosition, result.WasEnchantedFromPos, [=] {
    if (ball) ball->SetNextStage();
  });
}

void PlayCrystalBallRemoveAnimation::Play(const puzzle::CrystalBallRemoveViewResult& result, const Cue& cue) {
  constexpr double Splintering = 1.3;  // longer than any light is on its way
  const Ref ball = cue.ViewAt<CrystalBallView>(result.CrystalBallPosition);
  const HeldPiece piece = cue.TakePiece(result.CrystalBallPosition);
  WhenLightReachesBall(cue, result.CrystalBallPosition, result.WasEnchantedFromPos, [=, view = &cue.view] {
    if (ball) ball->Burst();
    LayStardust(*view, result.CrystalBallPosition, result.TileDustMask);
    piece.ReturnAfter(Splintering);
  });
}

namespace {

struct CrystalBallBuilder : ViewBuilderGeneric<puzzle::CrystalBallComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::CrystalBallComponent& ball, ChipViewContainer& chip, Vec2Int) override {
    if (auto* view = GetFromPool<CrystalBallView>(CrystalBallView::POOL_KEY))
      PlaceOnContainer(*view, chip).SetStage(ball.Stage);
  }
};

}  // namespace

void AddCrystalBall(Piece& piece) {
  piece.Views<CrystalBallView>();
  piece.Templates("Game/CrystalBall", {"CrystalBall"});
  piece.Builder<CrystalBallBuilder>();
  piece.Goal<puzzle::CrystalBallCollectedTarget>("CrystalBall");
  piece.Animations<PlayCrystalBallNextStageAnimation, PlayCrystalBallRemoveAnimation>();
}

}  // namespace lumora
