#include "puzzle/animations/board/moves.h"

#include <algorithm>
#include <cmath>

#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "framework/contracts/views.h"
#include "puzzle/view/board/chip_views.h"

namespace lumora {

Tween Fall(const Cue& cue, ChipViewContainer& chip, const Match3SlotView& to) {
  Object& piece = chip.Owner();
  const float height = std::abs(to.Owner().Position().y - piece.Position().y);
  const double leg = std::pow(height, 0.3f) * 0.06;
  return cue.Timeline()
      .Append(MoveTo(to, piece, cue.duration).With(Ease::InQuad))
      .Append([view = Ref(chip.ViewCache.GetViewWithDerivedTypes<MovableChipView>())] {
        if (view) view->PlayChipFall();
      })
      .Append(MoveTo(to, piece, leg, height * 0.1f).With(Ease::OutQuad))
      .Append(MoveTo(to, piece, leg).With(Ease::InQuad));
}

void MoveChip::Play(const puzzle::MoveResult& move, const Cue& cue) {
  ChipViewContainer* chip = cue.ChipAt(move.FromSlot);
  if (!chip) return ZemblaLogger::LogError("MoveChip.Slot ({0}) have not chip", {std::to_string(move.FromSlot.X)});
  Match3SlotView& to = *cue.view.GetSlotViewBySlot(move.ToSlot);
  chip->Owner().SetPosition({chip->Owner().Position().XY(), to.Owner().Position().z});

  Tween fall = Fall(cue, *chip, to);
  if (const Ref view = chip->ViewCache.GetViewWithDerivedTypes<IFallible>()) {
    fall.OnStart([=] {
      if (view) view->StartFalling();
    });
    fall.OnComplete([=] {
      if (view) view->StopFalling();
    });
  }
  cue.Insert(fall);
  cue.view.GetSlotViewBySlot(move.FromSlot)->Chip = nullptr;
  to.Chip = chip;
}

namespace {

// New pieces grow while they cross the upper edge of the board, so that no tower of them stands above it. When they
// bounce they keep their size, like those below.
std::function<void()> GrowAtTheEdge(const IAnimatableView& view, const Ref<ChipViewContainer>& chip, int column) {
  int top = view.FieldSize().Y - 1;
  while (top > 0 && IsEmpty(view.GetSlotViewByCoord(column, top))) --top;
  const auto row = [&](int y) { return view.FieldLayer().ToLocal(view.SlotPositionToWorldPosition({column, y})).y; };
  return [chip, edge = row(top), cell = row(top + 1) - row(top), size = 0.0f]() mutable {
    if (!chip) return;
    size = std::max(size, Clamp01(1 - (chip->Owner().LocalPosition().y - edge) / cell));
    chip->Owner().SetLocalScale({size, size, size});
  };
}

}  // namespace

void PlayGenerateChip::Play(const puzzle::GenerationResult& piece, const Cue& cue) {
  const Vec2Int entry = piece.GeneratorCoords + Vec2Int(0, 1);
  const Ref chip = cue.view.CreateMatch3ChipView(piece.Chip, cue.view.FieldLayer(), entry);
  if (!chip) return;
  Match3SlotView& to = *cue.view.GetSlotViewBySlot(piece.Coords);
  to.Chip = chip;
  const Ref movable = chip->Owner().InChildren<MovableChipView>();
  chip->Owner().SetActive(false);

  const auto grow = GrowAtTheEdge(cue.view, chip, piece.Coords.X);
  cue.Insert(Fall(cue, *chip, to).OnUpdate(grow).OnStart([=] {
    if (!chip) return;
    grow();
    chip->Owner().SetActive(true);
    if (movable) movable->SetVisible(true);
  }));
}

void PlayLowestChipHitBottom::Inject(Injector& needs) { needs.Optional(audioManager); }

void PlayLowestChipHitBottom::Play(const puzzle::FallResult&, const Cue& cue) {
  cue.Insert([this] {
    if (audioManager) audioManager->PlaySound("Block_Land");
  });
}

void PlayFallChipBounce::Play(const puzzle::FallResult& fall, const Cue& cue) {
  cue.batch.Insert(cue.start + fall.Delay / 1000.0, [chip = Ref(cue.ChipAt(fall.Slot)), slot = fall.Slot] {
    if (!chip || chip->ChipId < 0) return;
    if (auto* piece = chip->Owner().InChildren<MovableChipView>()) return piece->PlayChipFall();
    ZemblaLogger::LogError("PlayFallChipBounce FAIL POS: " + slot.ToString() + "\nThe piece has no view that can move");
  });
}

void PlaySwap::Play(const puzzle::SwapResult& swap, const Cue& cue) {
  Match3SlotView &first = *cue.view.GetSlotViewBySlot(swap.Slot1), &second = *cue.view.GetSlotViewBySlot(swap.Slot2);
  std::swap(first.Chip, second.Chip);
  for (const Match3SlotView* to : {&first, &second})
    if (to->Chip) cue.Insert(MoveTo(*to, to->Chip->Owner(), cue.duration));
}

void PlayShuffleMove::Play(const puzzle::ShuffleMoveResult& move, const Cue& cue) {
  Match3SlotView &from = *cue.view.GetSlotViewBySlot(move.FromSlot), &to = *cue.view.GetSlotViewBySlot(move.ToSlot);
  Ref<ChipViewContainer> chip = std::exchange(chipBuffer[move.FromSlot], nullptr);
  if (!chip) chip = std::exchange(from.Chip, nullptr);
  if (!chip) return ZemblaLogger::LogError("Shuffle move: Slot ({0}) have not chip", {move.FromSlot.ToString()});

  const Vec2Int way = move.ToSlot - move.FromSlot;
  const float far = std::pow(static_cast<float>(way.X * way.X + way.Y * way.Y), 0.15f);
  Tween leap = cue.Timeline();
  leap.Insert(0, MoveTo(to, chip->Owner(), far * cue.duration).With(Ease::InOutBack));
  leap.Insert(0, tween::Scale(chip->Owner(), far, far * cue.duration / 2).Yoyo(2));

  if (const auto* view = chip->ViewCache.GetViewWithDerivedTypes<BaseChipView>(); view && view->ModelSortingGroup) {
    const int order = move.FromSlot.X + move.FromSlot.Y * cue.view.FieldSize().X;
    const auto lift = [group = view->ModelSortingGroup](SortingLayer layer, int by) {
      if (!group) return;
      group->sortingLayer = layer;
      group->sortingOrder += by;
    };
    leap.OnStart([=] { lift("FlyingChips", order); }).OnComplete([=] { lift("Chips", -order); });
  }
  cue.Insert(leap);
  if (to.Chip) chipBuffer[move.ToSlot] = to.Chip;
  to.Chip = chip;
}

}  // namespace lumora
