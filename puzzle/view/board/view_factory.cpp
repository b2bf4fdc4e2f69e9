#include "puzzle/view/board/view_factory.h"

#include "puzzle/view/board/slot_view.h"
#include "puzzle/view/piece_table.h"

namespace lumora {

ViewFactory::ViewFactory(IAnimatableView& view) : view(view) {
  for (const auto& make : PieceTable::Of(view.GetWorld()).builders) Register(make());
}

void ViewFactory::Register(std::unique_ptr<ViewBuilderBase> builder) {
  builder->view = &view;
  builders[builder->ExpectedType()].push_back(std::move(builder));
}

void ViewFactory::Construct(std::type_index type, void* core, Component& parent, Vec2Int slot) {
  const auto found = builders.find(type);
  if (found == builders.end()) return;
  for (const auto& builder : found->second) builder->Construct(core, parent, slot);
}

namespace detail {
namespace {
void Place(Component& view, Object& above, ViewCache& cache) {
  view.Owner().SetParent(&above);
  view.Owner().SetLocalPosition({});
  cache.AddView(view);
}
}  // namespace

void PlaceOnContainer(Component& view, ChipViewContainer& chip) { Place(view, chip.Container(), chip.ViewCache); }
void PlaceBesideContainer(Component& view, ChipViewContainer& chip) {
  Place(view, chip.Owner(), chip.ViewCache);
  view.Owner().SetPosition(chip.Container().Position());
}
void PlaceOnSlot(Component& view, Match3SlotView& slot) { Place(view, slot.Owner(), slot.ViewCache); }
}  // namespace detail

}  // namespace lumora
