#include "modules/reward_screens/reward_content_view.h"

#include "engine/animation/rehearsal.h"
#include "engine/assets/content_check.h"
#include "engine/services/container.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "framework/contracts/views.h"

namespace lumora {

void RewardContentView::Describe(Fields& fields) {
  fields("rewardContentAnimator", rewardContentAnimator);
  fields("nameText", nameText);
  fields("amountText", amountText);
  fields("descriptionText", descriptionText);
  fields("descriptionRoot", descriptionRoot);
  fields("image", image);
}

void RewardContentView::Inject(Injector& needs) { needs(localization); }

void RewardContentView::CheckContent(ContentCheck& check) const {
  if (!nameText || !amountText || !descriptionText || !descriptionRoot || !image)
    check.Refuse(*this, "a text, the image or the descriptionRoot is missing");
  Rehearsal card(rewardContentAnimator);
  if (!card.Then({"TapToContinue"}).RestsIn("Move") || !card.RestsIn("Intro", 1) ||
      !card.Then({"End"}).RestsIn("Outro", 1))
    check.Refuse(
        *this,
        "\"TapToContinue\" must lead its animator to \"Move\" and on the second layer to \"Intro\", and \"End\" "
        "from there to \"Outro\"");
}

void RewardContentView::Fill(const ChestRewardEntity& reward) {
  image->sprite = reward.Sprite;
  nameText->text = localization->GetTranslation(reward.Name);
  amountText->text = "x" + std::to_string(reward.Amount);
  descriptionText->text = reward.Description.empty() ? "" : localization->GetTranslation(reward.Description);
  descriptionRoot->SetActive(!reward.Description.empty());
}

void RewardContentView::Spawn() {
  spawnAnimationIsActive = true;
  rewardContentAnimator->Rebind();
  rewardContentAnimator->SetTrigger("TapToContinue");
}

void RewardContentView::FinishSpawn() {
  if (!std::exchange(spawnAnimationIsActive, false)) return;
  rewardContentAnimator->Play("Move", 0, 1);
  rewardContentAnimator->Play("Intro", 1, 1);
}

void RewardContentView::Leave() {
  outroAnimationIsActive = true;
  rewardContentAnimator->SetTrigger("End");
}

bool RewardContentView::HasPlayed(AnimatorId state, int layer) const {
  const StateInfo info = rewardContentAnimator->State(layer);
  return info.Is(state) && info.time >= 1;
}

void RewardContentView::Update() {
  if (spawnAnimationIsActive && HasPlayed("Move", 0)) spawnAnimationIsActive = false;
  if (outroAnimationIsActive && HasPlayed("Outro", 1)) outroAnimationIsActive = false;
}

}  // namespace lumora
