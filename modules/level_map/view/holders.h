#pragma once
#include <algorithm>
#include <vector>

#include "modules/level_map/view/level_view.h"
#include "modules/level_map/view/region_view.h"

// The places that a template of the map keeps free, by the index of what belongs there.
namespace lumora {

template <class View>
class HolderView : public Component {
 public:
  int Index = 0;
  Ref<View> view;

  void Describe(Fields& fields) override {
    fields("Index", Index);
    fields("view", view);
  }
};
class LevelHolderView final : public HolderView<LevelView> {};
class RegionHolderView final : public HolderView<RegionView> {};

// Knows all holders below it, unless its template lists them.
template <class Holder>
class HoldersContainer : public Component {
 public:
  std::vector<Ref<Holder>> holders;

  Holder* GetByIndex(int index) const {  // null: there is none
    const auto found = std::ranges::find_if(holders, [=](const auto& holder) { return holder->Index == index; });
    return found == holders.end() ? nullptr : found->Get();
  }
  void Created() override {
    if (!holders.empty()) return;
    for (Holder* holder : Owner().template All<Holder>(Include::Inactive)) holders.emplace_back(*holder);
  }
  void Describe(Fields& fields) override { fields("holders", holders); }
};
class LevelsContainer final : public HoldersContainer<LevelHolderView> {};
class RegionsContainer final : public HoldersContainer<RegionHolderView> {};

}  // namespace lumora
