#pragma once

namespace lumora {

class AnimatedPopup;

// For a popup that comes unasked, once it has opened: for a second nothing on it can be pressed, so that a tap that was
// meant for something else neither spends nor loses anything.
void LetLookFirst(AnimatedPopup& popup);

}  // namespace lumora
