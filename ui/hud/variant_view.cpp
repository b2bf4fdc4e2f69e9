#include "ui/hud/variant_view.h"

#include "engine/assets/content_check.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "ui/hud/state_complete.h"

namespace lumora {

void HudVariantView::StateSerialized::Describe(Fields& fields) { fields("MainImage", MainImage); }

void HudVariantView::Describe(Fields& fields) {
  fields("animator", animator);
  fields("OnFadeComplete", OnFadeComplete);
  fields("OnStateChanged", OnStateChanged);
  fields("selectedArrow", selectedArrow);
  fields("statesConfig", statesConfig);
  fields("trophyIconGold", trophyIconGold);
  fields("trophyIconSilver", trophyIconSilver);
  fields.Operation("OnSelectedHandler", &HudVariantView::OnSelectedHandler);
  fields.Operation("Rebind", &HudVariantView::Rebind);
}

void HudVariantView::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "OnSelectedHandler");
  if (!TellsItsEnd(animator.Get(), "callout"))
    check.Refuse(*this, "its animator needs a state \"callout\" with an OnStateCompleteBehaviour");
}

void HudVariantView::Created() {
  for (auto* behaviour : animator->Behaviours<OnStateCompleteBehaviour>())
    Keep(behaviour->OnComplete.On([this](const StateInfo& left) {
      if (left.Is("callout")) OnFadeComplete.Fire();
    }));
}

void HudVariantView::Set(std::shared_ptr<HudVariantViewEntity> entity) {
  CachedEntity = std::move(entity);
  for (const StateSerialized& config : statesConfig) {
    config.MainImage->sprite = CachedEntity->Sprite;
    config.MainImage->SetEnabled(CachedEntity->Sprite != nullptr);
  }
  selectedArrow->SetActive(CachedEntity->VariantType == HudVariantType::Upgrade);
}

void HudVariantView::SetTrophy(TrophyStatus status) {
  trophyIconGold->SetActive(status == TrophyStatus::Silver);
  trophyIconSilver->SetActive(status == TrophyStatus::Bronze);
}

void HudVariantView::SetState(HudVariantState next) {
  if (std::exchange(state, next) != next)
    OnStateChanged.Fire(std::string(EnumNames<HudVariantState>[static_cast<int>(next)]));
}

void HudVariantView::OnSelectedHandler() {
  if (!IsFaded()) Call(OnSelected, *this);
}

void HudVariantDescription::Describe(Fields& fields) {
  fields("descriptionText", descriptionText);
  fields("tailLeft", tailLeft);
  fields("tailCenter", tailCenter);
  fields("tailRight", tailRight);
}

void HudVariantDescription::Set(const HudVariantViewEntity& entity, size_t index) {
  descriptionText->text = entity.Description;
  tailLeft->SetActive(index == 0);
  tailCenter->SetActive(index == 1);
  tailRight->SetActive(index == 2);
}

}  // namespace lumora
