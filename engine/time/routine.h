#pragma once
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

// Work that spans frames, written as it reads:
//
//   Routine ShowWin() {
//     co_await Seconds(0.75f);
//     co_await Until([this] { return !popup; });
//     co_await PlayVictory();          // another routine: runs to its end first
//   }
//
// A routine does nothing until a host starts it. It then runs up to its first wait inside the call, and goes on from
// there in later frames.
//
// Beware: g++ 12 destroys lambdas and brace-made structs twice that are written inside a co_await. Where they own
// something (a shared pointer, a text), give them a name first:
//
//   const auto isOver = [answer] { return answer->isDone; };
//   co_await Until(isOver);
namespace lumora {

// Time as the frame loop counts it, in seconds.
struct Clock {
  double now = 0;    // scaled game time since the start
  double real = 0;   // unscaled time since the start
  double seen = 0;   // likewise, but a frame counts for World::LongestStep at most: while it hangs, nobody sees more
  double delta = 0;  // scaled length of this frame, at most World::LongestStep
  double realDelta = 0;
  long frame = 0;  // counts up when a frame ends
  long begun = 0;  // and when one begins
  double scale = 1;
  double fixedStep = 0.02;
};

// What a routine waits for. An engine operation that is done already does not wait at all.
struct Wait {
  enum class Kind { Frame, Seconds, Condition, Operation, EndOfFrame } kind = Kind::Frame;
  double seconds = 0;
  std::function<bool()> condition;
  long askedIn = 0;  // Clock::begun
};
inline Wait NextFrame() { return {}; }
inline Wait Seconds(double scaled) { return {Wait::Kind::Seconds, scaled, {}}; }  // 0 still means a later frame
inline Wait EndOfFrame() { return {Wait::Kind::EndOfFrame, 0, {}}; }

// A wait whose condition owns something and has no name: not for a co_await.
struct UnnamedWait : Wait {};
template <class F>
using WaitFor =
    std::conditional_t<std::is_lvalue_reference_v<F> || std::is_trivially_destructible_v<F>, Wait, UnnamedWait>;
template <class F>
requires std::is_invocable_r_v<bool, F&> WaitFor<F> Until(F&& condition) {
  WaitFor<F> wait;
  wait.kind = Wait::Kind::Condition;
  wait.condition = std::forward<F>(condition);
  return wait;
}
template <class F>
requires std::is_invocable_r_v<bool, F&> WaitFor<F> Done(F&& isDone) {
  WaitFor<F> wait;
  wait.kind = Wait::Kind::Operation;
  wait.condition = std::forward<F>(isDone);
  return wait;
}

class Routine {
 public:
  struct promise_type;
  using Handle = std::coroutine_handle<promise_type>;

  Routine(Routine&& other) noexcept : handle(std::exchange(other.handle, nullptr)) {}
  Routine& operator=(Routine&& other) noexcept {
    std::swap(handle, other.handle);
    return *this;
  }
  ~Routine() {
    if (handle) handle.destroy();
  }

  // By hand, as hosts and tests do: runs to the next wait, or goes on if the wait is over. True when it has ended.
  bool Start(const Clock& clock);
  bool Step(const Clock& clock, bool endOfFrame = false);

  bool IsDone() const { return handle.done(); }
  void Rethrow() const;            // what ended it, if anything did
  const Wait* WaitingFor() const;  // of the innermost routine

 private:
  explicit Routine(Handle handle) : handle(handle) {}
  Handle handle;
};

struct Routine::promise_type {
  promise_type();
  ~promise_type();

  const Clock* clock = nullptr;
  std::optional<Wait> wait;
  double until = 0;
  std::unique_ptr<Routine> nested;
  std::exception_ptr error;

  struct Nested {
    promise_type& promise;
    bool await_ready();
    void await_suspend(Handle) {}
    void await_resume();
  };

  Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  std::suspend_always final_suspend() noexcept { return {}; }
  void unhandled_exception();
  void return_void() {}

  struct Pause {
    bool ready;
    bool await_ready() const { return ready; }
    void await_suspend(Handle) const {}
    void await_resume() const {}
  };
  Pause await_transform(Wait next);
  Pause await_transform(UnnamedWait) = delete;  // name the lambda first, see above
  Nested await_transform(Routine routine);
};

// Runs routines: all of them once a frame, in the order in which they were started.
class Routines {
 public:
  // Ends a running routine from outside. Copies stand for the same routine.
  class Handle {
   public:
    void Stop();
    bool IsRunning() const;

   private:
    friend Routines;
    struct Entry {
      std::function<Routine()> make;  // keeps what the routine's lambda captured
      std::optional<Routine> routine;
      const void* owner;
      bool stopped = false;
    };
    std::weak_ptr<Entry> entry;
  };

  explicit Routines(const Clock& clock) : clock(clock) {}

  // Takes what makes the routine, not the routine: captured values live as long as it runs.
  Handle Run(std::function<Routine()> make, const void* owner = nullptr);
  void StopAll(const void* owner);
  void Step(bool endOfFrame = false);
  bool Empty() const { return entries.empty(); }

 private:
  using Entry = Handle::Entry;
  static void Advance(Entry& entry, const std::function<bool(Routine&)>& step);

  const Clock& clock;
  std::vector<std::shared_ptr<Entry>> entries;
};

}  // namespace lumora
