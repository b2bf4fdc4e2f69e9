/*
 * Flies magic carpets from cell to cell and, when they are collected, on to their goal. A move
 * hands the carpet to the cache of its new slot at once, while the flight itself starts later and
 * runs on its own sequence. The carpet keeps one flight at a time: Follow ends the old one when a
 * new one begins, so a carpet can be moved or collected in mid-air.
 */
#include "puzzle/pieces/magic/magic_carpet.h"

#include <cmath>

#include "puzzle/pieces/piece.h"
#include "puzzle/view/effects/effects.h"

namespace lumora {

// A carpet caught in the air may still have these triggers pending, and they would pull the
// animator out of Collect.
void MagicCarpetView::Collect() {
  if (animator)
    for (const char* overtaken : {"TakeOff", "Landing"}) animator->ResetTrigger(overtaken);
  Trigger("Collect");
}

void MagicCarpetView::SetSortingLayer(SortingLayer layer) {
  for (Renderer* renderer : Owner().All<Renderer>(Include::Inactive)) renderer->sortingLayer = layer;
}

void MagicCarpetView::Follow(Tween newFlight) { std::exchange(flight, std::move(newFlight)).Kill(); }

void MagicCarpetView::OnAddToPool(Object& poolRoot) {
  // The flight has to stop first, or it would go on turning and moving the carpet after the resets
  // below.
  Follow({});
  SetSortingLayer("Chips");
  Owner().SetLocalScale({1, 1, 1});
  Owner().SetLocalRotation({});
  AnimatedViewOf::OnAddToPool(poolRoot);
}
void MagicCarpetView::OnRemoveFromPool() {
  AnimatedViewOf::OnRemoveFromPool();
  // The carpet may have gone into the pool with Collect as its last trigger, so its animator is
  // sent back to the start.
  Reset();
}

void MagicCarpetView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Triggers({"TakeOff", "Landing", "Collect", "Reset"});
}

// Null when the cell has none. A landing place may hold several: then the next one takes its place in the cache.
static Ref<MagicCarpetView> TakeCarpet(const IAnimatableView& view, Vec2Int cell) {
  Match3SlotView* slot = view.GetSlotViewBySlot(cell);
  const Ref carpet = slot ? slot->ViewCache.GetView<MagicCarpetView>() : nullptr;
  if (!carpet) return nullptr;
  slot->ViewCache.RemoveView<MagicCarpetView>();
  // Has to happen before the search below, which would otherwise find this same carpet among the
  // slot's children.
  carpet->Owner().SetParent(&view.EffectLayer(), Placement::World);
  if (auto* next = slot->Owner().InChildren<MagicCarpetView>()) slot->ViewCache.AddView(*next);
  return carpet;
}

void PlayMoveMagicCarpetAnimation::Play(const puzzle::MoveMagicCarpetViewResult& move, const Cue& cue) {
  Match3SlotView* landing = cue.view.GetSlotViewBySlot(move.NewPosition);
  // The landing slot is checked first, so a carpet with nowhere to go is left where it is.
  const Ref carpet = landing ? TakeCarpet(cue.view, move.CarpetPosition) : nullptr;
  if (!carpet) return;
  carpet->Owner().SetParent(&landing->Owner(), Placement::World);
  landing->ViewCache.AddView(*carpet);
  cue.Insert([=, view = &cue.view] {
    if (carpet) Fly(*view, *carpet, move);
  });
}

