/*
 * Sizes and places a tree of objects in two passes, first all widths and then all heights, because
 * a preferred height may depend on the width. In each pass Arrange lets an object's fitters set
 * its size, then its group place the children, and then goes down to those children. Sizes are
 * thus settled from the outside to the inside, while wishes are gathered the other way: Preferred
 * asks a group, which asks its items in turn. The results are kept in the rectangles of the
 * objects alone.
 */
#include "engine/widgets/layout.h"

#include <algorithm>
#include <numeric>

#include "engine/widgets/kinds.h"

namespace lumora {
namespace {

float SizeOf(const Object& object, bool horizontal) {
  const Rect rect = object.GetRect();
  return horizontal ? rect.width : rect.height;
}

void SetSizeOf(Object& object, bool horizontal, float size) {
  Vec2 both = object.GetRect().Size();
  (horizontal ? both.x : both.y) = size;
  object.SetSize(both);
}

float Preferred(const Object& object, bool horizontal) {
  // An item's own value wins from 0 upward, so 0 really means no size. Below 0 the other
  // components are asked.
  if (const auto* item = FindKind<LayoutItem>(object, IsLayoutItem)) {
    const float own = horizontal ? item->preferredWidth : item->preferredHeight;
    if (own >= 0) return own;
  }
  // Starting at 0 drops wishes below 0, which stand for no opinion.
  float largest = 0;
  for (const auto& component : object.Components()) {
    if (!(KindsOf(*component) & HasLayoutSize) || !component->IsWorking()) continue;
    // ILayoutSize does not derive from Component, so a static cast cannot get from one to the
    // other.
    auto* wish = dynamic_cast<ILayoutSize*>(component.get());
    largest = std::max(largest, horizontal ? wish->PreferredWidth() : wish->PreferredHeight());
  }
  return largest;
}

// The size that an object has when the layout is done, if its group leaves it alone.
float OwnSize(const Object& object, bool horizontal) {
  // A parent arranges its children before their fitters have run in this pass, so the size that
  // the fitter will set is worked out ahead.
  const auto* fitter = FindKind<SizeFitter>(object, IsSizeFitter);
  const bool fits = fitter && (horizontal ? fitter->fitsWidth : fitter->fitsHeight);
  return fits ? Preferred(object, horizontal) : SizeOf(object, horizontal);
}

// An inactive object is skipped with everything below it. Fitters act in the order of the
// components, and the group waits until all of them are done, since it divides the final size. Of
// several groups the last one counts.
void Arrange(Object& object, bool horizontal) {
  if (!object.IsActive()) return;
  LayoutGroup* group = nullptr;
  for (const auto& component : object.Components()) {
    const unsigned kinds = KindsOf(*component);
    if (!(kinds & (IsSizeFitter | IsAspectFitter | IsLayoutGroup)) || !component->IsWorking()) continue;
    if (kinds & IsSizeFitter) {
      const auto& fitter = static_cast<SizeFitter&>(*component);
      if (horizontal ? fitter.fitsWidth : fitter.fitsHeight)
        SetSizeOf(object, horizontal, Preferred(object, horizontal));
    } else if (kinds & IsAspectFitter) {
      static_cast<AspectFitter&>(*component).Fit(horizontal);
    } else {
      group = static_cast<LayoutGroup*>(component.get());
    }
  }
  if (group) horizontal ? group->ArrangeWidths() : group->ArrangeHeights();
  for (size_t i = 0; i < object.ChildCount(); ++i) Arrange(object.Child(i), horizontal);
}

}  // namespace

float PreferredWidth(const Object& object) { return Preferred(object, true); }
float PreferredHeight(const Object& object) { return Preferred(object, false); }

void RebuildLayout(Object& object) {
  Arrange(object, true);
  Arrange(object, false);
}

// --- groups

std::vector<Object*> LayoutGroup::Items() const {
  std::vector<Object*> items;
  for (size_t i = 0; i < Owner().ChildCount(); ++i) {
    Object& child = Owner().Child(i);
    if (!child.IsActiveSelf() || !child.HasRect()) continue;
    // Only a working LayoutItem is found, so `ignored` has no effect while the item is disabled.
    const auto* item = FindKind<LayoutItem>(child, IsLayoutItem);
    if (!item || !item->ignored) items.push_back(&child);
  }
  return items;
}

// Both anchors go to the left edge, so that the size is the width itself. The position is that of
// the pivot: left 10, width 100 and pivot 0.5 give 60.
void LayoutGroup::PlaceX(Object& item, float left, float width) {
  RectPlace place = item.GetPlace();
  place.anchorMin.x = place.anchorMax.x = 0;
  place.size.x = width;
  place.position.x = left + width * place.pivot.x;
  item.SetPlace(place);
}

// Here y grows upward from the anchors at the upper edge, hence the minus: top 10, height 40 and
// pivot 0.5 give -30.
void LayoutGroup::PlaceY(Object& item, float top, float height) {
  RectPlace place = item.GetPlace();
  place.anchorMin.y = place.anchorMax.y = 1;
  place.size.y = height;
  place.position.y = -top - height * (1 - place.pivot.y);
  item.SetPlace(place);
}

// --- rows and columns

// The numbers of one direction, so that rows and columns share their code.
struct LineLayout::Side {
  Side(const LineLayout& group, bool horizontal)
      : horizontal(horizontal),
        before(horizontal ? group.padding.left : group.padding.top),
        after(horizontal ? group.padding.right : group.padding.bottom),
        space(SizeOf(group.Owner(), horizontal) - before - after),
        align(horizontal ? AlignX(group.alignment) : 1 - AlignY(group.alignment)),
        sets(horizontal ? group.setsWidth : group.setsHeight),
        expands(horizontal ? group.expandsWidth : group.expandsHeight) {}

