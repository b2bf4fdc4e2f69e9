#include "puzzle/pieces/obstacles/multiplier.h"

#include <algorithm>

#include "puzzle/pieces/piece.h"

namespace lumora {

void MultiplierChipView::ShowWalls(bool left, bool top, bool right, bool bottom) {
  const bool shown[] = {left, top, right, bottom};
  for (size_t i = 0; i < std::min(walls.size(), std::size(shown)); ++i)
    if (walls[i]) walls[i]->SetActive(shown[i]);
}

void PlayMultiplierAnimation::Play(const puzzle::MultiplierAnimationResult& bump, const Cue& cue) {
  static constexpr const char* States[] = {"Bumped Left", "Bumped Top", "Bumped Right", "Bumped Bottom"};
  const Ref chip = cue.ChipAt(bump.Slot);
  cue.batch.Insert(0, [chip, state = States[static_cast<size_t>(bump.Side)]] {
    if (Animator* animator = chip ? chip->Owner().InChildren<Animator>() : nullptr) animator->Play(state);
  });
}

void PlayApplyMultiplier::Play(const puzzle::ApplyMultiplierResult& piece, const Cue& cue) {
  const HeldPiece chip = cue.HitPiece(piece.Pos);
  IScoreItem* goal = OpenGoalOf(chip.Get(), cue.view);
  if (!goal) return;
  Object& copy = CopyOf(*chip.Get(), *container, cue.view);
  copy.SetActive(true);
  tween::ShakeScale(copy.Get<ChipViewContainer>()->Container(), {.seconds = 1, .strength = {0.4f, 0.4f, 0.4f}});
  cue.batch.Insert(FlightStart, FlightToGoal(copy, *goal, piece.ChipId));

  const Ref burst = TakeEffect<MultiplierEffect>(cue.view, copy.Position());
  ShowEffect(burst);
  cue.batch.Insert(FlightStart, [=, view = &cue.view] { ReturnEffect(*view, burst); });
}

void MultiplierChipView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).States({"Bumped Left", "Bumped Top", "Bumped Right", "Bumped Bottom"});
}

namespace {

struct MultiplierPieceBuilder : ViewBuilderGeneric<puzzle::MultiplierComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::MultiplierComponent& piece, ChipViewContainer& chip, Vec2Int) override {
    auto* view = GetFromPool<MultiplierChipView>(MultiplierChipView::POOL_KEY);
    if (!view) return;
    view->ShowWalls(piece.LeftWallActive, piece.TopWallActive, piece.RightWallActive, piece.BottomWallActive);
    PlaceOnContainer(*view, chip);
  }
};

}  // namespace

void AddMultiplier(Piece& piece) {
  piece.Views<MultiplierChipView, MultiplierEffect>();
  piece.Templates("Game/Multiplier2X", {"Multiplier", "MultiplierEffect"});
  piece.Builder<MultiplierPieceBuilder>();
  piece.Animations<PlayMultiplierAnimation, PlayApplyMultiplier>();
}

}  // namespace lumora
