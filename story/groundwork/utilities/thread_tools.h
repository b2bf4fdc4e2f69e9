#pragma once
#include <functional>
#include <mutex>
#include <vector>

#include "engine/objects/object.h"

namespace lumora {

// Work for the main thread, and routines that outlive scenes. Ask for it on the main thread: world.Use<ThreadTools>()
// Unused in this game.
class ThreadTools {
 public:
  using Action = std::function<void()>;
  explicit ThreadTools(World& world);

  // From any thread. They run with the next frame's updates, in their order; one that throws is logged. One without
  // arguments is dropped while the engine is not playing.
  void InvokeInMainThread(Action action);
  template <class F, class First, class... More>
  void InvokeInMainThread(F action, First first, More... more) {
    Add(std::bind_front(std::move(action), std::move(first), std::move(more)...));
  }

  void StartRoutine(std::function<Routine()> routine, Action onFinish = {});  // only while the engine is playing

 private:
  void Add(Action action);
  void Drain();

  World& world;
  std::recursive_mutex lockObject;
  std::vector<Action> actions;
  const Subscription draining;
};

}  // namespace lumora
