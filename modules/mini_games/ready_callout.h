#pragma once
#include <memory>

#include "engine/objects/object.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/customization.h"

namespace lumora {

// What a mini-game says before it begins. It begins when that is closed.
class ReadyCallout final : public Component {
 public:
  void Close();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override {
    needs(miniGame);
    needs(signalBus);
  }
  void CheckContent(ContentCheck& check) const override;
  void Created() override;

 private:
  std::shared_ptr<IMiniGame> miniGame;
  std::shared_ptr<SignalBus> signalBus;
  Ref<Object> callout;
};

}  // namespace lumora
