#pragma once
#include <map>
#include <typeindex>
#include <vector>

#include "engine/widgets/text.h"

namespace lumora {

// Something on the console that is used again and again, such as a row.
class PoolObject : public Component {
 public:
  virtual void Enable() { Owner().SetActive(true); }
  virtual void Disable() { Owner().SetActive(false); }
  virtual void ResetState() {}  // when it goes back

  void Describe(Fields&) override {}
};

// A text on an object of its own.
class TextSceneObject : public PoolObject {
 public:
  Text& GetText() const { return *Owner().Get<Text>(); }
  void SetValue(std::string value) { GetText().text = std::move(value); }
  void SetPosition(Alignment alignment) { GetText().alignment = alignment; }

  void ResetState() override {
    SetPosition(Alignment::MiddleLeft);
    GetText().rich = true;
  }
};

// Copies templates, one for each class, and keeps the copies that nobody needs. All tabs of the console share one.
class SceneObjectsPool {
 public:
  // Of several templates with one class the first stays. New copies go below the parent.
  void InitPool(PoolObject& reference, Object& parent, int initialCount = 0);
  template <std::derived_from<PoolObject> T>
  Ref<T> GetObject() {  // empty when there is no template
    return static_cast<T*>(GetObject(typeid(T)));
  }
  void ReturnObject(PoolObject& object);  // one without a template stays as it is

 private:
  struct PoolStorage {
    Ref<PoolObject> reference;
    Ref<Object> parent;
    std::vector<Ref<PoolObject>> objects;  // idle ones; the last is taken first
  };
  PoolObject* GetObject(std::type_index type);
  static PoolObject& Copy(const PoolStorage& storage);

  std::map<std::type_index, PoolStorage> storages;
};

}  // namespace lumora
