/*
 * Shows jars that count down while pieces fly into them, and sends a finished jar to its goal or
 * shatters it. An animation that still needs the jar holds it as soon as it is set up, and
 * releases it when its steps are over. Removal takes the jar from its cell but keeps it in the
 * slot's cache, where later results can still find it. It hands the jar a way to leave, which runs
 * once the last hold is gone and ends in the pool.
 */
#include "puzzle/pieces/magic/jars.h"

#include <algorithm>

#include "puzzle/animations/goals/flights.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

void RainbowJarChipView::Describe(Fields& fields) {
  AnimatedView::Describe(fields);
  fields("poolKeyPrefix", poolKeyPrefix);
  fields("jarBody", jarBody);
  fields("jarBodyTop", jarBodyTop);
  fields("jarCork", jarCork);
  fields("jarCounter", jarCounter);
  fields("label", label);
}

std::array<Drawable*, 4> RainbowJarChipView::Parts() const {
  return {jarBody.Get(), jarBodyTop.Get(), jarCork.Get(), jarCounter.Get()};
}

// Remembers the layers the template came with, index by index as Parts() lists them, so that
// RestoreDefaultSortingLayers can undo SetSortingLayer.
void RainbowJarChipView::Created() {
  AnimatedView::Created();
  const auto parts = Parts();
  for (size_t i = 0; i < parts.size(); ++i)
    if (parts[i]) defaultLayers[i] = parts[i]->sortingLayer;
}

void RainbowJarChipView::SetScore(int newScore) {
  score = newScore;
  label->text = std::to_string(score);
}
// The smaller number wins: a jar at 5 that is hit down to 3 stays at 3 when an earlier piece
// enters with 4.
void RainbowJarChipView::ShowHit(int newScore) {
  SetScore(std::min(score, newScore));
  if (score == 0) label->text.clear();
  Play("Hit");
}
void RainbowJarChipView::ShowEntered(int newScore) {
  SetScore(std::min(score, newScore));
  // SetScore has just written "0" again over the text that ShowHit cleared, so the whole label
  // goes off. OnAddToPool switches it on for the next use.
  if (score == 0) label->SetEnabled(false);
}

void RainbowJarChipView::SetSortingLayer(SortingLayer layer) {
  for (Drawable* part : Parts())
    if (part) part->sortingLayer = layer;
}
void RainbowJarChipView::RestoreDefaultSortingLayers() {
  const auto parts = Parts();
  for (size_t i = 0; i < parts.size(); ++i)
    if (parts[i]) parts[i]->sortingLayer = defaultLayers[i];
}

void RainbowJarChipView::Release() {
  // The function is moved out of the field before it runs, so it stays alive even if the jar is
  // pooled and the field cleared meanwhile. Every Release needs a Hold before it, or the count
  // would pass zero.
  if (--holds == 0 && leaving) std::exchange(leaving, {})();
}
// Runs at once when nothing holds the jar. Otherwise it waits for the last Release; there is room
// for one function, and a later one replaces it.
void RainbowJarChipView::LeaveWhenReleased(std::function<void()> leave) {
  if (holds == 0) return leave();
  leaving = std::move(leave);
}

void RainbowJarChipView::OnAddToPool(Object& poolRoot) {
  label->SetEnabled(true);
  RestoreDefaultSortingLayers();
  holds = 0;
  leaving = nullptr;
  AnimatedView::OnAddToPool(poolRoot);
}

// Holder() uses the PIECE child without looking whether it is there, so a template has to have it.
void RainbowJarChipView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this)
      .Children({"PIECE"})
      .Field("label", bool(label))
      .States({"Hit", "Uncorked", "Corked", "MatchPop", "Collect", "Shatter"})
      .Triggers({"PlayChipEnterTrigger"});
}

// --- what carries a piece

void RainbowJarPieceCollectionEffect::Intro(Object& piece) {
  Owner().SetActive(true);
  // The carrier goes to the piece before the piece becomes its child; the other way round the
  // piece would jump to where the carrier was.
  Owner().SetPosition(piece.Position());
  piece.SetParent(&Carrier());
  piece.SetLocalPosition({});
  piece.SetActive(true);
  Carrier().GetOrAdd<SortingGroup>().sortingOrder = 100;
  Animator->Play("Intro");
}

void RainbowJarPieceCollectionEffect::EnterJar() {
  Carrier().GetOrAdd<SortingGroup>().sortingOrder = 0;
  Animator->Play("Enter jar");
}

void RainbowJarPieceCollectionEffect::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this)
      .Children({"PIECE"})
      .Field("animator", bool(Animator))
      .States({"Intro", "Fly to jar", "Enter jar"});
}

// --- filling

