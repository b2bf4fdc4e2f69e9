#include "modules/time_bonus/time_bonus_views.h"

#include <algorithm>
#include <cmath>

#include "base/text.h"
#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "engine/widgets/image.h"
#include "framework/commands/add_built_in_objects_to_pool_command.h"
#include "framework/contracts/views.h"

namespace lumora {
namespace {

// Makes pictures side by side as large as their place allows.
void FitPictures(Object& place, float largest) {
  float width = 1;
  place.ForEachChild([&](const Object& picture) { width += picture.GetRect().width; });
  const float scale = std::min(largest, place.GetRect().width / width);
  place.SetLocalScale({scale, scale, 1});
}

}  // namespace

// --- a day

void TimeBonusPopupIconView::Describe(Fields& fields) {
  fields("RewardsContainer", RewardsContainer);
  fields("day", day);
  fields("hidesRewards", hidesRewards);
}

void TimeBonusPopupIconView::SetDay(int number) { day->text = std::to_string(number); }

void TimeBonusPopupIconView::SetRewards(const std::vector<Object*>& pictures) {
  if (pictures.empty()) return ZemblaLogger::LogError("Empty rewards");
  for (Object* picture : pictures) {
    picture->SetParent(RewardsContainer.Get());
    picture->SetActive(!hidesRewards);
  }
}

// The last day may have more room than the others.
void TimeBonusPopupIconView::LateUpdate() { FitPictures(*RewardsContainer, 1); }

// --- the offer

void TimeBonusAvailablePopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("rewardsContainer", rewardsContainer);
  fields("nextOne", nextOne);
  fields.Operation("Collect", &TimeBonusAvailablePopupView::Collect);
}

void TimeBonusAvailablePopupView::Inject(Injector& needs) {
  needs(container);
  needs(rewardIcons);
  needs(localization);
}

void TimeBonusAvailablePopupView::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "Collect");
  if (!nextOne) check.Refuse(*this, "the text \"nextOne\" is needed");
}

void TimeBonusAvailablePopupView::Initialized() {
  const std::vector<std::string>& pools = Data().Config->RewardsIds;
  const int next = Data().PlayerProfileEntity.CurrentBonusIndex;
  for (int i = 0; i < static_cast<int>(Data().Config->RoundLength()); ++i) {
    const char* state = i < next    ? "TimeBonusPopupPassedIcon"
                        : i == next ? "TimeBonusPopupActiveIcon"
                                    : "TimeBonusPopupLockedIcon";
    auto& icon = *InstantiateCached(*container, state, rewardsContainer.Get()).Get<TimeBonusPopupIconView>();
    icon.SetRewards(rewardIcons->GetReward(pools[i]));
    icon.SetDay(i + 1);
  }
  const int hours = static_cast<int>(std::ceil(Data().Config->CooldownConfigEntity.Time / 60));
  nextOne->Owner().SetActive(hours > 0);
  nextOne->text = Compose(localization->GetTranslation("Take it, and the next one is ready in {0} hours!"),
                          {std::to_string(hours)});
}

// --- beside the map

void TimeBonusIconView::Describe(Fields& fields) {
  fields("text", text);
  fields.Operation("Click", &TimeBonusIconView::Click);
}

// --- what was paid

void ExtraBonusClaimPopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("rewardsContainer", rewardsContainer);
}

void ExtraBonusClaimPopupView::Inject(Injector& needs) { needs(itemIcons); }

void ExtraBonusClaimPopupView::Initialized() {
  const auto picture = GetWorld().Use<Assets>().Load<Template>("UI/RewardIcon");
  for (const auto& reward : Data().Rewards) {
    const auto* item = dynamic_cast<const ItemRewardResult*>(reward.get());
    if (!item) continue;
    Object& icon = GetWorld().Clone(picture->Top(), rewardsContainer.Get());
    icon.InChildren<Image>(Include::Inactive)->sprite = itemIcons->GetIconSprite(item->Id);
    icon.InChildren<Text>(Include::Inactive)->text = std::to_string(item->Amount);
  }
  FitPictures(*rewardsContainer, 1.8f);
}

}  // namespace lumora
