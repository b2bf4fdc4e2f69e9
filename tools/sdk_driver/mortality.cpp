/*
 * Puts a named point before and after each watched action, and kills the program when a chosen
 * point is passed for the chosen time. File changes come in through the functions that Writer,
 * Mover and Remover hand out, and the store's answers through a store that stands in as its own
 * listener. All of them end in Around, which calls Pass on both sides of the action. Pass keeps
 * the list of points and the countdown that DieAt sets.
 */
#include "tools/sdk_driver/mortality.h"

#include <csignal>

#include "base/text.h"
#include "sdk/economy/store/local_store.h"

namespace lumora::driver {

// Stands between the local store and who listens to it.
class Mortality::Store final : public LocalStore, IStoreListener {
 public:
  // The store's own file is watched as well, so its writes are points like any other.
  Store(const Device& device, Mortality& watcher) : LocalStore(device), watcher(watcher) {
    aroundWrite = watcher.Writer();
  }
  void Update(float seconds, IStoreListener& given) override {
    // Remembered before the base class runs, as the answers it gives during the update are passed
    // on to this listener.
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

AroundWrite Mortality::Writer() {
  return [this](auto& file, auto& write) { return AroundFile("", file, write); };
}

std::function<bool(const std::filesystem::path&, const std::filesystem::path&)> Mortality::Mover() {
  // A move is named after its target, not its source.
  return [this](auto& from, auto& to) { return AroundFile("move-", to, [&] { return MoveFile(from, to); }); };
}

std::function<bool(const std::filesystem::path&)> Mortality::Remover() {
  return [this](auto& file) { return AroundFile("remove-", file, [&] { return RemoveFile(file); }); };
}

std::shared_ptr<IAppStore> Mortality::MakeStore(const Device& device) { return std::make_shared<Store>(device, *this); }

void Mortality::DieAt(std::string point, int visit) {
  fatalPoint = std::move(point);
  visitsLeft = visit;
}

// All bundles have files of the same names, so theirs begin with their folders.
bool Mortality::AroundFile(const char* change, const std::filesystem::path& file, const std::function<bool()>& action) {
  constexpr std::string_view bundles = "/bundleFiles/";
  // "/bundleFiles/current/flows-7" becomes "current-flows-7", while a file elsewhere, such as
  // "phone/store.json", is just "store.json".
  const size_t at = file.native().rfind(bundles);
  const std::string name =
      at == bundles.npos ? file.filename().native() : Replace(file.native().substr(at + bundles.size()), "/", "-");
  bool isDone = false;
  // The point after is passed even if the action reports a failure, so it tells that the attempt
  // is over, not that it succeeded.
  Around(change + name, [&] { isDone = action(); });
  return isDone;
}

void Mortality::Around(const std::string& name, const std::function<void()>& action) {
  Pass("before:" + name);
  action();
  Pass("after:" + name);
}

void Mortality::Pass(std::string point) {
  // Only visits to the fatal point count down: with 2, the first leaves 1 and the second kills.
  // SIGKILL cannot be caught, so no destructor runs and no buffer is flushed. Until DieAt is
  // called the fatal point is empty and matches nothing.
  if (point == fatalPoint && --visitsLeft == 0) std::raise(SIGKILL);
  passed.push_back(std::move(point));
}

}  // namespace lumora::driver
