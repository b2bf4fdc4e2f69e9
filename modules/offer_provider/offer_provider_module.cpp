/*
 * Lists the shop's sections together with the offers that can be bought. Mappers turn the
 * configuration's nodes into entities, repositories hold these, and the manager joins them by
 * section id whenever it is asked. Nothing is kept between calls, so an offer appears as soon as
 * the payment store knows its package.
 */
#include <algorithm>

#include "base/zembla_logger.h"
#include "framework/config/checked_repository.h"
#include "framework/module_frame/bindings.h"
#include "modules/offer_provider/offer_mappers.h"
#include "sdk/economy/payments/qv_payments.h"

namespace lumora {
namespace {

// The configuration's sections with those of their offers that can be bought now.
class OfferProviderManager : public IOfferProviderManager {
 public:
  void Inject(Injector& needs) {
    needs(offers);
    needs(sections);
  }

  std::vector<SectionDataEntity> GetSectionData() override {
    std::vector<Offer> valid = offers->GetAll();
    // Sorted out once, before the sections, so an unknown package is logged once per call and not
    // once per section.
    std::erase_if(valid, [](const Offer& offer) { return !IsValid(*offer); });
    std::vector<SectionDataEntity> all;
    for (const auto& section : sections->GetAll()) {
      // A section stays in the list even if no offer belongs to it. The reference is used only
      // until the next one is added, which may move the elements.
      SectionDataEntity& data = all.emplace_back(SectionDataEntity{section});
      std::ranges::copy_if(valid, std::back_inserter(data.Offers),
                           [&](const Offer& offer) { return offer->SectionId == section->Id; });
    }
    return all;
  }

 private:
  static bool IsValid(const OfferConfigEntity& offer) {
    const auto& package = offer.SoftCurrencyPackage;
    // Goods with a price in items need no payment package. An offer for money has no items, so it
    // falls through to the question about its id.
    if (package && !package->Items.empty() && !package->Costs.empty()) return true;
    const Guid& id = offer.TallyholdPackageId;
    // Without an id the offer is dropped silently; an id that the store does not know is logged as
    // well.
    if (id.IsEmpty()) return false;
    if (QVPayments::Store().Packages.Contains(id)) return true;
    ZemblaLogger::LogError("[{0}] Could not find Package with ID : {1}", {"OfferProviderManager", id.Text()});
    return false;
  }

  std::shared_ptr<IRepository<OfferConfigEntity>> offers;
  std::shared_ptr<IRepository<SectionConfigEntity>> sections;
};

struct OfferProviderProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    module.Bind<IMapper<QVConfigGroup, OfferConfigEntity>>().To<OfferConfigEntityMapper>();
    module.Bind<IMapper<QVConfigGroup, SectionConfigEntity>>().To<SectionConfigEntityMapper>();
    BindGroups<OfferConfigEntity>(module, OffersNode);
    BindGroups<SectionConfigEntity>(module, SectionsNode);
    Provide<OfferProviderManager, IOfferProviderManager>(module);
  }
};

}  // namespace

// What the shop offers, as the configuration says.
ModuleLibrary OfferProviderModule() { return Library<OfferProviderProjectInstaller>("Zembla-Modules-OfferProvider"); }

}  // namespace lumora
