#pragma once
#include <map>
#include <memory>
#include <typeindex>
#include <vector>

namespace lumora {

namespace Pool {
class IPoolable {
 public:
  virtual ~IPoolable() = default;
  virtual void BeforeReturnToPool() = 0;
};
}  // namespace Pool

// Keeps objects that have served, class by class; the last one in is the first one out. Unused in this game.
class ObjectsPool {
 public:
  template <std::derived_from<Pool::IPoolable> T>
  std::unique_ptr<T> Get() {
    auto& stack = objectsMap[typeid(T)];
    if (stack.empty()) return std::make_unique<T>();
    std::unique_ptr<T> last(static_cast<T*>(stack.back().release()));
    stack.pop_back();
    return last;
  }
  // One of a class that nobody has asked for is dropped.
  void ReturnObject(std::unique_ptr<Pool::IPoolable> object) {
    Pool::IPoolable& returned = *object;
    const auto stack = objectsMap.find(typeid(returned));
    if (stack == objectsMap.end()) return;
    returned.BeforeReturnToPool();
    stack->second.push_back(std::move(object));
  }

 private:
  std::map<std::type_index, std::vector<std::unique_ptr<Pool::IPoolable>>> objectsMap;
};

}  // namespace lumora
