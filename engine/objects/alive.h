#pragma once
#include <atomic>
#include <concepts>
#include <typeinfo>
#include <utility>

namespace lumora {

// Base of the things that a scene owns and destroys while others still refer to them.
class Alive {
 public:
  Alive() : life(new Life) {}
  Alive(const Alive&) = delete;
  Alive& operator=(const Alive&) = delete;
  virtual ~Alive();

  bool IsAlive() const { return life->alive; }

 protected:
  // From now on every reference reads as empty. The memory stays until the frame is over.
  void MarkDestroyed() { life->alive = false; }

 private:
  template <class T>
  friend class Ref;
  struct Life {
    std::atomic<int> references = 1;
    bool alive = true;
  };
  static Life* Retain(Life* life) {
    if (life) life->references.fetch_add(1, std::memory_order_relaxed);
    return life;
  }
  static void Release(Life* life) {
    if (life) Release(*life);
  }
  static void Release(Life& life);
  [[noreturn]] static void ThrowEmpty(const std::type_info& pointer, bool destroyed);
  Life* const life;
};

// Refers to a thing of a scene, or to an interface that one implements. Never owns it, and reads as empty once it is
// destroyed. References may travel to other threads, but are read on the main thread only.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* thing) : thing(thing), life(Alive::Retain(LifeOf(thing))) {}
  Ref(T& thing) : Ref(&thing) {}
  Ref(const Ref& other) : thing(other.thing), life(Alive::Retain(other.life)) {}
  Ref(Ref&& other) noexcept : thing(std::exchange(other.thing, nullptr)), life(std::exchange(other.life, nullptr)) {}
  template <std::derived_from<T> Other>
  Ref(const Ref<Other>& other) : Ref(other.Get()) {}
  Ref& operator=(Ref other) noexcept {
    std::swap(thing, other.thing);
    std::swap(life, other.life);
    return *this;
  }
  ~Ref() { Alive::Release(life); }

  T* Get() const { return life && life->alive ? thing : nullptr; }
  // Both throw std::logic_error when it is empty: such a slip costs one logged error, and the frame goes on.
  T* operator->() const {
    if (!life || !life->alive) Alive::ThrowEmpty(typeid(T*), life != nullptr);
    return thing;
  }
  T& operator*() const { return *operator->(); }
  explicit operator bool() const { return Get() != nullptr; }
  friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
  friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }

 private:
  static Alive::Life* LifeOf(T* thing) {
    if constexpr (std::derived_from<T, Alive>) {
      return thing ? static_cast<const Alive*>(thing)->life : nullptr;
    } else {
      const auto* alive = dynamic_cast<const Alive*>(thing);
      return alive ? alive->life : nullptr;
    }
  }
  T* thing = nullptr;
  Alive::Life* life = nullptr;
};

}  // namespace lumora
