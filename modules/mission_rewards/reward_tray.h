#pragma once
#include <memory>
#include <vector>

#include "base/guid.h"
#include "engine/objects/object.h"

namespace lumora {

class SignalBus;

// Holds the counters of what has no place of its own on the HUD, such as boosters. They are always there to be found,
// but only those of the rewards at hand are seen, side by side.
class RewardTray final : public Component {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Created() override;

 private:
  void Show(const std::vector<Guid>& items);

  int perRow = 4;
  Vec2 distance{255, 110};
  std::shared_ptr<SignalBus> signalBus;
};

}  // namespace lumora
