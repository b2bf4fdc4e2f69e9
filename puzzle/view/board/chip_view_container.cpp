#include "puzzle/view/board/chip_view_container.h"

namespace lumora {

std::string ChipViewContainer::ToString() const { return Owner().name + " (ChipViewContainer)" + ViewCache.ToString(); }

void ChipViewContainer::OnAddToPool(Object& poolRoot) {
  if (container && container->Parent() != &Owner()) container->SetParent(&Owner());  // it sat in a bubble
  ViewCache.Clear();
  Target = nullptr;
  ChipId = -1;
  IPoolable::OnAddToPool(poolRoot);
}

void ChipViewContainer::Straighten() {
  if (container) container->SetLocalPosition({});
  Container().SetLocalScale({1, 1, 1});
}

void ChipViewContainer::OnRemoveFromPool() {
  Straighten();
  Owner().SetLocalScale({1, 1, 1});
  IPoolable::OnRemoveFromPool();
}

}  // namespace lumora
