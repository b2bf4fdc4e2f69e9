#include "puzzle/view/board/slot_view.h"

#include "engine/draw/renderers.h"

namespace lumora {

void Match3SlotView::Describe(Fields& fields) {
  fields("spriteRenderer", spriteRenderer);
  fields("otherColor", otherColor);
  fields("outline", outline);
}
void Match3SlotView::Outline::Describe(Fields& fields) {
  fields("edges", edges);
  fields("inner", inner);
  fields("outer", outer);
}
void Match3SlotView::Edges::Describe(Fields& fields) {
  fields("right", Right);
  fields("top", Top);
  fields("left", Left);
  fields("bottom", Bottom);
}
void Match3SlotView::Edge::Describe(Fields& fields) {
  fields("left", left);
  fields("center", center);
  fields("right", right);
}
void Match3SlotView::Corners::Describe(Fields& fields) {
  fields("topRight", TopRight);
  fields("topLeft", TopLeft);
  fields("bottomLeft", BottomLeft);
  fields("bottomRight", BottomRight);
}

namespace {
void Show(const Ref<Object>& part, bool on) {
  if (part) part->SetActive(on);
}
}  // namespace

void Match3SlotView::Edge::Show(EdgeState state) const {
  lumora::Show(left, state & EdgeState::Left);
  lumora::Show(center, state & EdgeState::Center);
  lumora::Show(right, state & EdgeState::Right);
}

void Match3SlotView::SetEdgesStates(EdgeState right, EdgeState top, EdgeState left, EdgeState bottom) {
  outline.edges.Right.Show(right);
  outline.edges.Top.Show(top);
  outline.edges.Left.Show(left);
  outline.edges.Bottom.Show(bottom);
}

void Match3SlotView::SetCornersState(CornerState topRight, CornerState topLeft, CornerState bottomLeft,
                                     CornerState bottomRight) {
  const auto show = [this](Ref<Object> Corners::*corner, CornerState state) {
    Show(outline.inner.*corner, state == CornerState::Inner);
    Show(outline.outer.*corner, state == CornerState::Outer);
  };
  show(&Corners::TopRight, topRight);
  show(&Corners::TopLeft, topLeft);
  show(&Corners::BottomLeft, bottomLeft);
  show(&Corners::BottomRight, bottomRight);
}

std::shared_ptr<Sprite> Match3SlotView::GetSprite() const { return spriteRenderer ? spriteRenderer->sprite : nullptr; }

void Match3SlotView::PlaceAt(Vec2Int coordinate, bool isEmpty) {
  Coordinate = coordinate;
  IsEmpty = isEmpty;
  if (!spriteRenderer) return;
  spriteRenderer->SetEnabled(!isEmpty);
  spriteRenderer->color = (coordinate.X + coordinate.Y) % 2 ? otherColor : Color();
}

void Match3SlotView::OnAddToPool(Object& poolRoot) {
  Chip = nullptr;
  IsEmpty = false;
  ViewCache.Clear();
  IPoolable::OnAddToPool(poolRoot);
}

}  // namespace lumora
