#include "game/game.h"

#include <malloc.h>

#include <stdexcept>
#include <utility>

#include "base/log.h"
#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/device/device.h"
#include "engine/device/notification_service.h"
#include "engine/draw/texture.h"
#include "engine/objects/scenes.h"
#include "framework/module_frame/install_modules.h"
#include "framework/module_frame/main_installer.h"
#include "game/back_ends/http_social_network.h"
#include "game/back_ends/http_web.h"
#include "game/profiles.h"
#include "sdk/economy/store/local_store.h"

namespace lumora {

Game::Game(GameSetup setup) {
  // Unpacked pictures come and go. Each goes back to the system at once: the holes that they leave otherwise fill
  // slowly, and the process grows by the hour.
  mallopt(M_MMAP_THRESHOLD, 1 << 20);
  // What frames need for a moment stays: to have it cleared anew by the system takes longer than the work itself.
  mallopt(M_TRIM_THRESHOLD, 8 << 20);
  Device& device = Device::Current();
  Assets& assets = world.Use<Assets>();
  AddEngineContent(assets);
  AddClasses(setup.modules, assets.classes);
  if (!OpenContent(world, device.shippedFiles)) throw std::runtime_error("The game's content is missing or broken");
  if (setup.window) OpenWindow(setup);
  const auto profile = LoadProfile(assets, setup.profile, setup.modules);

  device.web = ConnectWeb(world);
  device.socialNetwork = ConnectSocialNetwork(world, setup.backend);
  sdk = std::make_unique<ApiController>(world, SdkSetup{.backend = setup.backend,
                                                        .config = setup.config,
                                                        .aroundWrite = setup.aroundWrite,
                                                        .monitoringPasswordHash = setup.monitoringPasswordHash,
                                                        .appStore = std::make_shared<LocalStore>(device)});
  MainInstaller::Install(world, std::move(setup.modules), profile);
  if (!setup.firstScene.empty()) world.Use<Scenes>().Load(setup.firstScene);
  savingWhenLeft = world.focusChanged.On([](bool focused) {
    if (focused) return;
    Device::Current().store->Save();  // a phone may end the game at any time from now on
    Device::Current().notifications->Save();
  });
  postingNotifications = world.On(Phase::End, [] { Device::Current().notifications->Save(); });
}

// Before all that can wait. Until the first scene is there, the window shows what will be behind it.
void Game::OpenWindow(const GameSetup& setup) {
  Assets& assets = world.Use<Assets>();
  const bool usesThreads = std::exchange(assets.usesThreads, true);
  assets.Resources().Prepare("scenes/" + setup.firstScene, [] {});  // meanwhile
  window = std::make_unique<Window>(world, *setup.window);
  world.RunPosted();
  const auto background = setup.window->screen ? nullptr : assets.Load<Sprite>("art/background");
  if (background && background->IsDrawable()) window->Cover(*background->texture);
  assets.usesThreads = usesThreads;
}

Game::~Game() {
  Device::Current().web = nullptr;
  Device::Current().socialNetwork = std::make_shared<SocialNetwork>();
}

Game::End::~End() {
  if (const auto call = std::exchange(Device::Current().whenGameHasEnded, nullptr)) log::Guarded(call);
}

bool Game::Quit() {
  world.Quit();
  Device::Current().store->Save();
  Device::Current().notifications->Save();
  return sdk->Quit();
}

}  // namespace lumora
