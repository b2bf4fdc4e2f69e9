#pragma once
#include "engine/objects/object.h"
#include "framework/contracts/shop.h"

namespace lumora {

// A large block of the shop. Its sections stand below the section container.
class GroupTemplate final : public Component, public IGroupView {
 public:
  void Describe(Fields& fields) override { fields("SectionContainer", sectionContainer); }

  Object* SectionContainer() override { return sectionContainer.Get(); }
  std::string Id() override { return id; }
  std::shared_ptr<IAnalyticsShopViewData> AnalyticsShopViewData() override { return analyticsData; }
  void Set(const GroupConfigEntity& group) override { id = group.Id; }
  void SetAnalyticsData(std::shared_ptr<IAnalyticsShopViewData> data) override { analyticsData = std::move(data); }
  void OnOfferEntityClicked(const Offer& offer) override { OnOfferClicked.Fire({offer, id, analyticsData}); }

 private:
  Ref<Object> sectionContainer;
  std::string id;
  std::shared_ptr<IAnalyticsShopViewData> analyticsData;
};

// Some offers of a group; they stand below its own object.
class SectionTemplate final : public Component, public ISectionView {
 public:
  void Describe(Fields&) override {}

  Object* OfferContainer() override { return &Owner(); }
  void OnOfferClicked(const Offer& offer) override { OnOfferButtonClicked.Fire(offer); }
};

}  // namespace lumora