// A full jar is no longer the piece of its cell; the cell remembers it until it has left.
static Ref<RainbowJarChipView> JarAt(const Cue& cue, Vec2Int cell) {
  if (const Ref jar = cue.ViewAt<RainbowJarChipView>(cell)) return jar;
  const Match3SlotView* slot = cue.view.GetSlotViewBySlot(cell);
  // RemoveJar puts the jar into this cache and takes it out again when the jar sets off.
  return slot ? slot->ViewCache.GetView<RainbowJarChipView>() : nullptr;
}

void PlayUpdateRainbowJarLabelAnimation::Play(const puzzle::UpdateRainbowJarLabelViewResult& result, const Cue& cue) {
  // The jar is looked up now and not when the step runs, since it may have left both the cell and
  // the cache by then.
  cue.Insert([jar = JarAt(cue, result.slotPos), score = result.newScore] {
    if (jar) jar->ShowHit(score);
  });
}

void RainbowJarUncorkAnimation::Play(const puzzle::RainbowJarUncorkAnimationResult& result, const Cue& cue) {
  cue.Insert([jar = JarAt(cue, result.Slot)] {
    if (!jar) return;
    // The jar stays on this layer until the cork animation puts its parts back on their own.
    jar->SetSortingLayer(RainbowJarChipView::animationLayerName);
    jar->PlayUncorked();
  });
}

// The piece itself, which leaves its cell; or an unseen copy, when the piece stays or the cell shows another by now.
static HeldPiece PieceForJar(const puzzle::RainbowJarCollectChipViewResult& result, const Cue& cue) {
  const Vec2Int cell = result.SlotWithChipToCollect;
  const ChipViewContainer* shown = cue.ChipAt(cell);
  const bool goesItself = !result.NeedToClone && shown && shown->ChipId == result.Chip->ChipId;
  return goesItself ? cue.TakePiece(cell) : cue.UnseenPiece(result.Chip.get(), cell);
}

void NewRainbowJarCollectAnimation::Play(const puzzle::RainbowJarCollectChipViewResult& result, const Cue& cue) {
  const HeldPiece piece = PieceForJar(result, cue);
  if (!piece) return;
  const Ref jar = JarAt(cue, result.SlotWithJar);
  const Ref effect = jar ? TakeEffect<RainbowJarPieceCollectionEffect>(cue.view, {}) : nullptr;
  // With no jar or no carrier nothing flies, but the piece has been taken already and still has to
  // go back.
  if (!effect) return cue.Insert([=] { piece.Return(); });
  // Held now and not in the first step, so that a removal set up after this one finds the count
  // already raised.
  jar->Hold();
  // As a child of the jar's holder the carrier flies to local zero, which is the jar wherever it
  // stands.
  effect->Owner().SetParent(&jar->Holder());

  // The delay comes in milliseconds. A piece without one enters at 0.53, just as its flight of
  // 0.33 after the intro of 0.2 ends; a delay of 100 makes it 0.63, and the piece is gone at 0.79.
  const double enters = result.CollectDelay / 1000.0 + pieceEnterDelay + introAnimationLength;
  const Tween steps = cue.Timeline().LivesWith(*effect);
  steps.Insert(0, [=] {
    if (piece) effect->Intro(piece->Owner());
  });
  steps.Insert(introAnimationLength, [=] { effect->FlyToJar(); });
  steps.Insert(introAnimationLength, tween::MoveLocal(effect->Owner(), {}, flyAnimationLength));
  steps.Insert(enters, [=] {
    effect->EnterJar();
    jar->PlayChipEnter();
  });
  // Given back from the inside out: the piece hangs under the carrier and the carrier under the
  // jar. Release comes last because it may send the jar off at once.
  steps.Insert(enters + enterAnimationLength, [=, view = &cue.view, score = result.NewScore] {
    piece.Return();
    ReturnEffect(*view, effect);
    jar->ShowEntered(score);
    jar->Release();
  });
  cue.Insert(steps);
}

void RainbowJarCorkAnimation::Play(const puzzle::RainbowJarCorkAnimationResult& result, const Cue& cue) {
  const Ref jar = JarAt(cue, result.Slot);
  if (!jar) return;
  jar->Hold();
  const Tween corking = cue.Wait(corkAnimationDuration + scoreAnimationDuration).LivesWith(*jar);
  cue.Insert(corking.OnStart([=] { jar->PlayCorked(); }).OnComplete([=] {
    // Must come before Release, which may run the jar's leaving at once; that raises the layer
    // again, and restoring afterwards would undo it.
    jar->RestoreDefaultSortingLayers();
    jar->Release();
  }));
}

// --- leaving

