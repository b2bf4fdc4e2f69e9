/*
 * Binds the loot box config, its mapper and the manager into the module, and registers a check of
 * the configured loot. The check works on the raw config node rather than the mapped boxes, and is
 * stricter than the mapper, which accepts negative amounts and boxes that give nothing.
 */
#include <algorithm>

#include "framework/config/checked_repository.h"
#include "framework/config/config_check.h"
#include "framework/module_frame/bindings.h"
#include "modules/loot_boxes/loot_box_manager.h"

namespace lumora {
namespace {

bool MayBringAny(const QVConfigGroup& loot) {
  return std::ranges::any_of(loot.Groups(),
                             [](const QVConfigGroup& things) { return things.GetInt("MaxQuantity") > 0; });
}

bool IsEmptyTier(const QVConfigGroup& tier) {
  // A filled pool brings nothing if it is never drawn from: with RewardsQuantity 0 and no fixed
  // rewards, the tier is empty even if its pool holds a Crystal.
  const bool isDrawn = tier.GetInt("Random.RewardsQuantity") > 0;
  return !MayBringAny(tier.GetNode("Fixed")) && !(isDrawn && MayBringAny(tier.GetNode("Random.Pool")));
}

void CheckLoot(Container&) {
  const auto check = [](const QVConfigGroup& loot) {
    for (const char* const amount : {"MinQuantity", "MaxQuantity"}) ExpectAtLeast(0, loot, amount);
  };
  CheckEach(QVConfig::GetNode("lootboxes_config").value(), [&](const QVConfigGroup& box) {
    // A box without tiers is refused below as well, since all_of holds for an empty list.
    const QVConfigGroup tiers = box.GetNode("Tiers");
    CheckEach(tiers, [&](const QVConfigGroup& tier) {
      for (const char* const list : {"Fixed", "Random.Pool"}) CheckEach(tier.GetNode(list), check);
    });
    // Some players may be meant to get nothing, but not all.
    if (std::ranges::all_of(tiers.Groups(), IsEmptyTier)) Refuse(box, "", "there is nothing in it");
  });
}

struct LootBoxesProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    module.Bind<IMapper<QVConfigGroup, LootBoxesConfig>>().To<LootBoxesConfigMapper>();
    // CheckLoot looks the node up by the same name, so the two must change together.
    BindNode<LootBoxesConfig>(module, "lootboxes_config");
    CheckConfig(module, CheckLoot);
    Provide<LootBoxManager, ILootBoxManager>(module);
  }
};

}  // namespace

ModuleLibrary LootBoxesModule() { return Library<LootBoxesProjectInstaller>("Zembla-Modules-LootBoxes"); }

}  // namespace lumora
