#include "puzzle/pieces/magic/crystal_ball.h"

#include "puzzle/features/magic/crystal_ball.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

void CrystalBallView::SetStage(int newStage) {
  stage = newStage;
  if (animator) animator->SetInt("stage", stage);
}
void CrystalBallView::SetNextStage() {
  SetStage(stage + 1);
  Trigger("transitToNextStage");
}

void CrystalBallView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Triggers({"transitToNextStage"}).Parameters({"stage"});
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
}

}  // namespace lumora
