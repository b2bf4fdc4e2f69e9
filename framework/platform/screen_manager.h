#pragma once
#include <memory>

#include "base/ordered_map.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/services.h"

namespace lumora {

// Shows one of the registered full-screen views at a time.
class ScreenManager : public IScreenManager {
 public:
  void Inject(Injector& needs) { needs(signalBus); }

  int Register(IBaseScreen& screen) override;  // ids count from 1; the screen must outlive the time it is shown
  bool Remove(int id) override;
  void Show(int id) override;
  void HideCurrentScreen() override;

 private:
  std::shared_ptr<SignalBus> signalBus;
  OrderedMap<int, IBaseScreen*> screens;
  IBaseScreen* currentScreen = nullptr;
  int lastId = 0;
};

}  // namespace lumora
