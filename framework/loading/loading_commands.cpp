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
  const double end = world->clock.now + MaxWaitTime;
  while (audioManager->GetState() == AudioManagerState::fadeOut && world->clock.now <= end) co_await NextFrame();
  co_await NextFrame();
  FireOnCompleteEvent();
}

Routine ApplyConfigUpdatesCommand::Execute() {
  if (!QVConfig::ApplyLocalUpdates(true)) QVConfig::RecalculateConfigMutations();
  QVGameEvents::ApplyLocalUpdates(true);
  FireOnCompleteEvent();
  co_return;
}

void CollectGarbageCommand::Inject(Injector& needs) { needs(world); }

Routine CollectGarbageCommand::Execute() {
  world->Use<Assets>().FreeUnused();
  FireOnCompleteEvent();
  co_return;
}

namespace {
// An empty text counts as none.
void TakeName(Injector& needs, std::string& name, const char* id) {
  std::string bound;
  needs.Optional(bound, id);
  if (!bound.empty()) name = std::move(bound);
}
}  // namespace

void LoadingInstallScriptableObjectCommand::Inject(Injector& needs) {
  BaseInstallScriptableObjectCommand::Inject(needs);
  TakeName(needs, name, "loading_installer_name");
  TakeName(needs, bundle, "loading_module_asset_bundle_path");
}

void LoadingScreensConfigInstallScriptableObjectCommand::Inject(Injector& needs) {
  BaseInstallScriptableObjectCommand::Inject(needs);
  name = "PreloaderScreensConfig";
  TakeName(needs, name, "loading_screens_installer_name");
  TakeName(needs, bundle, "loading_screens_module_asset_bundle_path");
}

}  // namespace lumora
