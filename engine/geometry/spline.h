#pragma once
#include <vector>

#include "engine/assets/content_check.h"
#include "engine/objects/object.h"

namespace lumora {

// A way that belongs to an object, such as that up a flight of stairs.
class ISpline {
 public:
  virtual ~ISpline() = default;
  virtual int ControlPointCount() const = 0;
  virtual Vec3 GetControlPoint(int index) const = 0;  // from the object's position; throws when there is none
};

//   {"class": "Spline", "points": [[0, 0, 0], [0.5, 0.6, 0], [1, 1.5, 0]]}
class Spline final : public Component, public ISpline {
 public:
  std::vector<Vec3> points;

  int ControlPointCount() const override { return static_cast<int>(points.size()); }
  Vec3 GetControlPoint(int index) const override { return points.at(index); }

  void Describe(Fields& fields) override { fields("points", points); }
  void CheckContent(ContentCheck& check) const override {
    if (points.size() < 2) check.Refuse(*this, "a spline needs two points or more");
  }
};

}  // namespace lumora
