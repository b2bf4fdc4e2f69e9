#pragma once
#include "engine/widgets/controls.h"

namespace lumora {

// For what comes up by itself, once it shows: at first no tap reaches anything, so that one that was meant for
// something else neither spends nor loses anything. Who still taps meanwhile needs a second to look, others 0.6. The
// map can be dragged all the same. The managers of popups and of lessons ask for it when no tap has called what they
// show, and the HUD when it comes back behind a mission.
void LetLookFirst(World& world);

// Lies over the whole screen meanwhile. For the user interface it is a button: so who has tapped too early at what it
// covers may soon do so again.
class FirstLook final : public Control {
 public:
  void Describe(Fields&) override {}
  void Created() override;
};

}  // namespace lumora
