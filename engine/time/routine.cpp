#include "engine/time/routine.h"

#include <algorithm>

#include "base/log.h"

namespace lumora {

Routine::promise_type::promise_type() = default;
Routine::promise_type::~promise_type() = default;

void Routine::promise_type::unhandled_exception() { error = std::current_exception(); }

Routine::promise_type::Nested Routine::promise_type::await_transform(Routine routine) {
  nested = std::make_unique<Routine>(std::move(routine));
  return {*this};
}

bool Routine::promise_type::Nested::await_ready() { return promise.nested->Start(*promise.clock); }

void Routine::promise_type::Nested::await_resume() {
  const std::unique_ptr<Routine> ended = std::move(promise.nested);
  ended->Rethrow();
}

Routine::promise_type::Pause Routine::promise_type::await_transform(Wait next) {
  if (next.kind == Wait::Kind::Operation && next.condition()) return {true};
  until = clock->now + next.seconds;
  wait = std::move(next);
  wait->askedIn = clock->begun;
  return {false};
}

bool Routine::Start(const Clock& clock) {
  handle.promise().clock = &clock;
  handle.resume();
  return handle.done();
}

// Resumes the innermost routine whose wait is over; when it ends, the one around it goes on at once.
bool Routine::Step(const Clock& clock, bool endOfFrame) {
  if (handle.done()) return true;
  promise_type& promise = handle.promise();
  if (promise.nested) {
    if (!promise.nested->Step(clock, endOfFrame)) return false;
  } else if (promise.wait) {
    const Wait& wait = *promise.wait;
    if ((wait.kind == Wait::Kind::EndOfFrame) != endOfFrame) return false;
    if (wait.kind == Wait::Kind::Seconds && clock.now < promise.until) return false;
    if (wait.condition && !wait.condition()) return false;
    promise.wait.reset();
  }
  handle.resume();
  return handle.done();
}

void Routine::Rethrow() const {
  if (handle.promise().error) std::rethrow_exception(handle.promise().error);
}

const Wait* Routine::WaitingFor() const {
  const promise_type& promise = handle.promise();
  if (promise.nested) return promise.nested->WaitingFor();
  return promise.wait ? &*promise.wait : nullptr;
}

void Routines::Advance(Entry& entry, const std::function<bool(Routine&)>& step) {
  try {
    if (!step(*entry.routine)) return;
    entry.stopped = true;
    entry.routine->Rethrow();
  } catch (const std::exception& thrown) {
    log::Exception(thrown);
    entry.stopped = true;
  }
}

void Routines::Handle::Stop() {
  if (auto kept = entry.lock()) kept->stopped = true;
}

bool Routines::Handle::IsRunning() const {
  const auto kept = entry.lock();
  return kept && !kept->stopped;
}

Routines::Handle Routines::Run(std::function<Routine()> make, const void* owner) {
  auto entry = std::make_shared<Entry>();
  entry->make = std::move(make);
  entry->owner = owner;
  entry->routine = entry->make();
  entries.push_back(entry);
  Advance(*entry, [&](Routine& routine) { return routine.Start(clock); });
  Handle handle;
  handle.entry = entry;
  return handle;
}

void Routines::StopAll(const void* owner) {
  for (const auto& entry : entries) entry->stopped |= entry->owner == owner;
}

void Routines::Step(bool endOfFrame) {
  // Routines started meanwhile go on in the next frame.
  for (size_t i = 0, count = entries.size(); i < count; ++i) {
    const std::shared_ptr<Entry> entry = entries[i];
    // What began to wait earlier in this frame does not go on before the next one.
    const Wait* const wait = entry->routine->WaitingFor();
    if (wait && !endOfFrame && wait->askedIn == clock.begun) continue;
    if (!entry->stopped) Advance(*entry, [&](Routine& routine) { return routine.Step(clock, endOfFrame); });
  }
  std::erase_if(entries, [](const auto& entry) { return entry->stopped; });
}

}  // namespace lumora
