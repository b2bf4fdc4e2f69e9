#pragma once
#include <algorithm>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/contracts/rewards.h"
#include "framework/contracts/services.h"
#include "framework/placeholders/asset_placeholders.h"
#include "framework/placeholders/game_module_placeholders.h"
#include "framework/popups/testing.h"
#include "framework/testing.h"
#include "sdk/content/formulas/testing.h"

// Stand-ins for the tests of modules: configuration, dice, clock, notifications, rewards, icons, popups and bundles.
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
struct NotedNotifications : PlaceholderNotificationManager {
  bool IsSubscriptionEnabled() override { return true; }
  List created;
  std::string cancelled;  // ids, a space behind each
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

// Notes the icons beside the map, and shows none.
struct NotedIcons : IMapIconsManager {
  Object* CreateIcon(const std::string& id, const std::shared_ptr<Template>&, IconSide, int) override {
    ids.push_back(id);
    return nullptr;
  }
  bool RemoveIcon(const std::string& id) override { return std::erase(ids, id) > 0; }
  bool IsIconExists(const std::string& id) override { return std::ranges::count(ids, id) > 0; }
  std::vector<std::string> ids;
};

// Never finds anything, for a module whose assets a test has no use for.
struct NoAssets : PlaceholderResourcesAssetsManagerAsync {};

}  // namespace lumora
