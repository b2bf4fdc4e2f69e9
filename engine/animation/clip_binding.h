#pragma once
#include <map>
#include <memory>
#include <vector>

#include "engine/animation/animator.h"

namespace lumora {

// Whether objects have a property of this name that clips can change.
bool IsAnimatedProperty(std::string_view name);

// The numbers of one field of a component, or of one property of an object.
struct AnimatedField {
  enum class Property { None, Position, Rotation, Scale, AnchoredPosition, Size, Pivot, Active };

  Ref<Object> object;
  Ref<Component> component;  // of a field
  Property property = Property::None;
  const FieldType* type = nullptr;
  void* field = nullptr;

  // Finds what a track names below an object; false when it is not there.
  static AnimatedField Find(const AnimationClip::Track& track, Object& top);
  explicit operator bool() const { return property == Property::None ? bool(component) : bool(object); }
  int Count() const;
  void Read(float* numbers) const;
  void Write(const float* numbers);
  const void* Key() const { return property == Property::None ? field : object.Get(); }
};

// Frame lengths add up to a little less or more than they should: a moment so shortly before another has reached it.
inline constexpr double Almost = 1e-6;

// What the animated numbers were before anything was played.
class OriginalNumbers {
 public:
  void Keep(const AnimatedField& field);
  void Restore();

 private:
  struct Original {
    AnimatedField field;
    float numbers[4];
  };
  std::map<std::pair<const void*, AnimatedField::Property>, Original> originals;
};

// A clip with the children that it changes.
class ClipBinding {
 public:
  ClipBinding(std::shared_ptr<const AnimationClip> clip, Object& top, OriginalNumbers& originals);

  const AnimationClip& Clip() const { return *clip; }
  // Shows a moment of the clip; less than the whole weight blends its numbers with what is there.
  void Show(float time, float weight = 1);
  // Runs the calls after one moment up to and with another, both in rounds.
  void Call(double from, double to, bool loops) const;

 private:
  struct Bound {
    const AnimationClip::Track* track;
    AnimatedField field;
    int lastStep = -1;
  };
  void Invoke(const AnimationClip::TimedCall& call) const;

  std::shared_ptr<const AnimationClip> clip;
  Ref<Object> top;
  std::vector<Bound> tracks;
};

}  // namespace lumora