// Whoever catches it in the air takes it off its new cell at once, but turns it only later. So its way does not depend
// on where it hangs in the scene.
void PlayMoveMagicCarpetAnimation::Fly(const IAnimatableView& view, MagicCarpetView& carpet,
                                       const puzzle::MoveMagicCarpetViewResult& move) {
  // Works out both ends afresh on every call. The move is copied, because the flight uses this
  // long after Fly has returned.
  const auto place = [&view, move](float share) {
    return Lerp(view.SlotPositionToWorldPosition(move.CarpetPosition),
                view.SlotPositionToWorldPosition(move.NewPosition), share);
  };
  const Vec2 way = (place(1) - place(0)).XY();
  // Measured from straight up: a way up gives 0, to the right -90, to the left 90.
  const float turn = std::atan2(-way.x, way.y) * 180 / Pi;
  const double seconds = way.Length() / carpetVelocity, arrival = carpetTakeOffAnimTime + seconds;
  Object& flying = carpet.Owner();
  const auto fly = [&flying, place](float share) { flying.SetPosition(place(share)); };
  const Tween flight = view.GetWorld().Use<Tweens>().Make(seconds, &flying, [=] { return fly; });
  carpet.TakeOff();
  carpet.SetSortingLayer("ChipFlyTargetArea");
  // For a way of 10 units: it turns until 0.433, flies for 2 seconds, lands at 2.433, sorts with
  // the chips again from 2.616 and is level at 2.816.
  carpet.Follow(CreateAndStoreNewSequence(view)
                    .LivesWith(carpet)
                    .Insert(0, tween::Rotate(flying, {0, 0, turn}, carpetTakeOffAnimTime))
                    .Insert(carpetTakeOffAnimTime, flight.With(Ease::Linear))
                    .Insert(arrival, [&carpet] { carpet.Land(); })
                    .Insert(arrival, tween::Rotate(flying, {}, carpetLandingAnimTime))
                    .Insert(arrival + carpetLandingAnimTime - 0.2, [&carpet] { carpet.SetSortingLayer("Chips"); }));
}

void PlayCollectMagicCarpetAnimation::Play(const puzzle::CollectMagicCarpetViewResult& result, const Cue& cue) {
  const Ref carpet = TakeCarpet(cue.view, result.CarpetPosition);
  if (!carpet) return;
  const Vec3 cell = cue.view.SlotPositionToWorldPosition(result.CarpetPosition);
  const Landing land(FindGoal<puzzle::MagicCarpetCollectedTarget>(cue.view));
  // The cue waits 1.5 seconds, as long as the whirl and the flight to the goal together.
  cue.Insert(cue.Wait(collectAnimTime + moveAnimTime).OnStart([=, view = &cue.view] {
    if (carpet) Leave(*view, *carpet, cell, land);
  }));
}

// One that is caught in the air hurries to its cell first.
void PlayCollectMagicCarpetAnimation::Leave(const IAnimatableView& view, MagicCarpetView& carpet, Vec3 cell,
                                            const Landing& land) {
  Object& flying = carpet.Owner();
  const Tween flight = CreateAndStoreNewSequence(view);
  // Takes half a second of the whirl's one, so the carpet is level above its cell before it leaves
  // for the goal.
  flight.Insert(0, tween::Move(flying, cell, moveAnimTime)).Insert(0, tween::Rotate(flying, {}, moveAnimTime));
  if (land.goal) {
    const Vec3 target = PlaceOf(*land.goal, view) - Vec3(0, 0.1f, 0);
    flight.Insert(collectAnimTime, tween::Move(flying, target, moveAnimTime).With(Ease::Linear));
  }
  flight.Insert(collectAnimTime, tween::Scale(flying, land.goal ? 0.5f : 0, moveAnimTime));
  flight.OnComplete([=, &view, carpet = Ref(carpet)] {
    ReturnEffect(view, carpet);
    // Called without a goal too, and only after the carpet has gone back.
    land();
  });
  // Ends the move that may still be running, along with its coming Landing trigger and its return
  // to the "Chips" layer, which would spoil the collecting.
  carpet.Follow(flight);
  carpet.Collect();
  carpet.SetSortingLayer("ChipFlyTargetArea");
}

void AddMagicCarpet(Piece& piece) {
  piece.Views<MagicCarpetView>();
  piece.Templates("Game/MagicCarpet", {"MagicCarpet"});
  piece.Builder<PlainSlotBuilder<puzzle::MagicCarpetComponent, MagicCarpetView>>();
  // The same target type by which the collect animation finds its goal.
  piece.Goal<puzzle::MagicCarpetCollectedTarget>("MagicCarpet");
  piece.Animations<PlayMoveMagicCarpetAnimation, PlayCollectMagicCarpetAnimation>();
}

}  // namespace lumora
