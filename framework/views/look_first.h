#pragma once
#include "engine/objects/object.h"

namespace lumora {

// For what comes up by itself, once it shows: at first no tap reaches anything, so that one that was meant for
// something else neither spends nor loses anything. Who still taps needs a second to look, who has waited for it 0.6.
// The map can be dragged all the same. The manager of the popups asks for it whenever one opens that no tap has called.
void LetLookFirst(World& world);

// Lies over the whole screen meanwhile.
class FirstLook final : public Component {
 public:
  void Describe(Fields&) override {}
  void Created() override;
};

}  // namespace lumora
