#include "puzzle/view/panels/hud.h"

#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/text.h"
#include "puzzle/core/turn/quest_target.h"
#include "puzzle/view/board/template_needs.h"
#include "puzzle/view/board/view_factory.h"

namespace lumora {

// --- goals

void ScoresPanel::Describe(Fields& fields) {
  fields("originalItemSceneObject", originalItemSceneObject);
  fields("separator", separator);
}

void ScoresPanel::Created() {
  if (originalItemSceneObject) originalItemSceneObject->SetActive(false);
}

void ScoresPanel::Init(const std::vector<const puzzle::GameBoardCollectableTarget*>& targets, ViewFactory& factory) {
  ClearItems();
  for (const puzzle::GameBoardCollectableTarget* target : targets) {
    if (factory.CanConstructForCoreClass(*target)) {
      factory.Construct(*target, *this);
    } else {
      ZemblaLogger::LogError("Can't find builders fot type: " + std::string(target->FullName()));
    }
    if (!separator || target == targets.back()) continue;
    Object& between = GetWorld().Clone(*separator, &Owner());
    between.SetActive(true);
    separators.push_back(between);
  }
}

void ScoresPanel::ClearItems() {
  for (const auto& [item, target] : scoreItems)
    if (item) GetWorld().Destroy(item->GetSceneObject());
  for (const Ref<Object>& between : separators)
    if (between) GetWorld().Destroy(*between);
  scoreItems.clear();
  separators.clear();
}

IScoreItem& ScoresPanel::CloneScoreItemTemplate(const puzzle::GameBoardCollectableTarget& target) {
  Object& copy = GetWorld().Clone(*originalItemSceneObject, &Owner());
  copy.SetActive(true);
  IScoreItem& item = *copy.Get<IScoreItem>();
  scoreItems.emplace_back(item, &target);
  return item;
}

IScoreItem* ScoresPanel::GetScoreItemByTarget(const puzzle::GameBoardCollectableTarget* target) const {
  for (const auto& [item, itsTarget] : scoreItems)
    if (itsTarget == target) return item.Get();
  return nullptr;
}

IScoreItem* ScoresPanel::GetScoreItemByType(std::string_view fullName) const {
  for (const auto& [item, target] : scoreItems)
    if (target->FullName() == fullName) return item.Get();
  return nullptr;
}

// --- level number

void LevelLabel::Describe(Fields& fields) { fields("label", label); }

void LevelLabel::SetLevelId(int id) {
  if (label) label->text = std::to_string(id);
}

void LevelCaption::Describe(Fields& fields) { fields("levelCaption", levelCaption); }
void LevelCaption::SetLevelNumber(int number) { levelCaption->text = "Level " + std::to_string(number); }

// --- moves

void MovesCounter::Describe(Fields& fields) { fields("movesText", movesText); }

void MovesCounter::SetMovesAmount(int newMovesAmount, bool /*disableAnimation*/) {
  if (newMovesAmount == movesAmount) return;
  movesAmount = newMovesAmount;
  if (movesText) movesText->text = std::to_string(movesAmount);
}
Object* MovesCounter::MovesTextTransform() const { return movesText ? &movesText->Owner() : nullptr; }

// --- the boosters of the star meter

void SuperGlintButton::Init(std::function<void()> click) {
  if (Button* button = Owner().InChildren<Button>(Include::Inactive)) clicks = button->onClick.On(std::move(click));
}
void SuperGlintButton::TurnCheckMark(bool on) {
  if (checkMark) checkMark->SetActive(on);
}

void SuperGlintButton::Spend() {
  auto& whole = Owner().GetOrAdd<CanvasGroup>();
  whole.interactable = false;
  tween::Fade(whole, 0.4f, 0.3);
}
void SuperGlintButton::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Field("checkMark", bool(checkMark));
}

void BoostsButtons::Describe(Fields& fields) {
  fields("arrow", SuperGlintArrowButton);
  fields("bomb", SuperGlintBombButton);
  fields("star", SuperGlintStarButton);
  fields("volley", SuperGlintVolleyButton);
}

// --- frames

void FPSCounter::Update() {
  maxElapsedSeconds = std::max(maxElapsedSeconds, static_cast<float>(GetWorld().clock.realDelta));
}

void FPSCounter::StartFPSCounter() {
  maxElapsedSeconds = 0;
  framesStart = GetWorld().clock.frame;
  timeStart = GetWorld().clock.now;
}

void FPSCounter::StopFPSCounter() {
  framesFinal = GetWorld().clock.frame;
  timeFinal = GetWorld().clock.now;
}

double FPSCounter::AvgFPS() const {
  return timeFinal > timeStart ? static_cast<double>(framesFinal - framesStart) / (timeFinal - timeStart) : 0;
}
double FPSCounter::MinFPS() const { return maxElapsedSeconds > 0 ? 1 / maxElapsedSeconds : 0; }

}  // namespace lumora
