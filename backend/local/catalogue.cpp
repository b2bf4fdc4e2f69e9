#include "backend/local/catalogue.h"

#include <algorithm>
#include <functional>

#include "backend/wire/codec.h"
#include "base/json_file.h"

namespace lumora::backend {
namespace {

// Hands over each entry of a file's list; what goes wrong is told with the entry's place.
void ForEachEntry(const std::filesystem::path& file, const std::function<void(const Json& entry)>& take) {
  ReadJsonFile(file, [&](const Json& list) {
    for (const Json& entry : list.Items()) {
      try {
        take(entry);
      } catch (const WireError& error) {
        entry.Fail(error.what());
      }
    }
  });
}

Guid GuidOf(const ranksmith::AppLadderId& id) { return id.LadderId; }
Guid GuidOf(const auto& id) { return id.Id; }

template <class T>
const T* WithId(const std::vector<T>& all, const Guid& id) {
  const auto found = std::ranges::find_if(all, [&](const T& one) { return GuidOf(one.Id) == id; });
  return found == all.end() ? nullptr : &*found;
}

template <class T>
const T& AddEntry(std::vector<T>& all, const Json& entry) {
  T value = FromJson<T>(entry.Write());
  if (WithId(all, GuidOf(value.Id))) entry.At("id").Fail("this id is taken");
  return all.emplace_back(std::move(value));
}

bool CanBeFilled(const skirmo::MatchComposition& composition) {
  if (const auto* all = composition.As<skirmo::MatchFreeForAllComposition>()) {
    return 0 < all->Min && all->Min <= all->Max;
  }
  const auto* teams = composition.As<skirmo::MatchTeamsComposition>();
  return teams && !teams->Teams.empty() && std::ranges::min(teams->Teams) > 0;
}

}  // namespace

Catalogue::Catalogue(const std::filesystem::path& folder) {
  const auto check = [this](const std::vector<tallyhold::ItemUnit>& goods, const Json& place) {
    if (!Knows(goods)) place.Fail("an unknown item, or an amount below 0");
  };
  ForEachEntry(folder / "items.json", [&](const Json& entry) {
    const std::optional<Guid> id = Guid::Parse(entry.At("id").Text());
    if (!id || itemNames.Contains(*id)) entry.At("id").Fail("expected a GUID that no other item has");
    itemNames[*id] = entry.At("name").Text();
  });
  packages.UpdatedAt = DateTime::FromUnixSeconds(0);
  ForEachEntry(folder / "packages.json", [&](const Json& entry) {
    const auto& package = AddEntry(packages.All, entry);
    check(package.Goods, entry.At("goods"));
    for (const auto& delivery : package.Deliveries) check({delivery.Unit}, entry.At("deliveries"));
    packages.UpdatedAt = std::max(packages.UpdatedAt, package.UpdatedAt.ToUtc());
  });
  ForEachEntry(folder / "coupons.json", [&](const Json& entry) {
    const auto& coupon = AddEntry(massCoupons, entry);
    check(coupon.Goods, entry.At("goods"));
    const auto hasItsCode = [&](const auto& other) { return other.Code == coupon.Code; };
    if (std::ranges::count_if(massCoupons, hasItsCode) > 1) entry.At("code").Fail("this code is taken");
  });
  ForEachEntry(folder / "gifts.json", [&](const Json& entry) {
    const auto& gift = AddEntry(couponTemplates, entry);
    check({gift.Price}, entry.At("price"));
    check(gift.Data.Goods(), entry.At("data"));
  });
  ForEachEntry(folder / "ladders.json", [&](const Json& entry) {
    const auto* buckets = AddEntry(ladders, entry).LadderType.As<ranksmith::LadderType::UniqueBucket>();
    if (buckets && buckets->Value.Count < 1) entry.At("ladderType").Fail("a bucket without room");
  });
  ForEachEntry(folder / "matches.json", [&](const Json& entry) {
    if (!CanBeFilled(AddEntry(matches, entry).Composition)) entry.At("composition").Fail("no players fit this");
  });
}

const tallyhold::MultiStorePackage* Catalogue::Package(const Guid& id) const { return WithId(packages.All, id); }
const tallyhold::CouponTemplate* Catalogue::CouponTemplate(const Guid& id) const { return WithId(couponTemplates, id); }
const ranksmith::LadderTemplate* Catalogue::Ladder(const Guid& id) const { return WithId(ladders, id); }
const skirmo::MatchConfig* Catalogue::Match(const Guid& id) const { return WithId(matches, id); }

bool Catalogue::Knows(const std::vector<tallyhold::ItemUnit>& goods) const {
  return std::ranges::all_of(goods, [&](auto& unit) { return unit.Amount >= 0 && itemNames.Contains(unit.Item.Id); });
}

}  // namespace lumora::backend
