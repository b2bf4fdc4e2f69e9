#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/contracts/assets.h"
#include "framework/contracts/notifications.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/services.h"
#include "framework/popups/testing.h"
#include "framework/testing.h"
#include "sdk/content/formulas/testing.h"

// Stand-ins for the tests of modules: configuration, dice, clock, notifications, profile, rewards, popups and bundles.
namespace lumora {

// Plain JSON for TestProject, with items and conditions as content/ writes them: {"$item": "Crystal"},
// {"$formula": "true"}. An item that there is none of becomes an id that nobody knows.
inline Json ConfigWithItems(Json plain) {
  if (plain.IsList()) {
    for (Json& item : plain.Items()) item = ConfigWithItems(item);
  } else if (plain.IsObject()) {
    if (const Json* name = plain.Find("$item")) {
      const auto settings = ShippedSettings();
      std::string id = Guid::New().Text();
      for (const Json& item : settings->Items.InventoryItems.Items())
        if (item.At("name") == *name) id = item.At("id").Text();
      return Json::Object({{"nit", "ItemID#" + settings->General.AppIdString + ':' + id}});
    }
    if (const Json* formula = plain.Find("$formula")) {
      const std::string truth = formula_json::Literal(formula->Text() == "true");
      return Json::Object({{"nfo", Json::Parse(formula_json::FormulaJson(truth))}});
    }
    for (Json::Member& member : plain.Members()) member.value = ConfigWithItems(member.value);
  }
  return plain;
}

// Every roll lies at the same share of what was asked for: 0 gives the least, 0.99 the most.
struct LoadedDice : IRandomManager {
  double Next(double from, double to, std::optional<int> seed) override {
    seeds.push_back(seed);
    rolls.push_back(to);
    return from + share * (to - from);
  }
  int NextInt(int min, int max, std::optional<int> seed) override {
    seeds.push_back(seed);
    return min + static_cast<int>(share * (max - min));
  }
  double share = 0;
  std::vector<std::optional<int>> seeds;
  std::vector<double> rolls;  // the upper ends
};

// Stands still until a test moves it.
struct SetClock : ITimeManager {
  explicit SetClock(DateTime now = DateTime(2030, 1, 1).As(DateTime::Kind::Utc)) : now(now) {}
  DateTime GetCurrentTime() override { return now; }
  DateTime now;
};

// Notes what is asked of it; the tests decide when it answers.
struct NotedNotifications : INotificationManager {
  using List = std::vector<NotificationEntity>;
  bool IsSubscriptionEnabled() override { return true; }
  void CancelNotification(const NotificationEntity&, Callback, OnFailure) override {}
  List GetNotifications() override { return {}; }
  void RetrieveFromServer(OnSuccess<List>, OnFailure) override {}
  void RetrieveFromServer(const Guid&, OnSuccess<List>, OnFailure) override {}
  void UpdateNotification(const NotificationEntity&, OnSuccess<NotificationEntity>, OnFailure) override {}
  List created;
  std::string cancelled;  // ids, a space behind each
};

// A profile in memory.
struct KeptProfile : IPlayerProfileManager {
  std::shared_ptr<IPlayerProfile> GetInstance() override { return nullptr; }
  std::shared_ptr<BasePlayerProfile> GetPart(const ClassInfo& part) override { return parts[&part]; }
  void SetPart(const ClassInfo& part, std::shared_ptr<BasePlayerProfile> value) override {
    parts[&part] = std::move(value);
  }
  void Save() override { ++saves; }
  std::map<const ClassInfo*, std::shared_ptr<BasePlayerProfile>> parts;
  int saves = 0;
};

// Notes the pools that it is to pay, and pays nothing.
struct PaidPools : IRewardManager {
  RewardResults GetRewards(const std::string&, int) override { return {}; }
  GrantRewardResults GetRewardsAndGain(const std::string& pool, int, bool) override {
    paid.push_back(pool);
    return {};
  }
  std::vector<std::string> paid;
};

// Never finds anything, for a module whose assets a test has no use for.
struct NoAssets : IAssetsManagerAsync {
  void LoadAnyAsync(const std::string&, bool (*)(const Asset&), OnSuccess<std::shared_ptr<Asset>>, OnFailure) override {
  }
};

}  // namespace lumora
