#pragma once
#include <initializer_list>
#include <vector>

#include "engine/animation/animator.h"

namespace lumora {

// Walks through the states of an animator without showing anything. A content check asks it whether a template gets
// where the code waits for it:
//
//   if (!Rehearsal(animator).Then({"Flyoff"}).Then({"Outro"}).RestsIn("Outro")) check.Refuse(...);
class Rehearsal {
 public:
  explicit Rehearsal(const Ref<Animator>& animator);  // an empty one has no states

  // Sets triggers together, and goes on until no layer moves any more.
  Rehearsal& Then(std::initializer_list<AnimatorId> triggers);
  bool RestsIn(AnimatorId state, int layer = 0) const;  // false for one that goes round and round

 private:
  void GoOn();
  bool Move(size_t layer);

  const AnimatorController* controller = nullptr;
  std::vector<float> parameters;
  std::vector<size_t> states;  // of the layers
  bool rests = false;
};

}  // namespace lumora
