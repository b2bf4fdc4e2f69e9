#pragma once
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "base/event.h"
#include "sdk/core/runtime/safe_callback.h"
#include "sdk/economy/inventory/qv_user_inventory.h"

namespace lumora {

class SdkRuntime;

// The player's goods. A change shows at once, online or not, and reaches the server through the economy's queue; one
// that the goods at hand do not allow is logged and does nothing. An empty name of a bucket means the main one.
class QVInventory {
 public:
  using Items = std::vector<QVInventoryItemAmountPair>;

  // The server has refused or changed something. The game's own changes do not raise it.
  static Event<>& OnInventoryUpdated();

  static int GetItemAmount(const std::shared_ptr<const QVInventoryItem>& item, const std::string& bucket = "");
  static QVUserInventory Inventory();  // throws SdkNotInitedException
  static bool IsOutdated();            // another device has played since, and the server has not told its goods yet
  static void RetrieveServerInventory(std::function<void(QVUserInventory)> onSuccess, OnFail onFail);

  static void GrantItems(const Items& items, const std::string& bucket = "");
  static void GrantItems(const QVInventoryItemAmountPair& item, const std::string& bucket = "");
  static void DisposeItems(const Items& items, const std::string& bucket = "");
  static void DisposeItems(const QVInventoryItemAmountPair& item, const std::string& bucket = "");
  static void TradeItems(const Items& grantItems, const Items& disposeItems, const std::string& grantToBucket,
                         const std::string& disposeFromBucket);
  static void DropBucketFromAdditionalList(const std::string& bucket);
  static void DropBucketFromDetachedList(const std::string& bucket);

  // While one lives, all changes belong to it: to something that the player's profile counts as won or paid, and that
  // is saved in the same frame. They are sent once the server has that profile. Where it has taken in another copy,
  // which counts the same, they are dropped: see IPlayerProfile::IsDue.
  class Claim {
   public:
    // What is to become of a spending that the server lacks goods for, such as when another device has won fewer.
    enum class Lack { RefusesAll, IsForgiven };  // forgiven: it takes what is there

    explicit Claim(std::string name, Lack lack = Lack::RefusesAll)
        : outer(std::exchange(current, {std::move(name), lack})) {}
    ~Claim() { current = std::move(outer); }
    Claim(const Claim&) = delete;
    Claim& operator=(const Claim&) = delete;
    static const std::string& Current() { return current.first; }  // empty: they belong to none
    static bool ForgivesLack() { return current.second == Lack::IsForgiven; }

   private:
    using Terms = std::pair<std::string, Lack>;
    static inline Terms current;
    Terms outer;
  };

 private:
  friend class TallyholdController;
  static void Inject(SdkRuntime& sdk, Event<>& updated);
};

}  // namespace lumora
