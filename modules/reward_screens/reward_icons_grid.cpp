#include "modules/reward_screens/reward_icons_grid.h"

#include "base/log.h"
#include "engine/assets/content_check.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"

namespace lumora {

void RewardIcon::Describe(Fields& fields) {
  fields("Image", Image);
  fields("Text", Text);
  fields("Animator", Animator);
}

void RewardIconsGrid::Describe(Fields& fields) {
  fields("rewardIconTemplate", rewardIconTemplate);
  fields("iconsParent", iconsParent);
  fields("delayBetweenInitialAnimation", delayBetweenInitialAnimation);
  fields("delayBeforeAllowingClickAfterLastInitialAnimation", delayBeforeAllowingClickAfterLastInitialAnimation);
  fields.Operation("Initialize", &RewardIconsGrid::Initialize);
  fields.Operation("TryPlayInitializationAnimation", &RewardIconsGrid::TryPlayInitializationAnimation);
}

void RewardIconsGrid::CheckContent(ContentCheck& check) const {
  const RewardIcon* const icon = rewardIconTemplate ? rewardIconTemplate->Top().Get<RewardIcon>() : nullptr;
  if (!iconsParent || !icon || !icon->Image || !icon->Text || !icon->Animator)
    check.Refuse(*this, "an iconsParent is needed, and a template whose RewardIcon has Image, Text and Animator");
}

void RewardIconsGrid::InstantiateItems(const std::vector<InventoryItemWithIconEntity>& items,
                                       bool shouldSkipInitialAnimation) {
  log::Info(std::string("RewardIconsGrid. shouldSkipInitialAnimation") +
            (shouldSkipInitialAnimation ? "True" : "False"));
  for (const auto& [item, picture] : items) {
    auto& icon = *GetWorld().Clone(rewardIconTemplate->Top(), iconsParent.Get()).Get<RewardIcon>();
    icon.Image->sprite = picture;
    icon.Text->text = "x" + std::to_string(item.Amount);
    instantiatedIcons.push_back({item, icon});
  }
  if (!shouldSkipInitialAnimation) return TryPlayInitializationAnimation();
  for (const InstantiatedIcon& icon : instantiatedIcons) icon.Icon->Image->Owner().SetActive(true);
  Initialize();
}

void RewardIconsGrid::Initialize() {
  Run([this]() -> Routine {
    co_await NextFrame();
    Initialized.Fire();
  });
}

void RewardIconsGrid::TryPlayInitializationAnimation() {
  Run([this]() -> Routine {
    co_await NextFrame();
    double timer = 0;
    for (size_t next = 0; next < instantiatedIcons.size(); co_await NextFrame()) {
      timer += GetWorld().clock.delta;
      if (timer < delayBetweenInitialAnimation) continue;
      timer -= delayBetweenInitialAnimation;
      if (const auto& icon = instantiatedIcons[next++].Icon) icon->Animator->SetEnabled(true);
    }
    co_await Seconds(delayBeforeAllowingClickAfterLastInitialAnimation);
    Initialize();
  });
}

}  // namespace lumora
