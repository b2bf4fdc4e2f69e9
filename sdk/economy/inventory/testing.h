#pragma once
#include <gmock/gmock.h>

#include "backend/local/local_backend.h"
#include "base/log_recorder.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/economy/queue/tallyhold_controller.h"
#include "sdk/testing.h"

namespace lumora {

// For tests: a player's phone, not yet started, and the server that counts the goods.
struct GoodsTest : testing::Test {
  using Fault = LocalBackend::Fault;

  static QVInventoryItemAmountPair Crystals(int amount) { return {QVInventoryItemsGenerated::Crystal(), amount}; }
  static QVInventoryItemAmountPair Coins(int amount) { return {QVInventoryItemsGenerated::Coin(), amount}; }
  static int Shown(const char* item, const std::string& bucket = "") {
    return QVInventory::GetItemAmount(QVInventoryItems::GetItemByName(item), bucket);
  }
  int Counted(const char* item, const char* bucket = "@") const { return server.Amount(QVApi::UserId(), item, bucket); }

  static TallyholdController& Queue() { return SdkRuntime::Required().Get<TallyholdController>(); }
  static void Drain(TestDevice& device) {
    EXPECT_TRUE(device.Until([] { return Queue().QueueStarted() && Queue().GetQueue().empty(); }));
  }
  // Logs in with so many crystals on both sides, and from then on counts the updates.
  void LaunchWith(int crystals) {
    phone.Launch();
    QVInventory::GrantItems(Crystals(crystals));
    Drain(phone);
    phone.Wait();
    server.ForgetCalls();
    counting = QVInventory::OnInventoryUpdated().On([this] { ++updates; });
  }
  // Behind the phone's back.
  void ChangeOnServer(const std::string& call, const Guid& id, int amount) {
    const std::string item = "ItemID#" + QVApi::AppId().Text() + ':' + id.Text();
    server.Perform(QVApi::UserId(), "tallyhold/InventoryService/" + call,
                   R"({"items": [{"amount": )" + std::to_string(amount) + R"(, "item": ")" + item + R"("}]})");
  }
  void SpendOnServer(int crystals) { ChangeOnServer("dispose", QVInventoryItemsGenerated::Crystal_Id, crystals); }

  const log::Recorder silence;
  log::Errors errors;
  LocalBackend server{{}};
  TestDevice phone{server.Address()};
  int updates = 0;
  Subscription counting;
};

}  // namespace lumora
