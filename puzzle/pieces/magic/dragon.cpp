/*
 * Plays the dragon's takeoff, its landing and the collecting of its coins. Takeoff and landing
 * fill the cue with a wait as long as the animation and fire the trigger when that wait starts.
 * Collecting triggers the dragon first and, 0.916 seconds after the start of the cue, sends off a
 * coin. The coin flies on a sequence of its own, outside the cue, and the goal shows its new score
 * when that sequence completes.
 */
#include "puzzle/pieces/magic/dragon.h"

#include "puzzle/animations/goals/goals.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

void DragonView::Describe(Fields& fields) {
  AnimatedViewOf::Describe(fields);
  fields("coinReference", coinReference);
}

void DragonView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this)
      .Field("coinReference", bool(coinReference))
      .States({"Idle"})
      .Triggers({"Takeoff", "Landing", "CoinCollect"});
}

void PlayDragonTakeoffAnimation::Play(const puzzle::DragonTakeoffAnimationResult& result, const Cue& cue) {
  cue.Insert(cue.Wait(animationDuration).OnStart([dragon = cue.ViewAt<DragonView>(result.Slot)] {
    if (dragon) dragon->PlayTakeoff();
  }));
}

void PlayDragonLandingAnimation::Play(const puzzle::DragonLandingAnimationResult& result, const Cue& cue) {
  cue.Insert(cue.Wait(animationDuration).OnStart([dragon = cue.ViewAt<DragonView>(result.Slot)] {
    if (dragon) dragon->PlayLanding();
  }));
}

static void SendCoinToGoal(const IAnimatableView& view, Vec3 from, const Ref<IScoreItem>& goal, int collected) {
  constexpr double collectionDuration = 0.5;
  constexpr float targetScale = 0.65f;
  const Ref coin = TakeEffect<DragonCoinView>(view, from);
  const Tween flight = CreateAndStoreNewSequence(view);
  if (coin) {
    ShowEffect(coin);
    // A flight leaves its coin at 0.65 or 0 of its size, so a reused coin has to start from full
    // size again.
    coin->Owner().SetLocalScale({1, 1, 1});
    flight.Insert(0, tween::Scale(coin->Owner(), goal ? targetScale : 0, collectionDuration));
    if (goal) flight.Insert(0, tween::Move(coin->Owner(), goal->GetTransform().Position(), collectionDuration));
  }
  // Stands outside the check for a coin, so that the goal's score does not depend on getting one.
  flight.OnComplete([=, &view] {
    ReturnEffect(view, coin);
    if (goal) goal->SetCurrentScore(collected);
  });
}

void PlayDragonCoinCollectAnimation::Play(const puzzle::DragonCoinCollectResult& result, const Cue& cue) {
  const Ref dragon = cue.ViewAt<DragonView>(result.Slot);
  const auto* target = dynamic_cast<const puzzle::GameBoardCollectableTarget*>(result.Target);
  const Ref goal = FindGoal(cue.view, target);
  const int collected = target ? target->CurrentAmount() : 0;  // later coins have their own flights
  cue.Insert([=] {
    if (dragon) dragon->PlayCoinCollect();
  });
  // The starting point is worked out when the coin leaves, not when the cue is built; without a
  // dragon the coin starts from the cell.
  cue.batch.Insert(cue.start + animationDuration, [=, view = &cue.view] {
    const Vec3 from = dragon ? dragon->CoinReference().Position() : view->SlotPositionToWorldPosition(result.Slot);
    SendCoinToGoal(*view, from, goal, collected);
  });
}

void AddDragon(Piece& piece) {
  piece.Views<DragonView, DragonCoinView>();
  piece.Templates("Game/Dragon", {"Dragon", "DragonCoin"});
  piece.Builder<PlainPieceBuilder<puzzle::DragonComponent, DragonView>>();
  piece.Goal<puzzle::DragonCoinCollectedTarget>("DragonCoin");
  piece.Animations<PlayDragonTakeoffAnimation, PlayDragonLandingAnimation, PlayDragonCoinCollectAnimation>();
}

}  // namespace lumora
