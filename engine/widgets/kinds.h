#pragma once
#include "engine/objects/object.h"

namespace lumora {

// What the user interface wants to know about a component, looked up once for each class. Whatever has one of these
// bits may be cast to it statically.
enum UiKinds : unsigned {
  IsGraphic = 1,
  IsCanvas = 2,
  IsCanvasGroup = 4,
  IsClipArea = 8,
  IsLayoutGroup = 16,
  IsSizeFitter = 32,
  IsAspectFitter = 64,
  IsLayoutItem = 128,
  HasLayoutSize = 256
};
unsigned KindsOf(const Component& component);

// The object's working component of a kind; null when there is none.
template <class T>
T* FindKind(const Object& object, unsigned kind) {
  for (const auto& component : object.Components())
    if (KindsOf(*component) & kind && component->IsWorking()) return static_cast<T*>(component.get());
  return nullptr;
}

}  // namespace lumora
