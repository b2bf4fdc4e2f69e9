/*
 * Fills the popup of an event from its data and passes the player's choice on. Initialized writes
 * the texts and shows either the offer with its reward pictures or the notice that the event is
 * over. The play button then sends the level off as a start request and closes the popup.
 */
#include "modules/event_levels/event_level_views.h"

#include "base/text.h"
#include "engine/assets/content_check.h"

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
  fields("offer", offer);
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
  offer->SetActive(level != nullptr);
  isOver->SetActive(!level);
  // The reward is read from the level, so nothing below may run without one.
  if (!level) return;
  for (Object* picture : rewardIcons->GetReward(level->RewardId))
    picture->SetParent(rewardsContainer.Get(), Placement::Local);
}

void GameEventWithLevelsPopup::OnPlayButtonClick() {
  // Taking the level out of the data lets a second tap find null, so it fires no second request.
  const Level level = std::exchange(Data().LevelToOpen, nullptr);
  if (!level) return;
  signalBus->Fire(LevelStartRequestSignal{level});
  Close();
}

void GameEventWithLevelsPopup::CheckContent(ContentCheck& check) const {
  Popup::CheckContent(check);
  check.MustCall(*this, "OnPlayButtonClick");
  // Initialized uses these references without testing them, so content that lacks one is refused
  // here.
  if (!title || !description || !number || !rewardsContainer || !offer || !isOver)
    check.Refuse(*this, "its texts, the place of the rewards, the offer and what shows without one are needed");
}

}  // namespace lumora
