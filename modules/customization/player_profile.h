#pragma once
#include <string>
#include <tuple>
#include <vector>

#include "base/ordered_map.h"
#include "framework/contracts/customization.h"
#include "framework/contracts/services.h"
#include "framework/profile/merge_lists.h"

// What is saved of the player's figure.
namespace lumora {

struct PlayerCustomizationPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<PlayerCustomizationPlayerProfile> FullName =
      "Zembla.Modules.PlayerCustomization.PlayerProfile.PlayerCustomizationPlayerProfile";

  lumora::Gender Gender{};
  std::string Name;                                   // empty until the figure has been made
  OrderedMap<std::string, std::string> AppliedItems;  // by category
  int CustomizationCounter = 0;
  bool IsRandomCustomization = false;  // and not changed by hand since

  void Describe(Fields& fields) override {
    fields("Gender", Gender);
    fields("Name", Name);
    fields("AppliedItems", AppliedItems);
    fields("CustomizationCounter", CustomizationCounter);
    fields("IsRandomCustomization", IsRandomCustomization);
  }
  // The one that was dressed more often stays; else the other copy's, for a new install makes its figure anew.
  bool Merge(const BasePlayerProfile& other) override {
    const auto& theirs = dynamic_cast<const PlayerCustomizationPlayerProfile&>(other);
    if (theirs.CustomizationCounter < CustomizationCounter) return false;
    *this = theirs;
    return true;
  }
};

struct GrantedItem {
  std::string CategoryId, ItemId;
  bool IsNew = false;  // it has not been looked at
  void Describe(Fields& fields) {
    fields("CategoryId", CategoryId);
    fields("ItemId", ItemId);
    fields("IsNew", IsNew);
  }
};

struct GrantedItemsPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<GrantedItemsPlayerProfile> FullName =
      "Zembla.Modules.PlayerCustomization.PlayerProfile.GrantedItemsPlayerProfile";

  std::vector<GrantedItem> GrantedItems;

  void Describe(Fields& fields) override { fields("GrantedItems", GrantedItems); }
  bool Merge(const BasePlayerProfile& other) override {
    const auto item = [](const GrantedItem& granted) { return std::tie(granted.CategoryId, granted.ItemId); };
    return MergeLists(GrantedItems, dynamic_cast<const GrantedItemsPlayerProfile&>(other).GrantedItems, item);
  }
};

}  // namespace lumora
