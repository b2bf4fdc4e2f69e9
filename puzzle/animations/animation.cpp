#include "puzzle/animations/animation.h"

namespace lumora {

ChipViewContainer* Cue::ChipAt(Vec2Int slot) const {
  const Match3SlotView* slotView = view.GetSlotViewBySlot(slot);
  return slotView ? slotView->Chip.Get() : nullptr;
}

Tween CreateAndStoreNewSequence(const IAnimatableView& view) {
  return view.GetWorld().Use<Tweens>().Timeline().LivesWith(view.FieldLayer());
}
Tween DelayedCall(const IAnimatableView& view, double seconds, std::function<void()> call) {
  return view.GetWorld().Use<Tweens>().Call(seconds, std::move(call)).LivesWith(view.FieldLayer());
}

void ReturnToPool(IAnimatableView& view, const Ref<ChipViewContainer>& chip, int chipId) {
  if (chip && chip->ChipId == chipId) view.DestroyMatch3ChipView(chip.Get());
}

}  // namespace lumora
