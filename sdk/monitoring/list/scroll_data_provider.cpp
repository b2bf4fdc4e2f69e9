#include "sdk/monitoring/list/scroll_data_provider.h"

#include <algorithm>

namespace lumora {
namespace {

bool IsBelow(const DataContainer* entry, const DataContainer& node) {
  while (entry && entry != &node) entry = entry->Parent;
  return entry != nullptr;
}

}  // namespace

void BaseTreeDataContainer::OnTreeNodeClick(bool open) {
  open ? provider->OpenTreeNode(*this) : provider->CloseTreeNode(*this);
}

void BaseInfiniteScrollDataProvider::Renumber(size_t from) {
  for (size_t i = from; i < items.size(); ++i) items[i]->Index = static_cast<int>(i);
  ++version;
}

void BaseInfiniteScrollDataProvider::Add(std::shared_ptr<DataContainer> entry) {
  entry->provider = this;
  items.push_back(std::move(entry));
  Renumber(items.size() - 1);
}

void BaseInfiniteScrollDataProvider::RemoveFirst() {
  if (items.empty()) return;
  items.front()->Index = DataContainer::NotInList;
  items.erase(items.begin());
  Renumber(0);
}

void BaseInfiniteScrollDataProvider::Clear() {
  for (const auto& entry : items) entry->Index = DataContainer::NotInList;
  items.clear();
  ++version;
}

void BaseInfiniteScrollDataProvider::OpenTreeNode(BaseTreeDataContainer& node) {
  if (node.IsOpened || node.Index == DataContainer::NotInList) return;
  node.IsOpened = true;
  const auto children = node.AddChildren();
  for (const auto& child : children) {
    child->provider = this;
    child->Parent = &node;
    child->Shift = std::min(node.Shift + ItemConfigData.ChildShift, ItemConfigData.MostShift);
  }
  items.insert(items.begin() + node.Index + 1, children.begin(), children.end());
  Renumber(node.Index + 1);
}

void BaseInfiniteScrollDataProvider::CloseTreeNode(BaseTreeDataContainer& node) {
  if (!node.IsOpened || node.Index == DataContainer::NotInList) return;
  node.IsOpened = false;
  const auto first = items.begin() + node.Index + 1;
  const auto end = std::find_if(first, items.end(), [&](const auto& entry) { return !IsBelow(entry->Parent, node); });
  for (auto entry = first; entry != end; ++entry) (*entry)->Index = DataContainer::NotInList;
  items.erase(first, end);
  Renumber(node.Index + 1);
}

std::shared_ptr<DataContainer> BaseInfiniteScrollDataProvider::FindNodeByIndex(int index) const {
  return index >= 0 && index < static_cast<int>(items.size()) ? items[index] : nullptr;
}

int BaseInfiniteScrollDataProvider::GetLastIndexFromSize(float yHeight) const {
  const std::vector<float>& known = Tops();
  const auto next = std::upper_bound(known.begin(), known.end() - 1, yHeight);
  return std::max(0, static_cast<int>(next - known.begin()) - 1);
}

const std::vector<float>& BaseInfiniteScrollDataProvider::Tops() const {
  if (versionOfTops == version) return tops;
  versionOfTops = version;
  tops.assign(1, 0);
  for (const auto& entry : items) tops.push_back(tops.back() + entry->GetHeight());
  return tops;
}

}  // namespace lumora
