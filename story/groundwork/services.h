#pragma once
#include <memory>
#include <stdexcept>
#include <string>
#include <utility>

#include "base/event.h"
#include "base/type_name.h"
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

// Reads as empty until the map has made it, and throws std::logic_error when it is used so.
template <class T>
class SceneService : public std::shared_ptr<T> {
 public:
  SceneService() = default;
  template <class Made>
  SceneService(std::shared_ptr<Made> made) : std::shared_ptr<T>(std::move(made)) {}

  T* operator->() const { return &**this; }
  T& operator*() const {
    if (!*this) throw std::logic_error("This map has no " + TypeName<T>());
    return *this->get();
  }
};

// How everything on a map reaches the services of its scene. There is one for the whole game; every map scene fills it
// anew, so read a service when you need it. What is no part of a map takes its services from its container instead.
struct IServices : IStoryServices {
  // --- the map
  SceneService<WorldService> World;                               // all that lives there, by id
  SceneService<MapNavigationService> MapNavigation;               // the same by cell and floor; from cells to places
  SceneService<EventDispatcherService> Dispatcher;                // news within the map
  SceneService<FactoryService> Factory;                           // makes people
  SceneService<lumora::StateMachineManager> StateMachineManager;  // steps all that moves by itself
  SceneService<TileAnimationService> TileAnimation;
  SceneService<InputService> Input;  // whether the map listens to the player

  // --- what it is made of and saved as
  SceneService<ConfigService> Config;
  SceneService<StorageService> Storage;
  SceneService<ISerializationService> Serialization;
  SceneService<ILocalization> Localization;

  // --- only in the game, not in an editor
  SceneService<CameraManager> Camera;
  SceneService<LocalAssetBundlesService> AssetBundles;
  SceneService<AssetsService> Assets;
  SceneService<lumora::UpgradeService> UpgradeService;  // the choice of a look

  // --- only with the module of the story's user interface
  SceneService<UINavigationService> UINavigation;     // its panels
  SceneService<lumora::BubbleManager> BubbleManager;  // what people say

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
