#pragma once
#include <memory>

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "puzzle/view/level_end.h"
#include "ui/popups/animated_popup.h"

namespace lumora {

// Base of the popups at the end of a level.
class LevelPopup : public AnimatedPopup {
 public:
  void Reset() override {}

 protected:
  // Fires what leads the player away, and stays on the screen until a loading screen covers it.
  template <class Signal>
  void Leave(SignalBus& signals, const Signal& signal) {
    leaving = signals.On<OnLoadingStartedSignal>([this](const auto&) { BasePopup::Close(); });
    signals.Fire(signal);
  }
  // What the request brings; null when it is of another kind.
  template <class T>
  std::shared_ptr<T> Data() const {
    const auto* data = std::any_cast<std::shared_ptr<T>>(&PopupDataEntity()->Data);
    return data ? *data : nullptr;
  }

 private:
  Subscription leaving;
};

// Of the level that such a popup is about.
inline std::shared_ptr<ZudaDerLevelConfigEntity> PuzzleLevel(const Level& level) {
  return std::dynamic_pointer_cast<ZudaDerLevelConfigEntity>(level);
}
int LevelNumberOf(const Level& level);

}  // namespace lumora
