#pragma once
#include <memory>
#include <vector>

#include "sdk/monitoring/list/scroll_data_provider.h"
#include "sdk/monitoring/window/scene_objects_pool.h"

namespace lumora {

class ScrollView;

// Base of the rows of a long list.
class BaseISPoolItem : public PoolObject {
 public:
  std::shared_ptr<DataContainer> Model;  // what it shows now
  virtual void Placed() {}               // once it has that and its size

  void ResetState() override { Model = nullptr; }
};

// A list of any length that is as quick as a short one: only the entries in sight have rows, which come from the pool.
// It stands on the object of a ScrollView, behind it.
class InfiniteScrollView final : public Component {
 public:
  // In the place of an earlier provider. Null: the list is empty.
  void Initialize(std::shared_ptr<BaseInfiniteScrollDataProvider> provider, SceneObjectsPool& pool);
  const std::shared_ptr<BaseInfiniteScrollDataProvider>& Provider() const { return provider; }
  const std::vector<Ref<BaseISPoolItem>>& ScrollItems() const { return rows; }  // in no order

  bool IsScrollOnBottom() const;
  void ScrollToBottom();
  void ScrollBy(float distance);  // down

  void Describe(Fields&) override {}
  void LateUpdate() override;

 private:
  struct Sight {
    int version = -1;
    float top = 0, height = 0, width = 0;
    bool operator==(const Sight&) const = default;
  };
  Object& Content() const;
  float WindowHeight() const;
  void ResizeContent();
  void ShowRows(int first, int last);
  void Place(BaseISPoolItem& row) const;
  void Clear();

  std::shared_ptr<BaseInfiniteScrollDataProvider> provider;
  SceneObjectsPool* pool = nullptr;
  std::vector<Ref<BaseISPoolItem>> rows;
  Sight shown;
};

}  // namespace lumora
