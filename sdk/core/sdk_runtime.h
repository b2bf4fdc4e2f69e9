#pragma once
#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <typeindex>
#include <vector>

#include "base/guid.h"
#include "base/type_name.h"
#include "sdk/core/base_controller.h"
#include "sdk/core/logging/measure_controller.h"
#include "sdk/core/persistence/qv_path.h"
#include "sdk/core/persistence/saved_files.h"
#include "sdk/core/persistence/saved_states.h"
#include "sdk/core/runtime/behaviour_callbacks.h"
#include "sdk/core/runtime/global_routiner.h"
#include "sdk/core/runtime/main_thread_dispatcher.h"
#include "sdk/core/runtime/safe_callback.h"
#include "sdk/core/sdk_setup.h"
#include "sdk/core/time/independent_clock.h"
#include "sdk/core/time/time_utils.h"
#include "sdk/core/transport/transport_factory.h"

namespace lumora {

class ConfigController;
class World;

inline constexpr const char* SdkVersionText = "2.3.0";

// What all controllers of one SDK stand on, and their owner. Controllers are handed theirs; only the static facades ask
// for the current one, so that a test can run several devices side by side.
class SdkRuntime {
 public:
  // The world may end first, but must not step any more once this has ended.
  SdkRuntime(World& world, SdkSetup setup);
  ~SdkRuntime();  // waits for no server, saves nothing, and calls nobody back

  static SdkRuntime* Current();
  static SdkRuntime& Required();  // throws when the program has made no SDK
  void MakeCurrent();
  static bool IsInit();  // there is a current one, and it is initialised

  // --- what there is from the start
  World& world;
  const SdkSetup setup;
  Device& device;  // its key-value store is for the main thread only
  const QVPath paths;
  SavedFiles files;
  SavedStates states{*this};
  const Tools::TimeUtils timeUtils;
  Tools::MainThreadDispatcher dispatcher;
  BehaviourCallbacks behaviour;
  GlobalRoutiner routiner;
  IndependentClock clock;
  InternetConnectionChecker connection;
  TransportFactory transports;
  size_t activeDownloads = 0;
  std::function<double(const std::string& path)> downloadDelay;  // for tests: seconds before each goes out

  // --- how far the SDK has come
  void LoadSettings();
  bool HasSettings() const { return cachedSettings != nullptr; }
  const General::Settings& Settings() const;  // throws before they are loaded
  std::atomic<bool> isBuilding = false;       // on a worker: the frame and focus hooks keep still meanwhile
  std::atomic<bool> isInitialized = false, isLoginCompleted = false;  // the game is played now, perhaps offline
  bool IsEnding() const { return isEnding; }
  Guid LocalUserId() const { return localUserId ? localUserId() : Guid(); }  // empty without credentials
  std::function<Guid()> localUserId;
  Event<> OnInit, OnProfileUpdate;
  Event<bool> FocusChanged;  // the game's handlers, which hear of it before the controllers

  // --- the controllers: at most one of each class. They end in the reverse order of their completion.
  template <std::derived_from<BaseController> T, class... Args>
  T& Build(Args&&... arguments) {
    Reserve(typeid(T), TypeName<T>());
    const Measured timer(ShortTypeName<T>(), "()");
    return static_cast<T&>(Keep(std::make_unique<T>(*this, std::forward<Args>(arguments)...)));
  }
  template <class T>
  T* Find() {
    return static_cast<T*>(Find(typeid(T)));
  }
  template <class T>
  T& Get() {
    T* found = Find<T>();
    return found ? *found : throw std::logic_error(TypeName<T>() + " is not built.");
  }
  ConfigController* configController = nullptr;  // once it is built; reads are too many to search for it each time
  // The one T of this SDK, made at its first use: for what a facade keeps even before there are controllers.
  template <class T>
  T& Use() {
    return *static_cast<T*>(Use(typeid(T), [] { return std::shared_ptr<void>(std::make_shared<T>()); }));
  }

  // Both are false when something could not be written.
  bool SaveUnsaved() { return states.Save(); }
  bool Quit();  // tells the controllers that the program ends, and has them save
  // Between two frames, for who runs faster than network and disk: lets calls, downloads and workers finish, and those
  // that they start. False when some are still under way at the end of the patience.
  bool Settle(std::chrono::milliseconds patience = std::chrono::seconds(20));

 private:
  void Reserve(std::type_index type, const std::string& name);
  BaseController& Keep(std::unique_ptr<BaseController> controller);
  BaseController* Find(std::type_index type);
  void* Use(std::type_index type, std::shared_ptr<void> (*make)());
  void TellFocus(bool hasFocus);

  std::shared_ptr<const General::Settings> cachedSettings;
  std::mutex mutex;  // of the three lists
  std::vector<std::type_index> instances;
  std::vector<std::unique_ptr<BaseController>> controllers;
  std::vector<std::pair<std::type_index, std::shared_ptr<void>>> used;
  Subscription working, focusing;
  bool isEnding = false;
};

// For interfaces that ask for a shared pointer to something that the SDK keeps alive anyway.
template <class T>
std::shared_ptr<T> Unowned(T& kept) {
  return {std::shared_ptr<void>(), &kept};
}

}  // namespace lumora
