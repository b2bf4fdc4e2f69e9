#pragma once
#include <memory>
#include <string>
#include <vector>

namespace lumora {

class BaseInfiniteScrollDataProvider;
class BaseISPoolItem;
class SceneObjectsPool;

// One entry of a long list. Only while it is in sight, a row shows it.
class DataContainer {
 public:
  static constexpr int NotInList = -1;

  virtual ~DataContainer() = default;
  virtual float GetHeight() const = 0;
  // Takes a row from the pool and fills it. The list gives it its place, and gives it back.
  virtual BaseISPoolItem& CreateScrollDataItem(SceneObjectsPool& pool) = 0;

  // Kept by the list.
  BaseInfiniteScrollDataProvider* provider = nullptr;
  DataContainer* Parent = nullptr;
  int Index = NotInList;
  float Shift = 0;  // how far it is indented
};

// An entry that shows and hides others below it.
class BaseTreeDataContainer : public DataContainer {
 public:
  std::string Text;
  bool IsOpened = false;

  virtual std::vector<std::shared_ptr<DataContainer>> AddChildren() = 0;  // whenever it opens
  void OnTreeNodeClick(bool open);
};

// What a long list holds, in the order in which it shows. An InfiniteScrollView follows its changes by itself. Finding
// an entry by its place costs the logarithm of their number; each change costs a walk through all.
class BaseInfiniteScrollDataProvider {
 public:
  struct ItemConfig {
    float ItemHeight = 108, TextHeight = 72, SubItemHeight = 72;  // fingers need only the first
    float ChildShift = 44, MostShift = 440;                       // of the entries below another one
  };

  BaseInfiniteScrollDataProvider() = default;
  explicit BaseInfiniteScrollDataProvider(const ItemConfig& config) : ItemConfigData(config) {}
  virtual ~BaseInfiniteScrollDataProvider() = default;
  BaseInfiniteScrollDataProvider(const BaseInfiniteScrollDataProvider&) = delete;

  const ItemConfig ItemConfigData;

  // --- changes
  void Add(std::shared_ptr<DataContainer> entry);
  void RemoveFirst();
  void Clear();
  void OpenTreeNode(BaseTreeDataContainer& node);
  void CloseTreeNode(BaseTreeDataContainer& node);  // with all that is open below it
  void UpdateHeights() { ++version; }               // some entry has another height now

  // --- what there is
  const std::vector<std::shared_ptr<DataContainer>>& Items() const { return items; }
  std::shared_ptr<DataContainer> FindNodeByIndex(int index) const;  // null when there is none
  float GetTotalHeight() const { return Tops().back(); }
  float GetTop(int index) const { return Tops()[index]; }
  int GetLastIndexFromSize(float yHeight) const;  // the entry at this distance from the top, or the nearest
  int Version() const { return version; }         // counts the changes

 private:
  void Renumber(size_t from);
  const std::vector<float>& Tops() const;

  std::vector<std::shared_ptr<DataContainer>> items;
  int version = 0;
  mutable int versionOfTops = -1;
  mutable std::vector<float> tops;  // of all entries, and the end of the last
};

}  // namespace lumora
