#include "sdk/core/sdk_runtime.h"

#include <algorithm>

#include "base/log.h"
#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "sdk/core/settings/settings.h"

namespace lumora {
namespace {
std::atomic<SdkRuntime*> currentRuntime = nullptr;
}

SdkRuntime::SdkRuntime(World& world, SdkSetup given)
    : world(world),
      setup(std::move(given)),
      device(setup.device),
      paths(device.persistentData),
      files(paths.PersistentDataPath, paths.User.UnfinishedSave, setup.aroundWrite),
      timeUtils{device.LocalNow().UtcOffset()},
      routiner(*this),
      clock(device),
      transports(*this) {
  // Last of all, so that what the game changes in one frame is saved together, also if something is sent before.
  working = world.On(Phase::End, [this] {
    log::Guarded([this] { dispatcher.Drain(); });
    const auto delta = static_cast<float>(this->world.clock.delta);
    if (!isBuilding) behaviour.InternalUpdate(delta, clock.ReliableUtcTime());
    routiner.Step();
    if (!isBuilding) states.EndFrame(delta);
  });
  focusing = world.focusChanged.On([this](bool hasFocus) { TellFocus(hasFocus); });
  MakeCurrent();
}

SdkRuntime::~SdkRuntime() {
  isEnding = true;
  dispatcher.Close();
  transports.DropRequests();
  while (!controllers.empty()) {
    const auto last = std::move(controllers.back());
    controllers.pop_back();
  }
  used.clear();
  dispatcher.Close();  // for what the network's threads have queued meanwhile
  if (currentRuntime == this) currentRuntime = nullptr;
}

SdkRuntime* SdkRuntime::Current() { return currentRuntime; }
SdkRuntime& SdkRuntime::Required() { return Current() ? *Current() : throw std::logic_error("QVHelper not found!"); }
void SdkRuntime::MakeCurrent() { currentRuntime = this; }
bool SdkRuntime::IsInit() { return Current() && Current()->isInitialized; }

void SdkRuntime::LoadSettings() {
  cachedSettings = setup.settings;
  if (!cachedSettings) cachedSettings = world.Use<Assets>().Load<General::Settings>("QVSettings");
  if (Settings().AppId().IsEmpty()) throw std::runtime_error("App ID is empty.");
  if (!setup.monitoringPasswordHash) return;
  const auto changed = std::make_shared<General::Settings>(*cachedSettings);
  changed->Debug.AllowMonitoringWithQvLiveDefine = true;
  changed->Debug.MonitoringProdPasswordHash = *setup.monitoringPasswordHash;
  cachedSettings = changed;
}

const General::Settings& SdkRuntime::Settings() const {
  return cachedSettings ? *cachedSettings : throw std::runtime_error("Settings asset not found.");
}

void SdkRuntime::Reserve(std::type_index type, const std::string& name) {
  const std::lock_guard lock(mutex);
  if (std::ranges::count(instances, type))
    throw BaseController::SingletonException("Instance of " + name + " already exist.");
  instances.push_back(type);
}

BaseController& SdkRuntime::Keep(std::unique_ptr<BaseController> controller) {
  const std::lock_guard lock(mutex);
  return *controllers.emplace_back(std::move(controller));
}

BaseController* SdkRuntime::Find(std::type_index type) {
  const std::lock_guard lock(mutex);
  for (const auto& controller : controllers)
    if (const BaseController& one = *controller; type == typeid(one)) return controller.get();
  return nullptr;
}

void* SdkRuntime::Use(std::type_index type, std::shared_ptr<void> (*make)()) {
  const std::lock_guard lock(mutex);
  for (const auto& [itsType, thing] : used)
    if (itsType == type) return thing.get();
  return used.emplace_back(type, make()).second.get();
}

void SdkRuntime::TellFocus(bool hasFocus) {
  SafeCallback::Fire(FocusChanged, hasFocus);
  if (isBuilding) return;
  SafeCallback::Fire(behaviour.PreFocusChanged, hasFocus);
  SafeCallback::Fire(behaviour.FocusChanged, hasFocus);
  if (!hasFocus) SaveUnsaved();
}

bool SdkRuntime::Quit() {
  if (isBuilding) return true;
  SafeCallback::Fire(behaviour.ApplicationQuit);
  return SaveUnsaved();
}

bool SdkRuntime::Settle(std::chrono::milliseconds patience) {
  const auto end = std::chrono::steady_clock::now() + patience;
  while (dispatcher.HasWork() || transports.ActiveRequests() > 0 || activeDownloads > 0) {
    if (!dispatcher.WaitForAction(end)) return false;
    log::Guarded([this] { dispatcher.Drain(); });
  }
  files.BringHome();
  return true;
}

}  // namespace lumora
