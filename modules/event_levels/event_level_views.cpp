#include "modules/event_levels/event_level_views.h"

#include "base/text.h"
#include "engine/assets/content_check.h"
#include "framework/contracts/views.h"

namespace lumora {

void GameEventWithLevelsAvailableIcon::Describe(Fields& fields) {
  fields.Operation("OnClickHandle", &GameEventWithLevelsAvailableIcon::OnClickHandle);
}

void GameEventWithLevelsPopup::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("title", title);
  fields("description", description);
  fields("number", number);
  fields("rewardsContainer", rewardsContainer);
  fields("playButton", playButton);
  fields("isOver", isOver);
  fields.Operation("OnPlayButtonClick", &GameEventWithLevelsPopup::OnPlayButtonClick);
}

void GameEventWithLevelsPopup::Inject(Injector& needs) {
  needs(signalBus);
  needs(localization);
  needs(rewardIcons);
}

void GameEventWithLevelsPopup::Initialized() {
  const auto& [itsTitle, itsDescription, level, place, count] = Data();
  title->text = localization->GetTranslation(itsTitle);
  description->text = localization->GetTranslation(itsDescription);
  number->text =
      Compose(localization->GetTranslation("Level {0} of {1}"), {std::to_string(place), std::to_string(count)});
  number->Owner().SetActive(level != nullptr);
  playButton->SetActive(level != nullptr);
  if (isOver) isOver->SetActive(!level);
  if (!level) return;
  for (Object* picture : rewardIcons->GetReward(level->RewardId))
    picture->SetParent(rewardsContainer.Get(), Placement::Local);
}

void GameEventWithLevelsPopup::OnPlayButtonClick() {
  const Level level = std::exchange(Data().LevelToOpen, nullptr);
  if (!level) return;
  signalBus->Fire(LevelStartRequestSignal{level});
  Close();
}

void GameEventWithLevelsPopup::CheckContent(ContentCheck& check) const {
  Popup::CheckContent(check);
  check.MustCall(*this, "OnPlayButtonClick");
  if (!title || !description || !number || !rewardsContainer || !playButton)
    check.Refuse(*this, "the texts, the place of the rewards and the play button are needed");
}

}  // namespace lumora
