#pragma once
#include "framework/contracts/popups.h"

namespace lumora {

class SignalBus;

// What all popups do alike. The window, if the template names one, springs up when the popup opens and shrinks away
// when it closes. One that a tap has called can be used as soon as it appears; once it closes, nothing on it can be
// pressed any more.
class AnimatedPopup : public BasePopup {
 public:
  Ref<Object> window;
  float openSeconds = 0.3f, closeSeconds = 0.14f;

  void Describe(Fields& fields) override;
  void Open() override;
  void Close() override;
  // What a tap beside it calls. The popup closes, unless its template binds something to OnHide: then that decides what
  // becomes of it, and it stays open, out of sight.
  void Hide() override;
  // Something has to call Close. A popup that the player leaves in another way asks for that instead.
  void CheckContent(ContentCheck& check) const override;

 protected:
  // For one that leads the player away: it stays on the screen until a loading screen covers it.
  void CloseBehindLoadingScreen(SignalBus& signals);

 private:
  bool isClosing = false;
  Subscription loadingStarts;
};

}  // namespace lumora