  // A group that sets sizes goes by the wish, any other by the size the item will have by itself.
  float Size(const Object& item) const { return sets ? Preferred(item, horizontal) : OwnSize(item, horizontal); }
  void Place(Object& item, float at, float size) const {
    horizontal ? PlaceX(item, before + at, size) : PlaceY(item, before + at, size);
  }

  bool horizontal;
  // Members are initialized in the order of declaration, and `space` is computed from `before` and
  // `after`, so these must stay in front of it.
  float before, after, space, align;
  bool sets, expands;
};

float LineLayout::Along(bool horizontal) const {
  const Side side(*this, horizontal);
  const std::vector<Object*> items = Items();
  // There is one gap fewer than items, and none without items. Three items of 50 with spacing 10
  // and padding 5 on both sides give 180.
  float total = side.before + side.after + spacing * std::max(0.0f, static_cast<float>(items.size()) - 1);
  for (const Object* item : items) total += side.Size(*item);
  return total;
}

float LineLayout::Across(bool horizontal) const {
  const Side side(*this, horizontal);
  float largest = 0;
  for (const Object* item : Items()) largest = std::max(largest, side.Size(*item));
  return side.before + side.after + largest;
}

void LineLayout::ArrangeLine(bool horizontal) {
  const Side side(*this, horizontal);
  std::vector<Object*> items = Items();
  // Also protects the unsigned size() - 1 below from wrapping around.
  if (items.empty()) return;
  if (reversed) std::ranges::reverse(items);

  std::vector<float> sizes, shares;
  for (const Object* item : items) {
    sizes.push_back(side.Size(*item));
    const auto* wish = FindKind<LayoutItem>(*item, IsLayoutItem);
    // With expansion each item has a share of at least 1; a larger `flexible` still counts in
    // full.
    shares.push_back(std::max(wish ? wish->flexible : 0, side.expands ? 1.0f : 0.0f));
  }
  const float total = std::accumulate(sizes.begin(), sizes.end(), 0.0f);
  const float space = side.space - spacing * static_cast<float>(items.size() - 1);
  float free = space - total;
  // Wishes of 100 and 50 in a space of 120 are scaled by 0.8 to 80 and 40. If the group does not
  // set sizes, the items stick out instead.
  if (free < 0 && side.sets && total > 0) {  // everybody gives way alike
    for (float& size : sizes) size *= std::max(0.0f, space) / total;
    free = 0;
  }
  const float allShares = std::accumulate(shares.begin(), shares.end(), 0.0f);
  const bool grows = free > 0 && allShares > 0;

  // Space that nobody takes shifts the whole line by its alignment. It may be negative: with -40 a
  // centered line starts at -20 and sticks out equally on both sides.
  float at = grows ? 0 : free * side.align;
  for (size_t i = 0; i < items.size(); ++i) {
    // With 60 free, shares of 1 and 2 get 20 and 40.
    const float more = grows ? free * shares[i] / allShares : 0;
    if (side.sets) {
      side.Place(*items[i], at, sizes[i] + more);
    } else {
      // The item keeps its size and is aligned within the larger slot that its share gives it.
      side.Place(*items[i], at + more * side.align, sizes[i]);
    }
    at += sizes[i] + more + spacing;
  }
}

void LineLayout::ArrangeSides(bool horizontal) {
  const Side side(*this, horizontal);
  for (Object* item : Items()) {
    float size = side.Size(*item);
    // Across the line, expansion works only together with setting sizes. Without expansion a wish
    // is cut to the space there is.
    if (side.sets) size = side.expands ? side.space : std::min(size, side.space);
    side.Place(*item, (side.space - size) * side.align, size);
  }
}

// --- grid

int GridLayout::Columns() const {
  if (columns > 0) return columns;
  const float width = Owner().GetRect().width - padding.left - padding.right;
  // n cells have n - 1 gaps, so one spacing is added before dividing: width 320, cells of 100 and
  // spacing 10 give 330 / 110 = 3. The small numbers absorb rounding and prevent a division by
  // zero, and there is always one column.
  return std::max(1, static_cast<int>((width + spacing.x + 0.001f) / std::max(cellSize.x + spacing.x, 0.001f)));
}

float GridLayout::PreferredWidth() {
  if (columns <= 0) return -1;  // it takes what it gets
  return padding.left + padding.right + columns * (cellSize.x + spacing.x) - spacing.x;
}

float GridLayout::PreferredHeight() {
  // Rounds up: 7 items in 3 columns need 3 rows. With a free number of columns this depends on the
  // present width, which must therefore be set first.
  const int count = static_cast<int>(Items().size()), rows = (count + Columns() - 1) / Columns();
  return padding.top + padding.bottom + std::max(0.0f, rows * (cellSize.y + spacing.y) - spacing.y);
}

void GridLayout::Arrange(bool horizontal) {
  const std::vector<Object*> items = Items();
  // No more columns than items, so that a short single row is aligned by the cells it really has.
  // An empty grid counts as one, to keep the division below valid.
  const int count = static_cast<int>(items.size()), perRow = std::min(Columns(), std::max(count, 1));
  const int rows = (count + perRow - 1) / perRow;
  const Vec2 free = Owner().GetRect().Size() - Vec2{padding.left + padding.right, padding.top + padding.bottom} -
                    Vec2{static_cast<float>(perRow), static_cast<float>(rows)} * (cellSize + spacing) + spacing;
  for (int i = 0; i < count; ++i) {
    if (horizontal) {
      // With 5 items, 3 in a row, the last stands in the second column and takes 1 cell more: with
      // cells of 100 and spacing 10 it becomes 210 wide.
      const int more = lastFills && i == count - 1 ? perRow - 1 - i % perRow : 0;  // cells that it takes
      PlaceX(*items[i], padding.left + free.x * AlignX(alignment) + (i % perRow) * (cellSize.x + spacing.x),
             cellSize.x + more * (cellSize.x + spacing.x));
    } else {
      PlaceY(*items[i], padding.top + free.y * (1 - AlignY(alignment)) + (i / perRow) * (cellSize.y + spacing.y),
             cellSize.y);
    }
  }
}

// --- fitters

void AspectFitter::Fit(bool horizontal) {
  // Also keeps the divisions below from dividing by zero.
  if (aspect <= 0) return;
  const Vec2 own = Owner().GetRect().Size();
  if (mode == AspectMode::WidthFollowsHeight) {
    // Done in both passes, since the height may still change in the second.
    SetSizeOf(Owner(), true, own.y * aspect);
  } else if (mode == AspectMode::HeightFollowsWidth) {
    // Waits for the second pass, when the width is known.
    if (!horizontal) SetSizeOf(Owner(), false, own.x / aspect);
  } else if (const Object* parent = Owner().Parent()) {
    const Vec2 outer = parent->GetRect().Size();
    // In a parent of 400 by 200 with aspect 1, fitting goes by the height and gives 200 by 200,
    // covering goes by the width and gives 400 by 400.
    const bool byWidth = (outer.x < outer.y * aspect) == (mode == AspectMode::FitInParent);
    Owner().SetSize(byWidth ? Vec2{outer.x, outer.x / aspect} : Vec2{outer.y * aspect, outer.y});
  }
}

// --- descriptions

void Padding::Describe(Fields& fields) {
  fields("left", left);
  fields("right", right);
  fields("top", top);
  fields("bottom", bottom);
}
void LayoutItem::Describe(Fields& fields) {
  fields("preferredWidth", preferredWidth);
  fields("preferredHeight", preferredHeight);
  fields("flexible", flexible);
  fields("ignored", ignored);
}
void LayoutGroup::Describe(Fields& fields) {
  fields("padding", padding);
  fields("alignment", alignment);
}
void LineLayout::Describe(Fields& fields) {
  LayoutGroup::Describe(fields);
  fields("spacing", spacing);
  fields("setsWidth", setsWidth);
  fields("setsHeight", setsHeight);
  fields("expandsWidth", expandsWidth);
  fields("expandsHeight", expandsHeight);
  fields("reversed", reversed);
}
void GridLayout::Describe(Fields& fields) {
  LayoutGroup::Describe(fields);
  fields("cellSize", cellSize);
  fields("spacing", spacing);
  fields("columns", columns);
  fields("lastFills", lastFills);
}
void SizeFitter::Describe(Fields& fields) {
  fields("fitsWidth", fitsWidth);
  fields("fitsHeight", fitsHeight);
}
void AspectFitter::Describe(Fields& fields) {
  fields("mode", mode);
  fields("aspect", aspect);
}

}  // namespace lumora
