/*
 * The work that a loading screen does while it covers the game. Each Execute() ends by firing its
 * completion event.
 */
#include "framework/loading/loading_commands.h"

#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/content/game_events/qv_game_events.h"

namespace lumora {

void WaitCompleteMusicFadeOut::Inject(Injector& needs) {
  needs(audioManager);
  needs(world);
}

Routine WaitCompleteMusicFadeOut::Execute() {
  // The clock is read once, so a fade-out first seen at second 10 is waited for until second 14.
  const double end = world->clock.now + MaxWaitTime;
  while (audioManager->GetState() == AudioManagerState::fadeOut && world->clock.now <= end) co_await NextFrame();
  co_await NextFrame();
  FireOnCompleteEvent();
}

void ApplyNews() {
  // The mutations are recalculated here only if ApplyLocalUpdates() returned false.
  if (!QVConfig::ApplyLocalUpdates(true)) QVConfig::RecalculateConfigMutations();
  QVGameEvents::ApplyLocalUpdates(true);
}

Routine ApplyConfigUpdatesCommand::Execute() {
  ApplyNews();
  FireOnCompleteEvent();
  co_return;
}

void CollectGarbageCommand::Inject(Injector& needs) { needs(world); }

Routine CollectGarbageCommand::Execute() {
  world->Use<Assets>().FreeUnused();
  FireOnCompleteEvent();
  co_return;
}

}  // namespace lumora
