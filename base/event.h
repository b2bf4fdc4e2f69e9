#pragma once
#include <algorithm>
#include <atomic>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace lumora {

// Keeps a handler connected: when the subscription is destroyed or ended, the handler is not called any more.
class Subscription {
 public:
  struct Slot {
    virtual ~Slot() = default;
    std::atomic<bool> ended = false;  // a log may be written, and so heard, on another thread
  };

  Subscription() = default;
  explicit Subscription(std::weak_ptr<Slot> slot) : slot(std::move(slot)) {}
  Subscription(Subscription&& other) noexcept = default;
  Subscription& operator=(Subscription&& other) noexcept;
  ~Subscription();

  void End();
  // Leaves the handler connected as long as the event lives.
  void Forever();

 private:
  std::weak_ptr<Slot> slot;
};

// What all events share, whatever they tell their handlers.
class EventBase {
 public:
  EventBase(const EventBase&) = delete;  // a copy would share its handlers
  EventBase& operator=(const EventBase&) = delete;

  bool HasHandlers() const;
  void RemoveAll();

 protected:
  struct Handlers;
  // Goes through the handlers that are there when it begins. It may outlive the event.
  class Firing {
   public:
    explicit Firing(const EventBase& event);
    ~Firing();
    Subscription::Slot* Next();  // null after the last

   private:
    std::shared_ptr<Handlers> handlers;
    size_t next = 0, count;
  };

  EventBase() = default;
  ~EventBase();
  Subscription Add(Subscription::Slot* made);  // takes it over

  std::shared_ptr<Handlers> handlers;
};

// Something that others can listen to. Handlers run in the order they subscribed, at once and on the firing thread;
// they may subscribe, end subscriptions, fire again, or destroy the event meanwhile. New handlers hear the next firing.
template <class... Args>
class Event : public EventBase {
 public:
  using Handler = std::function<void(Args...)>;

  Event() = default;

  [[nodiscard]] Subscription On(Handler handler) { return Add(new Slot(std::move(handler))); }

  // What a handler throws goes to the firing code, and those behind it hear nothing.
  void Fire(Args... args) const {
    FireEach([](const auto& call) { call(); }, std::forward<Args>(args)...);
  }
  // The same, but `run` calls each of them, and can keep what one throws from the others.
  template <class Run>
  void FireEach(const Run& run, Args... args) const {
    if (!handlers) return;
    Firing firing(*this);
    while (Subscription::Slot* slot = firing.Next()) run([&] { static_cast<Slot*>(slot)->handler(args...); });
  }

 private:
  struct Slot : Subscription::Slot {
    explicit Slot(Handler&& handler) : handler(std::move(handler)) {}
    Handler handler;
  };
};

}  // namespace lumora
