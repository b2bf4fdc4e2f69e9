#pragma once
#include <functional>
#include <memory>
#include <string>

namespace lumora {

class SignalBus;
class UpgradeObjectProcess;
struct IServices;

// Keeps the one choice that is open on a map. A new one discards it.
class UpgradeService {
 public:
  UpgradeService(IServices& services, std::shared_ptr<SignalBus> signalBus)
      : services(services), signalBus(std::move(signalBus)) {}

  // The caller runs it.
  std::shared_ptr<UpgradeObjectProcess> CreateUpgradeProcess(const std::string& objectId,
                                                             std::function<void()> onFinish = {});
  // Runs already; hand it to the object's TryChangeSkin(). Null, and nothing happens, unless the object is available
  // for interaction, stands in an open room and has other skins.
  std::shared_ptr<UpgradeObjectProcess> CreateChangeSkinProcess(const std::string& objectId,
                                                                std::function<void()> onFinish = {});
  void ClosePreviousProcess();

 private:
  std::shared_ptr<UpgradeObjectProcess> Open(const std::string& objectId, std::function<void()> onFinish,
                                             bool fromParent);

  IServices& services;
  const std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<UpgradeObjectProcess> upgradeProcess;
};

}  // namespace lumora
