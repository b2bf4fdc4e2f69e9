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
  // Name and look each come from the copy that has changed them. Where both have, this one's stays; but as a new
  // install makes its figure anew, the one that was dressed more often does, or else the other's.
  bool MergeKnowing(const BasePlayerProfile& other, const BasePlayerProfile& lastKnown) override {
    const auto& theirs = dynamic_cast<const PlayerCustomizationPlayerProfile&>(other);
    const auto& known = dynamic_cast<const PlayerCustomizationPlayerProfile&>(lastKnown);
    if (known.Name.empty()) {
      if (theirs.CustomizationCounter < CustomizationCounter) return false;
      *this = theirs;
      return true;
    }
    const auto look = [](auto& copy) {
      return std::tie(copy.Gender, copy.AppliedItems, copy.CustomizationCounter, copy.IsRandomCustomization);
    };
    const PlayerCustomizationPlayerProfile before = *this;
    if (Name == known.Name) Name = theirs.Name;
    if (look(before) == look(known)) look(*this) = look(theirs);
    return Name != before.Name || look(*this) != look(before);
  }
  bool Merge(const BasePlayerProfile&) override { return false; }  // a guest's is given up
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
