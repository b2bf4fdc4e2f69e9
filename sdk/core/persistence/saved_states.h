#pragma once
#include <vector>

namespace lumora {

class SavingController;
class SdkRuntime;

// The states of all controllers. Those that have changed in a frame are saved together at its end, as one line of the
// log. So whenever the program dies, the next start reads what belongs together, such as a won level and its star.
//
// Nobody outside may hear of what a kill could still undo: who tells the backend of a change saves before.
class SavedStates {
 public:
  static constexpr float SecondsBetweenFailedWrites = 5;
  using States = std::vector<SavingController*>;

  explicit SavedStates(SdkRuntime& sdk) : sdk(sdk) {}
  void Add(SavingController& one) { all.push_back(&one); }
  void Remove(SavingController& one) { std::erase(all, &one); }

  // At once: all that have changed, or those of some. False when one cannot be written, or the disk refuses: then none
  // is saved, for what belongs together would not stay together.
  bool Save() { return Save(all); }
  bool Save(const States& some);
  void EndFrame(float seconds);  // likewise, but after a failure only now and then

 private:
  SdkRuntime& sdk;
  States all;
  float secondsToRetry = 0;
};

}  // namespace lumora
