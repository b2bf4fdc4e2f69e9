#pragma once
#include <memory>

#include "engine/services/signals.h"
#include "engine/widgets/text.h"
#include "framework/contracts/inventory.h"

namespace lumora {

// Takes the star of a won level where no HUD counts them; else it stays away.
class StarTray final : public Component {
 public:
  Ref<Text> amount;

  void Describe(Fields& fields) override { fields("amount", amount); }
  void Inject(Injector& needs) override;
  void Created() override;

 private:
  void Count();

  std::shared_ptr<IInventoryManager> inventory;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<Container> hudModule;
};

}  // namespace lumora
