#include "modules/relic_trails/season_views.h"

#include <algorithm>

#include "engine/assets/content_check.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/widgets/layout.h"
#include "framework/contracts/views.h"

namespace lumora {

// --- a tier

void RelicTrailsIconView::Describe(Fields& fields) {
  fields("animator", animator);
  fields("skipButton", skipButton);
  fields("collectButton", collectButton);
  fields("tierNumbers", tierNumbers);
  fields("rewardSprires", rewardSprires);
  fields("rewardAmounts", rewardAmounts);
  fields("meter", meter);
}

void RelicTrailsIconView::Start() {
  if (skipButton) Keep(skipButton->onClick.On([this] { OnSkipClickAction.Fire(Id); }));
  for (const auto& button : collectButton) Keep(button->onClick.On([this] { OnCollectClick.Fire(Id); }));
}

void RelicTrailsIconView::SetId(int tier) {
  Id = tier;
  for (const auto& text : tierNumbers) text->text = std::to_string(tier + 1);
}

void RelicTrailsIconView::SetRewardSprites(const std::shared_ptr<Sprite>& sprite) {
  for (const auto& image : rewardSprires) image->sprite = sprite;
}

void RelicTrailsIconView::SetAmountTexts(const std::string& text) {
  for (const auto& label : rewardAmounts) label->text = text;
}

void RelicTrailsIconView::SetMeter(float share) {
  if (!meter) return;
  Vec3 scale = meter->LocalScale();
  scale.x = std::clamp(share, 0.f, 1.f);
  meter->SetLocalScale(scale);
}

void RelicTrailsIconView::SetState(ThresholdState state) {
  static constexpr const char* Triggers[] = {"Locked", "Current", "Claim", "Completed"};
  if (animator) animator->SetTrigger(Triggers[static_cast<int>(state)]);
}

void RelicTrailsIconView::EnableSkipButton(bool on) {
  if (skipButton) skipButton->Owner().SetActive(on);
}

std::shared_ptr<Sprite> RelicTrailsIconView::RewardSprite() const {
  return rewardSprires.empty() ? nullptr : rewardSprires.front()->sprite;
}

// --- the strip

void PrizeTrailView::Describe(Fields& fields) {
  fields("rewardStandart", rewardStandart);
  fields("rewardCollectible", rewardCollectible);
  fields("prizeContentRoot", prizeContentRoot);
  fields("viewport", viewport);
}

void PrizeTrailView::Inject(Injector& needs) {
  needs(container);
  needs(localization);
}

void PrizeTrailView::Init(Season shown) {
  season = std::move(shown);
  for (const auto& icon : icons) GetWorld().Destroy(icon->Owner());
  icons.clear();
  for (const ThresholdData& tier : season->ThresholdsData) {
    const bool isOutfit = std::holds_alternative<ThresholdOutfitRewardEntity>(tier.ThresholdEntity.RewardEntity);
    auto& icon = *Instantiate(*container, isOutfit ? *rewardCollectible : *rewardStandart, prizeContentRoot.Get())
                      .Get<RelicTrailsIconView>();
    icon.SetId(static_cast<int>(icons.size()));
    icon.OnSkipClickAction.On([this](int id) { OnSkip.Fire(id); }).Forever();
    icon.OnCollectClick.On([this](int) { OnCollect.Fire(); }).Forever();
    icons.push_back(icon);
  }
}

void PrizeTrailView::UpdateIconsState() {
  const int target = season->TargetThreshold;
  for (int i = 0; i < static_cast<int>(icons.size()); ++i) {
    RelicTrailsIconView& icon = *icons[i];
    const ThresholdData& tier = season->ThresholdsData[i];
    const ThresholdRewardEntity& reward = tier.ThresholdEntity.RewardEntity;
    if (const auto& picture = tier.PictureFor(season->Gender)) {
      icon.SetRewardSprites(picture->RewardSprite);
      if (std::holds_alternative<ThresholdOutfitRewardEntity>(reward))
        icon.SetAmountTexts(localization->GetTranslation(picture->RewardTitle));
    }
    if (const auto* things = std::get_if<ThresholdGenericRewardEntity>(&reward))
      icon.SetAmountTexts("x" + std::to_string(things->Quantity));
    else if (std::holds_alternative<ThresholdLootBoxRewardEntity>(reward))
      icon.SetAmountTexts("");
    const float way = static_cast<float>(season->ThresholdProgress) / std::max(season->ThresholdAmount, 1);
    icon.SetMeter(i < target ? 1 : i == target ? way : 0);
    icon.SetState(tier.ThresholdState);
    icon.EnableSkipButton(!season->IsClosed && i == target && !season->ProgressDone &&
                          tier.ThresholdState == ThresholdState::Unlocked);
  }
}

std::shared_ptr<Sprite> PrizeTrailView::GetIconSprite(int tier) const {
  return tier >= 0 && tier < static_cast<int>(icons.size()) ? icons[tier]->RewardSprite() : nullptr;
}

float PrizeTrailView::PlaceOf(int tier) const {
  const int known = std::clamp(tier, 0, static_cast<int>(icons.size()) - 1);
  return icons[known]->Owner().GetPlace().position.x;
}

void PrizeTrailView::GotoIcon(int tier) {
  if (icons.empty()) return;
  RebuildLayout(*prizeContentRoot);  // the tiers may be new
  const float middle = viewport->GetRect().Size().x / 2;
  prizeContentRoot->SetAnchoredPosition({middle - PlaceOf(tier), prizeContentRoot->GetPlace().position.y});
}

bool PrizeTrailView::IsIconInViewOrLeft(int tier) const {
  return icons.empty() || PlaceOf(tier) < viewport->GetRect().Size().x - prizeContentRoot->GetPlace().position.x;
}

}  // namespace lumora
