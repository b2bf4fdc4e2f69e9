#pragma once
#include <string>
#include <vector>

#include "base/ordered_map.h"
#include "framework/contracts/customization.h"
#include "framework/contracts/services.h"

// What is saved of the player's figure. The device's copy stays when it meets another.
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
  bool Merge(const BasePlayerProfile&) override { return false; }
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
  bool Merge(const BasePlayerProfile&) override { return false; }
};

}  // namespace lumora
