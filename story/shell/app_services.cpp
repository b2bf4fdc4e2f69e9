#include "story/shell/app_services.h"

#include <stdexcept>

#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/services.h"
#include "story/groundwork/config_service.h"
#include "story/groundwork/event_dispatcher.h"
#include "story/groundwork/serialization.h"
#include "story/groundwork/state_machine_manager.h"
#include "story/groundwork/story_assets.h"
#include "story/groundwork/utilities/helpers.h"
#include "story/map/camera/camera_manager.h"
#include "story/map/camera/game_input.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/factory_service.h"
#include "story/map/objects/views/tile_animation.h"
#include "story/map/people/npc_view.h"
#include "story/map/people/npc_view_creator.h"
#include "story/map/storage/storage_service.h"
#include "story/map/upgrade_service.h"
#include "story/map/world_service.h"
#include "story/shell/entry_point.h"
#include "story/story_modules.h"
#include "story/ui/panels/ui_navigation.h"
#include "story/ui/speech/bubble_manager.h"
#include "story/ui/views/localization.h"

namespace lumora {

void AppServices::Inject(Injector& needs) { needs(module); }

Container& AppServices::Module() const {
  if (!module) throw std::logic_error("An editor's services have no game around them");
  return *module;
}

lumora::World& AppServices::Engine() const { return module ? *module->Get<lumora::World>() : entryPoint->GetWorld(); }

std::shared_ptr<IPlayerProfileManager> AppServices::PlayerProfile() const {
  return Module().Get<IPlayerProfileManager>();
}

std::string AppServices::GetCurrentSceneName() const { return entryPoint ? entryPoint->Owner().GetScene().name : ""; }

int AppServices::CurrentTimeSec() const {
  if (!module) return Utils::TimeUtils::CurrentTimeSec();
  return static_cast<int>(module->Get<ITimeManager>()->GetCurrentTime().UnixSeconds());
}

// --- the sets

void AppServices::InitializeConfigService() {
  Config = std::make_shared<ConfigService>(Engine().Use<lumora::Assets>());
}

void AppServices::MakeMapServices() {
  World = std::make_shared<WorldService>();
  MapNavigation = std::make_shared<MapNavigationService>(World);
  Dispatcher = std::make_shared<EventDispatcherService>();
  Factory = std::make_shared<FactoryService>();
  Factory->SetCreator<NpcView>(std::make_shared<NpcViewCreator>());
  TileAnimation = std::make_shared<TileAnimationService>();
  Input = std::make_shared<InputService>();
}

void AppServices::MakeSceneServices() {
  Localization = std::make_shared<LocalizationService>();
  Serialization = std::make_shared<JsonSerializationService>();
  StateMachineManager = std::make_shared<lumora::StateMachineManager>();
  MakeMapServices();
}

void AppServices::InitializeGameServices() {
  MakeSceneServices();
  Camera = std::make_shared<CameraManager>(Engine(), MapNavigation);
  AssetBundles = std::make_shared<LocalAssetBundlesService>(Config ? Config->gameConfig.get() : nullptr, module.get());
  Assets = std::make_shared<AssetsService>(Engine().Use<lumora::Assets>(), AssetBundles);
  Storage = std::make_shared<StorageService>(Engine(), PlayerProfile(), Assets, Serialization);
  OnInitializationComplete.Fire(*this);
}

void AppServices::ReloadGameServices() {
  ReloadProcess = false;
  MakeMapServices();
  Camera = std::make_shared<CameraManager>(Engine(), MapNavigation);
  OnInitializationComplete.Fire(*this);
}

void AppServices::InitializeEditorServices() {
  MakeSceneServices();
  Storage = std::make_shared<StorageService>(Engine(), nullptr, nullptr, Serialization);
  OnInitializationComplete.Fire(*this);
}

void AppServices::SetupUpgradeMissionView() {
  if (const auto views = Module().Find<Container>(StoryUiContainer)) {
    UINavigation = std::make_shared<UINavigationService>(module, ViewServices{Localization, Config});
    BubbleManager = std::make_shared<lumora::BubbleManager>(ViewServices{Localization, Config});
    views->Inject(*BubbleManager);
    panelsOpening = UINavigation->OnPanelOpen.On([this](Object& panel) { BubbleManager->OnPanelOpenHandler(panel); });
  }
  UpgradeService = std::make_shared<lumora::UpgradeService>(*this, module->Get<SignalBus>());
  OnStoryInclude.Fire(*this);
}

void AppServices::CompleteInjection() {
  IsInitialized = true;
  OnInjectionComplete.Fire(*this);
}

// --- while the scene lives

void AppServices::Update() {
  if (const auto machines = StateMachineManager) machines->Update();
}

void AppServices::Reload() {
  auto* const scene = dynamic_cast<EntryPoint*>(entryPoint.Get());
  if (!scene || !World) return;
  ReloadProcess = true;
  OnPreReloded.Fire(*this);
  if (UINavigation) UINavigation->CloseAll();
  for (const auto& [id, person] : decltype(World->players)(World->players)) {
    if (person) World->UnregisterPlayer(*person);
    Factory->Destroy(person.Get());
  }
  scene->Reload();
}

void AppServices::Clear() {
  if (StateMachineManager) StateMachineManager->Clear();
}

void AppServices::Destroy(IServices* next) {
  Clear();
  OnDestroyed.Fire(next, *this);
}

}  // namespace lumora