// The jar gives up its cell at once. When nothing holds it any more it goes its way, which ends in the pool.
using JarsWay = std::function<void(IAnimatableView&, ChipViewContainer&, RainbowJarChipView&, const Tween& way)>;
// The slot's piece must have a jar view, which both CanApplyAnimationToChipView methods ask for.
static void RemoveJar(const Cue& cue, Match3SlotView& slot, const JarsWay& go) {
  const HeldPiece chip = cue.TakePiece(slot.Coordinate);
  const Ref jar = chip->ViewCache.GetView<RainbowJarChipView>();
  slot.ViewCache.AddView(*jar);
  const auto leave = [=, view = &cue.view, slot = Ref(slot)] {
    slot->ViewCache.RemoveView<RainbowJarChipView>();
    jar->SetSortingLayer(RainbowJarChipView::animationLayerName);
    // A sequence of its own, because the jar may set off long after the cue's moment has passed.
    const Tween way = CreateAndStoreNewSequence(*view);
    go(*view, *chip.Get(), *jar, way.OnComplete([=] { chip.Return(); }));
  };
  cue.Insert([=] {
    if (jar) jar->LeaveWhenReleased(leave);
  });
}

bool DestroyRainbowJarAsTarget::CanApplyAnimationToChipView(const ChipViewContainer& chip) const {
  return chip.IsCollectable() && chip.ViewCache.ContainsViewOfType<RainbowJarChipView>();
}

void DestroyRainbowJarAsTarget::AddToSequence(const Cue& cue, const puzzle::DestroyChipResult&, Match3SlotView& slot) {
  static constexpr double PopTime = 0.24, FlightTime = 1;
  cue.Insert(cue.Wait(PopTime));
  // The goal is read from the slot's chip, so this has to happen before RemoveJar takes that chip
  // away.
  const Landing land(FindGoal(cue.view, slot.Chip->Target));
  RemoveJar(cue, slot, [=](IAnimatableView& view, ChipViewContainer& chip, RainbowJarChipView& jar, const Tween& way) {
    Object& flying = chip.Owner();
    flying.SetParent(&view.EffectLayer(), Placement::World);
    jar.StartPlayMatchPop();
    // Without a goal the jar moves to where it already is, so the Collect animation still gets its
    // full second.
    const Vec3 target = land.goal ? PlaceOf(*land.goal, view) : flying.Position();
    way.Insert(PopTime, [&jar] { jar.StartPlayCollect(); });
    way.Insert(PopTime, tween::Move(flying, target, FlightTime).With(Ease::Linear));
    way.Insert(PopTime + FlightTime, land);
  });
}

// Differs from the other way only in IsCollectable, so a jar fits exactly one of the two.
bool DestroyRainbowJarAsNotATarget::CanApplyAnimationToChipView(const ChipViewContainer& chip) const {
  return !chip.IsCollectable() && chip.ViewCache.ContainsViewOfType<RainbowJarChipView>();
}

void DestroyRainbowJarAsNotATarget::AddToSequence(const Cue& cue, const puzzle::DestroyChipResult&,
                                                  Match3SlotView& slot) {
  RemoveJar(cue, slot, [](IAnimatableView&, ChipViewContainer&, RainbowJarChipView& jar, const Tween& way) {
    constexpr double ShardsFall = 0.8;
    jar.StartPlayShatter();
    // Keeps the sequence open while the shards fall; its completion returns the chip to the pool.
    way.Gap(ShardsFall);
  });
}

namespace {

// One builder serves both kinds of jar, since the score comes from the component they share. It
// keeps only the pointer to the key, so the text must outlive it, as a literal does.
template <class TReactor>
struct JarBuilder : ViewBuilderGeneric<TReactor, ChipViewContainer> {
  explicit JarBuilder(const char* poolKey) : poolKey(poolKey) {}
  void ConstructConcrete(TReactor& reactor, ChipViewContainer& chip, Vec2Int) override {
    auto* view = this->template GetFromPool<RainbowJarChipView>(poolKey);
    const auto* jar = reactor.Chip()->template GetComponent<puzzle::CommonJarComponent>();
    if (view) PlaceOnContainer(*view, chip).SetScore(jar ? jar->Score : 0);
  }
  const char* const poolKey;
};

}  // namespace

void AddJars(Piece& piece) {
  piece.Views<RainbowJarChipView, RainbowJarPieceCollectionEffect>();
  piece.Templates("Game/Jars", {"RainbowJar", "HoneyJar", "PieceCollection"});
  // The keys have to equal what PoolKey() makes of the template's prefix: "Rainbow" and
  // "JarChipView" give "RainbowJarChipView".
  piece.Builder<JarBuilder<puzzle::RainbowJarReactorComponent>>("RainbowJarChipView");
  piece.Builder<JarBuilder<puzzle::HoneyJarReactorComponent>>("HoneyJarChipView");
  piece.Goal<puzzle::RainbowJarCollectedTarget>("RainbowJar");
  piece.Goal<puzzle::HoneyJarCollectedTarget>("HoneyJar");
  piece.Animations<PlayUpdateRainbowJarLabelAnimation, RainbowJarUncorkAnimation, NewRainbowJarCollectAnimation,
                   RainbowJarCorkAnimation>();
  piece.WayToGo<DestroyRainbowJarAsTarget>();
  piece.WayToGo<DestroyRainbowJarAsNotATarget>();
}

}  // namespace lumora
