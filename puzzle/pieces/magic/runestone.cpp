#include "puzzle/pieces/magic/runestone.h"

#include <algorithm>

#include "puzzle/pieces/piece.h"

namespace lumora {

void RunestoneView::Describe(Fields& fields) {
  AnimatedView::Describe(fields);
  fields("runestoneType", runestoneType);
}

void RunestoneView::SetStage(int newStage) {
  stage = std::clamp(newStage, 1, Stages);
  if (animator) animator->SetInt("Stage", stage);
}
void RunestoneView::SetNextStage() {
  SetStage(stage + 1);
  Trigger("Transition");
}

void RunestoneView::PlayCollectAnimation() {
  constexpr double Length = 1.3;
  if (!behaviourPool) return;
  const auto key = RunestoneCollectAnimationView::Key(runestoneType);
  if (auto* end = behaviourPool->GetFromPool<RunestoneCollectAnimationView>(key)) {
    end->Owner().SetPosition(Owner().Position());
    behaviourPool->Run([pool = behaviourPool, end = Ref(end)]() -> Routine {
      co_await Seconds(Length);
      if (end) pool->PushToPool(end.Get());
    });
  }
  behaviourPool->PushToPool(this);
}

void RunestoneView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Triggers({"Transition", "Hide", "Reset"}).Parameters({"Stage"});
}

// It stands in front of its neighbours while it swells.
void PlayRunestoneNextStageAnimation::Play(const puzzle::RunestoneNextStageViewResult& result, const Cue& cue) {
  const Ref stone = cue.ViewAt<RunestoneView>(result.RunestonePosition);
  if (!stone) return;
  const HeldPiece piece = cue.PieceAt(result.RunestonePosition);
  cue.Insert([=] {
    if (!piece.StillThere()) return;
    stone->SetNextStage();
    stone->Owner().SetLocalPosition({0, 0, -0.1f});
  });
  cue.batch.Insert(cue.start + transitionAnimTime, [=] {
    if (piece.StillThere()) stone->Owner().SetLocalPosition({});
  });
}

void PlayRunestoneCollectAnimation::Play(const puzzle::CollectRunestoneViewResult& result, const Cue& cue) {
  const Ref stone = cue.ViewAt<RunestoneView>(result.RunestonePosition);
  cue.Insert([stone, piece = cue.TakePiece(result.RunestonePosition)] {
    if (stone) stone->PlayCollectAnimation();
    piece.Return();
  });
}

namespace {

struct RunestoneBuilder : ViewBuilderGeneric<puzzle::RunestoneComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::RunestoneComponent& stone, ChipViewContainer& chip, Vec2Int) override {
    const bool isPurple = stone.MatchingType == puzzle::ChipMatching::Purple;
    if (!isPurple && stone.MatchingType != puzzle::ChipMatching::Orange) return;
    auto* view =
        GetFromPool<RunestoneView>(RunestoneView::Key(isPurple ? RunestoneType::Purple : RunestoneType::Orange));
    if (!view) return;
    view->behaviourPool = this->view->Pool();
    PlaceOnContainer(*view, chip).SetStage(stone.Stage);
  }
};

}  // namespace

void AddRunestone(Piece& piece) {
  piece.Views<RunestoneView, RunestoneCollectAnimationView>();
  piece.Templates("Game/Runestone",
                  {"RunestonePurple", "RunestoneOrange", "RunestonePurpleCollected", "RunestoneOrangeCollected"});
  piece.Builder<RunestoneBuilder>();
  piece.Goal<puzzle::RunestoneCollectedTarget>("Runestone");
  piece.Animations<PlayRunestoneNextStageAnimation, PlayRunestoneCollectAnimation>();
}

}  // namespace lumora
