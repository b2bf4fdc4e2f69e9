/*
 * Queues actions under a lock and runs them in order in the world's Update phase, and starts
 * routines that may call back at their end.
 */
#include "story/groundwork/utilities/thread_tools.h"

#include "base/log.h"
#include "engine/objects/world.h"

namespace lumora {

ThreadTools::ThreadTools(World& world) : world(world), draining(world.On(Phase::Update, [this] { Drain(); })) {}

void ThreadTools::InvokeInMainThread(Action action) {
  if (world.isPlaying) Add(std::move(action));
}

void ThreadTools::Add(Action action) {
  const std::scoped_lock lock(lockObject);
  actions.push_back(std::move(action));
}

void ThreadTools::Drain() {
  const std::scoped_lock lock(lockObject);
  // Each action is moved out before it runs, since a push_back from inside it may reallocate the
  // vector.
  for (size_t i = 0; i < actions.size(); ++i)  // an action may add others
    if (const Action action = std::move(actions[i])) log::Guarded(action);
  actions.clear();
}

void ThreadTools::StartRoutine(std::function<Routine()> routine, Action onFinish) {
  if (!world.isPlaying) return;
  // A coroutine lambda reads its captures from its closure, so routine must live on in this one
  // until it ends.
  world.routines.Run([routine = std::move(routine), onFinish = std::move(onFinish)]() -> Routine {
    co_await routine();
    if (onFinish) onFinish();
  });
}

}  // namespace lumora
