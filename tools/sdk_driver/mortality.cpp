#include "tools/sdk_driver/mortality.h"

#include <csignal>

#include "sdk/economy/store/local_store.h"

namespace lumora::driver {

// Stands between the local store and who listens to it.
class Mortality::Store final : public LocalStore, IStoreListener {
 public:
  Store(const Device& device, Mortality& watcher) : LocalStore(device), watcher(watcher) {
    writeFile = watcher.Writer();
  }
  void Update(float seconds, IStoreListener& given) override {
    listener = &given;
    LocalStore::Update(seconds, *this);
  }

 private:
  void OnInitialized(const std::vector<StoreProductInfo>& products) override {
    watcher.Around("OnInitialized", [&] { listener->OnInitialized(products); });
  }
  void OnInitializeFailed(InitializationFailureReason reason) override {
    watcher.Around("OnInitializeFailed", [&] { listener->OnInitializeFailed(reason); });
  }
  PurchaseProcessingResult ProcessPurchase(const StorePurchaseEvent& purchase) override {
    PurchaseProcessingResult result{};
    watcher.Around("ProcessPurchase", [&] { result = listener->ProcessPurchase(purchase); });
    return result;
  }
  void OnPurchaseFailed(const std::string& productId, PurchaseFailureReason reason) override {
    watcher.Around("OnPurchaseFailed", [&] { listener->OnPurchaseFailed(productId, reason); });
  }

  Mortality& watcher;
  IStoreListener* listener = nullptr;
};

std::function<bool(const std::filesystem::path&, std::string_view)> Mortality::Writer() {
  return [this](const std::filesystem::path& file, std::string_view content) {
    bool isWritten = false;
    Around(file.filename(), [&] { isWritten = WriteFile(file, content); });
    return isWritten;
  };
}

std::shared_ptr<IAppStore> Mortality::MakeStore(const Device& device) { return std::make_shared<Store>(device, *this); }

void Mortality::DieAt(std::string point, int visit) {
  fatalPoint = std::move(point);
  visitsLeft = visit;
}

void Mortality::Around(const std::string& name, const std::function<void()>& action) {
  Pass("before:" + name);
  action();
  Pass("after:" + name);
}

void Mortality::Pass(std::string point) {
  if (point == fatalPoint && --visitsLeft == 0) std::raise(SIGKILL);
  passed.push_back(std::move(point));
}

}  // namespace lumora::driver
