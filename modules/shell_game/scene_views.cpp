/*
 * Frames the scene, lets the host and the sounds answer to the game, and offers three helpers for
 * trying it out. Most of these components are given the game or its parts by injection, subscribe
 * to events in Created or Start, and from then on only react. The camera stands apart: it
 * registers itself for others to find and fits its view anew in LateUpdate.
 */
#include "modules/shell_game/scene_views.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "engine/objects/world.h"

namespace lumora::shell_game {

// --- camera

static Ref<MainCamera> mainCamera;
MainCamera* MainCamera::Instance() { return mainCamera.Get(); }

void MainCamera::Describe(Fields& fields) {
  fields("camera", camera);
  fields("sight", sight);
}

// Without a camera it does not register, so Instance stays as it was.
void MainCamera::Created() {
  if (mainCamera) log::Error("Created second instance of camera!");
  if (!camera) return log::Error("Camera is not selected!");
  mainCamera = *this;
  Fit();
}

// The size is half the visible height. A sight of 10.8 by 19.2 at an aspect of 0.5 needs a height
// of 10.8 / 0.5 = 21.6, more than 19.2, so the size is 10.8. At 0.75 the height decides, and it is
// 9.6.
void MainCamera::Fit() {
  if (camera) camera->orthographicSize = std::max(sight.y, sight.x / camera->Aspect()) / 2;
}

// --- host and sounds

void CharacterHolder::Inject(Injector& needs) {
  needs(game);
  needs(settings);
}

void CharacterHolder::Start() {
  Object& character = GetWorld().Clone(settings->CharTemplate->Top(), &Owner());
  character.SetLocalRotation({});
  character.SetLocalScale({1, 1, 1});
  // The animator is held by a Ref and tested at each call, as the host may have none or be gone by
  // then.
  Keep(game->ChestClickedAnimationFinished.On([animator = Ref(character.InChildren<Animator>())](IChest& chest) {
    if (animator) animator->SetTrigger(chest.HasReward() ? "select_chest_with_reward" : "select_empty_chest");
  }));
}

void ShellGameSounds::Describe(Fields& fields) {
  fields("lids", lids);
  fields("swap", swap);
}

void ShellGameSounds::Inject(Injector& needs) {
  needs(rewardsManager);
  needs(shuffler);
  needs(audioManager);
}

void ShellGameSounds::Created() {
  Keep(rewardsManager->LidsMoved.On([this] { audioManager->PlaySound(lids); }));
  Keep(shuffler->SwapStarted.On([this] { audioManager->PlaySound(swap); }));
}

// --- for those who work on the game

void RestartButton::Created() {
  Keep(button->onClick.On([this] { game->Restart(); }));
}

void DebugInfo::Created() {
  if (!text) return log::Error("text is null");
  for (Event<>* change : {&game->LivesCountChanged, &game->RewardsCountChanged, &game->StateChanged})
    Keep(change->On([this] { ShowInfo(); }));
  ShowInfo();
}

void DebugInfo::ShowInfo() {
  const auto number = [](int value) { return std::to_string(value); };
  text->text = Compose("Lives: {0}/{1}", {number(game->LivesCount()), number(game->LivesCountMax())}) +
               Compose("{0}Rewards: {1}/{2}", {"\n", number(game->RewardsCount()), number(game->RewardsCountMax())}) +
               Compose("{0}State: {1}", {"\n", std::string(EnumNames<State>[static_cast<size_t>(game->State())])});
}

void GameFinishView::Describe(Fields& fields) {
  fields("VictoryContainer", victoryContainer);
  fields("FailureContainer", failureContainer);
  fields("ConfirmButton", confirmButton);
}

void GameFinishView::Created() {
  Keep(game->Restarted.On([this] { Hide(); }));
  Keep(confirmButton->onClick.On([this] {
    // Clicks within a second of Show do nothing, so a tap already on its way cannot end the game.
    if (GetWorld().clock.now > shownAt + CLICK_PREVENTION_DELAY) game->Finish();
  }));
}

void GameFinishView::Show() {
  confirmButton->Owner().SetActive(true);
  victoryContainer->SetActive(game->HasWon());
  failureContainer->SetActive(!game->HasWon());
  shownAt = GetWorld().clock.now;
}

void GameFinishView::Hide() {
  for (Object* part : {&confirmButton->Owner(), victoryContainer.Get(), failureContainer.Get()}) part->SetActive(false);
}

}  // namespace lumora::shell_game
