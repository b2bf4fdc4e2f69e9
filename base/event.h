#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace lumora {

// Keeps a handler connected: when the subscription is destroyed or ended, the handler is not called any more.
class Subscription {
 public:
  struct Slot {
    bool ended = false;
  };

  Subscription() = default;
  explicit Subscription(std::weak_ptr<Slot> slot) : slot(std::move(slot)) {}
  Subscription(Subscription&& other) noexcept = default;
  Subscription& operator=(Subscription&& other) noexcept {
    if (this != &other) {
      End();
      slot = std::move(other.slot);
    }
    return *this;
  }
  ~Subscription() { End(); }

  void End() {
    if (auto kept = slot.lock()) kept->ended = true;
    slot.reset();
  }
  // Leaves the handler connected as long as the event lives.
  void Forever() { slot.reset(); }

 private:
  std::weak_ptr<Slot> slot;
};

// Something that others can listen to. Handlers run in the order they subscribed, at once and on the firing thread;
// they may subscribe, end subscriptions, fire again, or destroy the event meanwhile. New handlers hear the next firing.
template <class... Args>
class Event {
 public:
  using Handler = std::function<void(Args...)>;

  Event() = default;
  Event(const Event&) = delete;  // a copy would share its handlers
  Event& operator=(const Event&) = delete;

  [[nodiscard]] Subscription On(Handler handler) {
    if (!handlers) handlers = std::make_shared<Handlers>();
    handlers->MakeRoom();
    auto slot = std::make_shared<Slot>();
    slot->handler = std::move(handler);
    handlers->slots.push_back(slot);
    return Subscription(slot);
  }

  void Fire(Args... args) const {
    if (!handlers) return;
    const std::shared_ptr<Handlers> kept = handlers;
    const Depth depth(*kept);
    for (size_t i = 0, count = kept->slots.size(); i < count; ++i) {
      const std::shared_ptr<Slot> slot = kept->slots[i];
      if (!slot->ended) slot->handler(args...);
    }
  }

  bool HasHandlers() const {
    return handlers && std::ranges::any_of(handlers->slots, [](auto& slot) { return !slot->ended; });
  }
  void RemoveAll() {
    if (!handlers) return;
    for (auto& slot : handlers->slots) slot->ended = true;
  }

 private:
  struct Slot : Subscription::Slot {
    Handler handler;
  };
  struct Handlers {
    std::vector<std::shared_ptr<Slot>> slots;
    int firing = 0;

    void DropEnded() {
      if (firing == 0) std::erase_if(slots, [](auto& slot) { return slot->ended; });
    }
    // An event that hardly ever fires must not collect ended handlers.
    void MakeRoom() {
      if (slots.size() < slots.capacity()) return;
      DropEnded();
      if (slots.size() > slots.capacity() / 2) slots.reserve(2 * slots.capacity());
    }
  };
  // Ended handlers are dropped when the outermost firing is over, even if a handler threw.
  struct Depth {
    explicit Depth(Handlers& handlers) : handlers(handlers) { ++handlers.firing; }
    ~Depth() {
      --handlers.firing;
      handlers.DropEnded();
    }
    Handlers& handlers;
  };
  std::shared_ptr<Handlers> handlers;
};

}  // namespace lumora
