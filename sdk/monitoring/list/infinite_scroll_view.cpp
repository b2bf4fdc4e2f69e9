#include "sdk/monitoring/list/infinite_scroll_view.h"

#include <algorithm>

#include "engine/widgets/scroll_view.h"

namespace lumora {

void InfiniteScrollView::Initialize(std::shared_ptr<BaseInfiniteScrollDataProvider> itsProvider,
                                    SceneObjectsPool& itsPool) {
  Clear();
  provider = std::move(itsProvider);
  pool = &itsPool;
  shown = {};
  Content().SetAnchoredPosition({});
  ResizeContent();
}

Object& InfiniteScrollView::Content() const { return *Owner().Get<ScrollView>()->content; }

float InfiniteScrollView::WindowHeight() const {
  const ScrollView& scroll = *Owner().Get<ScrollView>();
  return (scroll.viewport ? *scroll.viewport : Owner()).GetRect().height;
}

void InfiniteScrollView::ResizeContent() { Content().SetSizeDelta({0, provider ? provider->GetTotalHeight() : 0}); }

bool InfiniteScrollView::IsScrollOnBottom() const {
  constexpr float Nearly = 5;
  return Content().GetPlace().position.y + WindowHeight() + Nearly >= Content().GetRect().height;
}

void InfiniteScrollView::ScrollToBottom() {
  ResizeContent();
  Owner().Get<ScrollView>()->StopGliding();
  Content().SetAnchoredPosition({0, std::max(0.0f, Content().GetRect().height - WindowHeight())});
}

void InfiniteScrollView::ScrollBy(float distance) {
  const Vec2 now = Content().GetPlace().position;
  Content().SetAnchoredPosition({now.x, std::max(0.0f, now.y + distance)});
}

void InfiniteScrollView::LateUpdate() {
  if (!provider) return;
  const Sight now{provider->Version(), Content().GetPlace().position.y, WindowHeight(), Content().GetRect().width};
  if (now == shown) return;
  if (now.width != shown.width) Clear();  // rows fit their texts to it
  if (now.version != shown.version) ResizeContent();
  shown = now;
  const int last = provider->Items().empty() ? -1 : provider->GetLastIndexFromSize(now.top + now.height);
  ShowRows(provider->GetLastIndexFromSize(now.top), last);
}

void InfiniteScrollView::ShowRows(int first, int last) {
  std::vector<bool> isShown(std::max(0, last - first + 1));
  std::erase_if(rows, [&](const Ref<BaseISPoolItem>& row) {
    if (!row) return true;
    const int index = row->Model->Index;
    if (index >= first && index <= last) {
      isShown[index - first] = true;
      Place(*row);
      return false;
    }
    pool->ReturnObject(*row);
    return true;
  });
  for (int index = first; index <= last; ++index) {
    if (isShown[index - first]) continue;
    const auto model = provider->FindNodeByIndex(index);
    BaseISPoolItem& row = model->CreateScrollDataItem(*pool);
    row.Model = model;
    row.Owner().SetParent(&Content());
    Place(row);
    row.Placed();
    rows.emplace_back(row);
  }
}

void InfiniteScrollView::Place(BaseISPoolItem& row) const {
  const DataContainer& model = *row.Model;
  row.Owner().SetPlace(
      {{0, 1}, {1, 1}, {0, 1}, {model.Shift, -provider->GetTop(model.Index)}, {-model.Shift, model.GetHeight()}});
}

void InfiniteScrollView::Clear() {
  for (const auto& row : rows)
    if (row) pool->ReturnObject(*row);
  rows.clear();
}

}  // namespace lumora
