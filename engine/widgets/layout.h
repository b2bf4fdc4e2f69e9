#pragma once
#include <vector>

#include "engine/objects/object.h"

namespace lumora {

enum class Alignment {
  UpperLeft,
  UpperCenter,
  UpperRight,
  MiddleLeft,
  MiddleCenter,
  MiddleRight,
  LowerLeft,
  LowerCenter,
  LowerRight
};
template <>
inline constexpr std::string_view EnumNames<Alignment>[] = {"UpperLeft",  "UpperCenter",  "UpperRight",
                                                            "MiddleLeft", "MiddleCenter", "MiddleRight",
                                                            "LowerLeft",  "LowerCenter",  "LowerRight"};
// 0, 0.5 or 1: how much of the free space lies left of, or below, what is aligned.
inline float AlignX(Alignment a) { return static_cast<float>(static_cast<int>(a) % 3) / 2; }
inline float AlignY(Alignment a) { return 1 - static_cast<float>(static_cast<int>(a) / 3) / 2; }

// Implemented by components that know how large they would like to be; below 0: no opinion. The height is that for
// the present width.
class ILayoutSize {
 public:
  virtual ~ILayoutSize() = default;
  virtual float PreferredWidth() = 0;
  virtual float PreferredHeight() = 0;
};

// The largest wish of the components on an object; of a LayoutItem, the item's. Without any, 0.
float PreferredWidth(const Object& object);
float PreferredHeight(const Object& object);

// Puts an object and all below it into place now. Happens by itself before each frame is drawn.
void RebuildLayout(Object& object);

// What groups and fitters should know about an object. While it is enabled, it stands above the wishes of others.
class LayoutItem final : public Component {
 public:
  float preferredWidth = -1, preferredHeight = -1;
  float flexible = 0;    // its share of the space that a row or column has left
  bool ignored = false;  // groups leave it where it is

  void Describe(Fields& fields) override;
};

struct Padding {
  float left = 0, right = 0, top = 0, bottom = 0;
  void Describe(Fields& fields);
};

// Places the children of its object. Derive from it for other arrangements.
class LayoutGroup : public Component, public ILayoutSize {
 public:
  Padding padding;
  Alignment alignment = Alignment::UpperLeft;

  // First all widths are set, from the outside to the inside, then all heights.
  virtual void ArrangeWidths() = 0;
  virtual void ArrangeHeights() = 0;

  void Describe(Fields& fields) override;

 protected:
  std::vector<Object*> Items() const;  // active children with a rectangle that are not ignored
  // Places a child by the corner of the group's upper left, y growing downward.
  static void PlaceX(Object& item, float left, float width);
  static void PlaceY(Object& item, float top, float height);
};

// Base of rows and columns.
class LineLayout : public LayoutGroup {
 public:
  float spacing = 0;
  // Gives children the sizes that they prefer, else they keep their own.
  bool setsWidth = false, setsHeight = false;
  // Stretches them over the space that is left: along the line by their `flexible` share, or all alike.
  bool expandsWidth = false, expandsHeight = false;
  bool reversed = false;

  void Describe(Fields& fields) override;

 protected:
  float Along(bool horizontal) const;   // preferred size in the line's direction
  float Across(bool horizontal) const;  // and in the other one
  void ArrangeLine(bool horizontal);
  void ArrangeSides(bool horizontal);

 private:
  struct Side;
};

class RowLayout final : public LineLayout {
 public:
  float PreferredWidth() override { return Along(true); }
  float PreferredHeight() override { return Across(false); }
  void ArrangeWidths() override { ArrangeLine(true); }
  void ArrangeHeights() override { ArrangeSides(false); }
};

class ColumnLayout final : public LineLayout {
 public:
  float PreferredWidth() override { return Across(true); }
  float PreferredHeight() override { return Along(false); }
  void ArrangeWidths() override { ArrangeSides(true); }
  void ArrangeHeights() override { ArrangeLine(false); }
};

// Cells of one size, row by row.
class GridLayout final : public LayoutGroup {
 public:
  Vec2 cellSize{100, 100}, spacing;
  int columns = 0;         // 0: as many as fit
  bool lastFills = false;  // the last cell takes what is left of its row

  void Describe(Fields& fields) override;
  float PreferredWidth() override;
  float PreferredHeight() override;
  void ArrangeWidths() override { Arrange(true); }
  void ArrangeHeights() override { Arrange(false); }

 private:
  int Columns() const;
  void Arrange(bool horizontal);
};

// Makes its own rectangle as large as what is on it prefers.
class SizeFitter final : public Component {
 public:
  bool fitsWidth = false, fitsHeight = true;

  void Describe(Fields& fields) override;
};

enum class AspectMode { WidthFollowsHeight, HeightFollowsWidth, FitInParent, CoverParent };
template <>
inline constexpr std::string_view EnumNames<AspectMode>[] = {"WidthFollowsHeight", "HeightFollowsWidth", "FitInParent",
                                                             "CoverParent"};
// Keeps the proportions of its own rectangle.
class AspectFitter final : public Component {
 public:
  AspectMode mode = AspectMode::FitInParent;
  float aspect = 1;  // width by height

  void Describe(Fields& fields) override;
  void Fit(bool horizontal);
};

}  // namespace lumora
