#pragma once
#include <functional>
#include <vector>

#include "base/interface.h"
#include "engine/objects/object.h"
#include "engine/time/routine.h"
#include "framework/contracts/callbacks.h"

namespace lumora {

// Runs routines and timed callbacks for objects that are no components. A routine runs up to its first wait inside the
// call that starts it. Main thread only.
struct IAsyncProcessor : Interface {
  // Calls back when the wait is over: at once for an operation that is done already.
  virtual void Wait(lumora::Wait wait, Callback callback) = 0;
  // Calls back when the routine has ended.
  virtual void Wait(std::function<Routine()> make, Callback callback) = 0;
  virtual void ScheduleNextFrame(Callback callback) = 0;
  virtual void ScheduleSeconds(float seconds, Callback callback) = 0;  // of scaled game time; 0 is a later frame, too
  virtual void Process(std::function<Routine()> make) = 0;
};

// The one host, on an object of its own that lives as long as the game. What is asked for before it works waits for it.
class AsyncProcessor : public Component, public IAsyncProcessor {
 public:
  void Enabled() override;

  void Wait(lumora::Wait wait, Callback callback) override;
  void Wait(std::function<Routine()> make, Callback callback) override;
  void ScheduleNextFrame(Callback callback) override { Wait(NextFrame(), std::move(callback)); }
  void ScheduleSeconds(float seconds, Callback callback) override { Wait(Seconds(seconds), std::move(callback)); }
  void Process(std::function<Routine()> make) override;

 private:
  std::vector<std::function<Routine()>> routinesQueue;
  bool wasEnabled = false;
};

}  // namespace lumora
