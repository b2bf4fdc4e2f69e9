#include "modules/lives/lives_manager.h"

#include <algorithm>
#include <chrono>
#include <string>

#include "base/zembla_logger.h"

namespace lumora {

void LivesManager::Inject(Injector& needs) {
  needs(configs);
  needs(signalBus);
  needs(profileManager);
  needs(timeManager);
  needs(notifications);
  needs(container);
}

std::shared_ptr<LivesConfigEntity> LivesManager::Config() {
  if (isOff) return nullptr;
  auto config = configs->Get();
  isOff = !config || config->MaxLives < 1 || config->TimeToGetNextLive < 1;
  if (!isOff) return config;
  if (config) ZemblaLogger::LogError("There are no lives: both values of lives_module_config must be above 0");
  return nullptr;
}

LivesPlayerProfileEntity& LivesManager::Saved(const LivesConfigEntity& config) {
  const auto profile = profileManager->GetOrEmpty<LivesPlayerProfile>();
  if (!profile->Lives) {
    profile->Lives.emplace().CurrentLives = config.MaxLives;
    profileManager->Save();
  }
  return *profile->Lives;
}

void LivesManager::CheckNewLives() {
  if (const auto config = Config()) AddNewLives(Saved(*config), *config);
}

void LivesManager::AddNewLives(LivesPlayerProfileEntity& saved, const LivesConfigEntity& config) {
  if (saved.CurrentLives >= config.MaxLives) return;
  const DateTime now = timeManager->GetCurrentTime();
  const std::chrono::seconds each(config.TimeToGetNextLive);
  if (saved.LastTimerStartedAt > now) {
    saved.LastTimerStartedAt = now;  // the clock was wrong then: nobody waits longer than for one life
  } else {
    if (now <= saved.LastTimerStartedAt + each) return;
    const int64_t gained = (now - saved.LastTimerStartedAt) / TimeSpan(each);
    saved.CurrentLives = static_cast<int>(std::min<int64_t>(saved.CurrentLives + gained, config.MaxLives));
    if (saved.CurrentLives < config.MaxLives) saved.LastTimerStartedAt = saved.LastTimerStartedAt + gained * each;
  }
  profileManager->Save();
  notifications->UpdateNotification(now, config);
  signalBus->Fire(OnLivesUpdatedSignal{});
}

bool LivesManager::TryToDecreaseLives() {
  const auto config = Config();
  if (!config) return true;
  LivesPlayerProfileEntity& saved = Saved(*config);
  AddNewLives(saved, *config);
  if (saved.CurrentLives < 1) {
    container->Get<ILivesViewManager>()->Open();
    return false;
  }
  const DateTime now = timeManager->GetCurrentTime();
  if (saved.CurrentLives == config->MaxLives) saved.LastTimerStartedAt = now;
  --saved.CurrentLives;
  notifications->UpdateNotification(now, *config);
  profileManager->Save();
  signalBus->Fire(OnLivesUpdatedSignal{});
  return true;
}

void LivesManager::IncreaseLives() {
  const auto config = Config();
  if (!config) return;
  LivesPlayerProfileEntity& saved = Saved(*config);
  if (saved.CurrentLives >= config->MaxLives) return;
  ++saved.CurrentLives;
  profileManager->Save();
  notifications->UpdateNotification(timeManager->GetCurrentTime(), *config);
  signalBus->Fire(OnLivesUpdatedSignal{});
}

std::optional<LivesViewEntity> LivesManager::GetState() {
  const auto config = Config();
  if (!config) return std::nullopt;
  const LivesPlayerProfileEntity& saved = Saved(*config);
  CheckNewLives();
  LivesViewEntity state{.Lives = saved.CurrentLives};
  if (state.Lives >= config->MaxLives) return state;
  const DateTime now = timeManager->GetCurrentTime();
  const DateTime next = saved.LastTimerStartedAt + std::chrono::seconds(config->TimeToGetNextLive);
  state.SecondsToNextLive = static_cast<float>(std::chrono::duration<double>(next - now).count());
  if (*state.SecondsToNextLive < 0)
    ZemblaLogger::LogError(
        "Invalid \"SecondsToNextLive\" value: \"{0}\". Current time: {1} ({2}). Time to next live: {3} ({4}). "
        "State.Lives: {5}. LivesConfig.MaxLives: {6}",
        {std::to_string(*state.SecondsToNextLive), now.IsoText(), KindOf(now), next.IsoText(), KindOf(next),
         std::to_string(state.Lives), std::to_string(config->MaxLives)});
  return state;
}

}  // namespace lumora
