#pragma once
#include <memory>
#include <string>

#include "base/event.h"
#include "framework/contracts/story.h"

namespace lumora {

class AssetsService;
class BubbleManager;
class CameraManager;
class ConfigService;
class EventDispatcherService;
class FactoryService;
class IPlayerProfileManager;
class ISerializationService;
class LocalAssetBundlesService;
class MapNavigationService;
class StateMachineManager;
class StorageService;
class UINavigationService;
class UpgradeService;
class WorldService;
struct InputService;
struct ILocalization;
struct TileAnimationService;

// How everything on a map reaches the scene's services. There is one for the whole game; every map scene fills it anew,
// so read a service when you need it. Each is null until its set has been made.
struct IServices : IStoryServices {
  std::shared_ptr<ConfigService> Config;
  std::shared_ptr<EventDispatcherService> Dispatcher;
  std::shared_ptr<StorageService> Storage;
  std::shared_ptr<ISerializationService> Serialization;
  std::shared_ptr<LocalAssetBundlesService> AssetBundles;
  std::shared_ptr<AssetsService> Assets;
  std::shared_ptr<WorldService> World;
  std::shared_ptr<MapNavigationService> MapNavigation;
  std::shared_ptr<TileAnimationService> TileAnimation;
  std::shared_ptr<lumora::StateMachineManager> StateMachineManager;
  std::shared_ptr<FactoryService> Factory;
  std::shared_ptr<lumora::UpgradeService> UpgradeService;
  std::shared_ptr<CameraManager> Camera;
  std::shared_ptr<InputService> Input;
  std::shared_ptr<ILocalization> Localization;
  std::shared_ptr<UINavigationService> UINavigation;
  std::shared_ptr<lumora::BubbleManager> BubbleManager;
  virtual std::shared_ptr<IPlayerProfileManager> PlayerProfile() const = 0;

  virtual std::string GetCurrentSceneName() const = 0;  // of the map; empty when there is none
  virtual int CurrentTimeSec() const = 0;               // since 1970
  virtual void CompleteInjection() = 0;                 // the world is built

  bool ReloadProcess = false;  // the scene starts again without being loaded

  // In the order of a scene's life.
  Event<IServices&> OnInitializationComplete, OnStoryInclude, OnInjectionComplete, OnPreReloded;
  Event<IServices* /*next, or null*/, IServices& /*old*/> OnDestroyed;
};

}  // namespace lumora
