#include "base/event.h"

#include <algorithm>
#include <vector>

#include "base/held_handlers.h"

namespace lumora {
namespace {

std::atomic<long> heldHandlers = 0;

}  // namespace

long HeldHandlers() { return heldHandlers; }

Subscription& Subscription::operator=(Subscription&& other) noexcept {
  if (this != &other) {
    End();
    slot = std::move(other.slot);
  }
  return *this;
}

Subscription::~Subscription() { End(); }

void Subscription::End() {
  if (auto kept = slot.lock()) kept->ended = true;
  slot.reset();
}

void Subscription::Forever() { slot.reset(); }

struct EventBase::Handlers {
  std::vector<std::shared_ptr<Subscription::Slot>> slots;
  int firing = 0;

  ~Handlers() { heldHandlers -= static_cast<long>(slots.size()); }
  void Add(std::shared_ptr<Subscription::Slot> slot) {
    MakeRoom();
    slots.push_back(std::move(slot));
    ++heldHandlers;
  }
  void DropEnded() {
    if (firing == 0)
      heldHandlers -= static_cast<long>(std::erase_if(slots, [](auto& slot) { return slot->ended.load(); }));
  }
  // An event that hardly ever fires must not collect ended handlers.
  void MakeRoom() {
    if (slots.size() < slots.capacity()) return;
    DropEnded();
    if (slots.size() > slots.capacity() / 2) slots.reserve(2 * slots.capacity());
  }
};

EventBase::~EventBase() = default;

Subscription EventBase::Add(Subscription::Slot* made) {
  const std::shared_ptr<Subscription::Slot> slot(made);
  if (!handlers) handlers = std::make_shared<Handlers>();
  handlers->Add(slot);
  return Subscription(slot);
}

bool EventBase::HasHandlers() const {
  return handlers && std::ranges::any_of(handlers->slots, [](auto& slot) { return !slot->ended; });
}

void EventBase::RemoveAll() {
  if (!handlers) return;
  for (auto& slot : handlers->slots) slot->ended = true;
}

EventBase::Firing::Firing(const EventBase& event) : handlers(event.handlers), count(handlers->slots.size()) {
  ++handlers->firing;
}

// Ended handlers are dropped when the outermost firing is over, even if a handler threw.
EventBase::Firing::~Firing() {
  --handlers->firing;
  handlers->DropEnded();
}

Subscription::Slot* EventBase::Firing::Next() {
  while (next < count) {
    Subscription::Slot* slot = handlers->slots[next++].get();
    if (!slot->ended) return slot;
  }
  return nullptr;
}

}  // namespace lumora
