#pragma once
#include <functional>
#include <map>
#include <typeindex>
#include <utility>

#include "base/event.h"

namespace lumora {

enum class GameEventType { WorldClick, PressAndHold, PlayerChangeGroup, PlayerChangeFloor };
enum class EditorEventType {
  MapObjectBrushActivate,
  MapObjectBrushDeactivate,
  MapObjectBrushUpdate,
  MapObjectEditorSelect = 5,
  OnGuiInputEvent
};

// News within one map scene. A listener hears only the values of its own type, until its subscription ends.
//
//   Keep(dispatcher.AddEventListener<FloorLevel>(GameEventType::PlayerChangeFloor, [this](FloorLevel floor) {...}));
//   dispatcher.DispatchEvent(GameEventType::PlayerChangeFloor, FloorLevel::Main);
class EventDispatcherService {
 public:
  // One event of either enumeration.
  struct Key {
    Key(GameEventType event) : number(static_cast<int>(event)) {}
    Key(EditorEventType event) : isOfEditor(true), number(static_cast<int>(event)) {}
    auto operator<=>(const Key&) const = default;
    bool isOfEditor = false;
    int number;
  };

  template <class T>
  [[nodiscard]] Subscription AddEventListener(Key event, std::function<void(const T&)> listener) {
    return Add(event, typeid(T), [listener](const void* value) { listener(*static_cast<const T*>(value)); });
  }
  template <class T>
  void DispatchEvent(Key event, const T& value) const {
    Dispatch(event, typeid(T), &value);
  }

  // Only the editor has events without a value.
  [[nodiscard]] Subscription AddEventListener(EditorEventType event, std::function<void()> listener);
  void DispatchEvent(EditorEventType event) const { Dispatch(event, typeid(void), nullptr); }

 private:
  Subscription Add(Key event, std::type_index type, std::function<void(const void*)> listener);
  void Dispatch(Key event, std::type_index type, const void* value) const;

  std::map<std::pair<Key, std::type_index>, Event<const void*>> events;
};

}  // namespace lumora
