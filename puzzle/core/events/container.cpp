#include "puzzle/core/events/container.h"

#include <stdexcept>

#include "puzzle/core/board/board.h"

namespace lumora::puzzle {

Container::~Container() {
  for (Component* component : Components()) delete component;
  if (components != few) delete[] components;
}

void Container::Grow(size_t size) {
  auto** more = new Component*[size];
  std::ranges::copy(Components(), more);
  if (components != few) delete[] components;
  components = more;
  capacity = uint32_t(size);
}

Component& Container::AddComponent(std::unique_ptr<Component> component) {
  if (!component || component->home || !component->isAlive) throw std::logic_error("This component is used already");
  int place;
  const Makeup& grown = makeup->With(component->Class(), place);
  MakeRoom(count + 1);
  Component& added = *component;
  Component* moving = component.release();
  for (uint32_t i = uint32_t(place); i < count; ++i) std::swap(moving, components[i]);
  components[count] = moving;
  ++count;
  added.home = this;
  makeup = &grown;
  Changed();
  return added;
}

void Container::RemoveAt(int place) {
  std::unique_ptr<Component> removed(components[place]);
  makeup = &makeup->Without(place);
  std::copy(components + place + 1, components + count, components + place);
  --count;
  removed->isAlive = false;
  removed->OnComponentRemovedInner();
  if (board) board->Bury(std::move(removed));
}

void Container::RemoveComponentInstance(const Component& component) {
  auto found = std::ranges::find(Components(), &component);
  if (found != Components().end()) RemoveAt(int(found - Components().begin()));
  Changed();
}

void Container::RemoveAllComponents() {
  while (count > 0) RemoveAt(int(count) - 1);
  Changed();
}

void Container::Changed() {
  if (cell) cell->OnComponentsChanged(*this);
}

Blueprint::Blueprint(std::span<const Component* const> list) {
  prototypes.reserve(list.size());
  for (const Component* prototype : list) {
    int place;
    makeup = &makeup->With(prototype->Class(), place);
    prototypes.insert(prototypes.begin() + place, {prototype, prototype->Class().clone});
  }
}

void Blueprint::Build(Container& container) const {
  if (container.count > 0) {
    for (const Prototype& prototype : prototypes) container.AddComponent(prototype.Clone());
    return;
  }
  container.MakeRoom(prototypes.size());
  Component** place = container.components;
  for (const Prototype& prototype : prototypes) {
    Component* copy = prototype.Clone().release();
    copy->home = &container;
    *place++ = copy;
  }
  container.count = uint32_t(prototypes.size());
  container.makeup = makeup;
  container.Changed();
}

}  // namespace lumora::puzzle
