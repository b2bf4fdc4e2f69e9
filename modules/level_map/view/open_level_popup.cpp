#include "modules/level_map/view/open_level_popup.h"

#include "engine/assets/content_check.h"
#include "engine/objects/world.h"

namespace lumora {

void BaseOpenLevelPopup::Describe(Fields& fields) {
  PopupWith::Describe(fields);
  fields("levelLabel", levelLabel);
  fields("rewardsContainer", rewardsContainer);
  fields.Operation("Play", &BaseOpenLevelPopup::Play);
}

void BaseOpenLevelPopup::Inject(Injector& needs) {
  needs(signalBus);
  needs(rewardIcons);
}

void BaseOpenLevelPopup::Initialized() {
  isLeaving = false;
  levelLabel->text = std::to_string(Data().LevelConfigEntity->Index);
  if (!rewardsContainer) return;
  for (Object* icon : rewardIcons->GetReward(Data().RewardId)) icon->SetParent(rewardsContainer.Get());
}

void BaseOpenLevelPopup::Reset() {
  if (rewardsContainer) rewardsContainer->DestroyChildren();
}

void BaseOpenLevelPopup::Play() {
  if (std::exchange(isLeaving, true)) return;
  CloseBehindLoadingScreen(*signalBus);
  // Why it was refused is told by a popup that waits behind this one.
  const Subscription refused = signalBus->On<OnLevelStartRefusedSignal>([this](auto&) { Close(); });
  signalBus->Fire(LevelStartRequestSignal{Data().PlayableLevel});
}

void BaseOpenLevelPopup::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "Play");
  check.MustCall(*this, "Close");
}

}  // namespace lumora
