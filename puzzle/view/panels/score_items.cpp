#include "puzzle/view/panels/score_items.h"

#include <numeric>

#include "engine/objects/world.h"
#include "engine/time/tween.h"

namespace lumora {
namespace {

void Pulse(const Ref<Text>& label) {
  constexpr double Half = 0.1;
  if (!label) return;
  Object& object = label->Owner();
  object.GetWorld().Use<Tweens>().Kill(object);
  object.GetWorld()
      .Use<Tweens>()
      .Timeline()
      .Append(tween::Scale(object, 1.1f, Half))
      .Append(tween::Scale(object, 1, Half));
}

}  // namespace

void ScoreItemBase::SetSprite(std::shared_ptr<Sprite> sprite) {
  if (image) image->sprite = std::move(sprite);
}

// --- the plain one

void ScoreItem::Describe(Fields& fields) {
  ScoreItemBase::Describe(fields);
  fields("amountFull", amountFull);
  fields("amountNotFull", amountNotFull);
}

void ScoreItem::Created() {
  if (amountNotFull) amountNotFull->Owner().SetActive(true);
  if (amountFull) amountFull->Owner().SetActive(false);
  animator = Owner().Get<Animator>();
}

void ScoreItem::SetCurrentScore(int score) {
  currentScore = score;
  const bool isFull = score >= targetScore;
  if (const Ref<Text>& label = isFull ? amountFull : amountNotFull)
    label->text = std::to_string(score) + " / " + std::to_string(targetScore);
  if (isFull && !std::exchange(targetComplete, true) && animator) animator->SetTrigger("Completed");
}

// --- counting down

void ScoreItemZudaDer::Describe(Fields& fields) {
  ScoreItemBase::Describe(fields);
  fields("amountLabel", amountLabel);
  fields("OnTargetCompleted", OnTargetCompleted);
  fields("OnTargetUpdated", OnTargetUpdated);
}

void ScoreItemZudaDer::SetCurrentScore(int score) {
  currentScore = score;
  const int rest = targetScore - score;
  if (amountLabel) amountLabel->text = rest > 0 ? std::to_string(rest) : "";
  (rest > 0 ? OnTargetUpdated : OnTargetCompleted).Fire();
}

void ScoreItemZudaDer::PrepareSetCurrentScore(int id, int score) {
  if (targetScore - currentScore - GetCountPreparedItems() > 0) prepared[id].push_back(score);
}

void ScoreItemZudaDer::ConfirmSetScore(int id) {
  const auto found = prepared.find(id);
  if (found == prepared.end()) return;
  const int score = found->second.front();
  found->second.erase(found->second.begin());
  if (found->second.empty()) prepared.erase(found);
  SetCurrentScore(currentScore + score);
}

int ScoreItemZudaDer::GetCountPreparedItems() const {
  int count = 0;
  for (const auto& [id, scores] : prepared) count += std::accumulate(scores.begin(), scores.end(), 0);
  return count;
}

// --- both amounts

void ScoreItemZudaDerWithTotalAndCurrent::Describe(Fields& fields) {
  ScoreItemBase::Describe(fields);
  fields("amountContainer", amountContainer);
  fields("checkMarkImage", checkMarkImage);
  fields("currentAmountLabel", currentAmountLabel);
  fields("totalAmountLabel", totalAmountLabel);
}

void ScoreItemZudaDerWithTotalAndCurrent::SetCurrentScore(int score) {
  currentScore = score;
  const bool isReached = score >= targetScore;
  if (currentAmountLabel) currentAmountLabel->text = std::to_string(score);
  if (amountContainer) amountContainer->SetActive(!isReached);
  if (checkMarkImage) {
    checkMarkImage->Owner().SetActive(isReached);
    checkMarkImage->SetEnabled(isReached);
  }
  Pulse(currentAmountLabel);
}

void ScoreItemZudaDerWithTotalAndCurrent::SetTargetScore(int target) {
  targetScore = target;
  if (totalAmountLabel) totalAmountLabel->text = std::to_string(target);
  Pulse(totalAmountLabel);
}

}  // namespace lumora
