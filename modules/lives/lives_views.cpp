#include "modules/lives/lives_views.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "engine/assets/content_check.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

void WriteTwoDigits(Text& label, std::optional<int>& last, int value) {
  if (std::exchange(last, value) != value) label.text = (value < 10 ? "0" : "") + std::to_string(value);
}

}  // namespace

// --- timer

void TimerView::Describe(Fields& fields) {
  fields("minutesText", minutesText);
  fields("secondsText", secondsText);
}

void TimerView::UpdateTime(float seconds) {
  const int left = static_cast<int>(std::ceil(std::fmod(seconds, 60.f)));
  WriteTwoDigits(*secondsText, lastSeconds, left % 60);
  WriteTwoDigits(*minutesText, lastMinutes, static_cast<int>(seconds / 60) + left / 60);
}

// --- lives

void LivesContainerView::Describe(Fields& fields) {
  fields("livesTimer", livesTimer);
  fields("fullText", fullText);
  fields("currentLivesCount", currentLivesCount);
}

void LivesContainerView::SetState(const LivesViewEntity& newState) {
  state = newState;
  timePassed = 0;
  Refresh();
}

void LivesContainerView::Update() {
  timePassed += static_cast<float>(GetWorld().clock.realDelta);
  Refresh();
}

void LivesContainerView::Refresh() {
  if (std::exchange(currentLives, state.Lives) != state.Lives) currentLivesCount->text = std::to_string(state.Lives);
  const bool full = !state.SecondsToNextLive;
  if (!std::exchange(isInitialized, true) || isFull != full) {
    isFull = full;
    fullText->SetActive(full);
    livesTimer->Owner().SetActive(!full);
  }
  if (full) return;
  const float rest = std::max(*state.SecondsToNextLive - timePassed, 0.f);
  livesTimer->UpdateTime(rest);
  if (rest <= std::numeric_limits<float>::denorm_min()) OnTimerComplete.Fire();
}

// --- after a lost level

void LivesLeftView::Describe(Fields& fields) {
  fields("count", count);
  fields("again", again);
  fields("rest", rest);
}

void LivesLeftView::CheckContent(ContentCheck& check) const {
  if (!count || !again || !rest) check.Refuse(*this, "its count is missing, or what shows with or without a life");
}

void LivesLeftView::Update() {
  if (rest->IsActive()) Refresh();
}

void LivesLeftView::Refresh() {
  const auto state = lives ? lives->GetState() : std::nullopt;
  const bool isAnyLeft = !state || state->Lives > 0;
  count->text = state ? std::to_string(state->Lives) : "";
  again->SetActive(isAnyLeft);
  rest->SetActive(!isAnyLeft);
}

// --- popup

void NotEnoughLivesPopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("lives", lives);
}

void NotEnoughLivesPopupView::Open() {
  Popup::Open();
  Keep(lives->OnTimerComplete.On([this] { CloseOnceThereAreLives(); }));
  Refresh();
}

void NotEnoughLivesPopupView::Focus(bool focused) {
  if (focused) Refresh();
}

void NotEnoughLivesPopupView::Refresh() {
  CloseOnceThereAreLives();
  if (const auto state = Data().GetState()) lives->SetState(*state);
}

void NotEnoughLivesPopupView::CloseOnceThereAreLives() {
  const auto state = Data().GetState();
  if (!state || state->Lives > 0) Close();
}

}  // namespace lumora
