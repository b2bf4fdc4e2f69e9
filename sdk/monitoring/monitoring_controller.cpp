#include "sdk/monitoring/monitoring_controller.h"

#include <algorithm>
#include <iterator>

#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "sdk/content/config/qv_config_group.h"
#include "sdk/content/game_events/game_events_controller.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/settings/settings.h"
#include "sdk/monitoring/window/monitoring_display.h"
#include "sdk/monitoring/window/monitoring_login.h"
#include "sdk/session/analytics/later_events.h"
#include "sdk/session/analytics/traits_controller.h"

namespace lumora {
namespace {

// On the persistent scene. Null when the template is missing.
template <class Window>
Window* MakeWindow(World& world, const char* name, const char* complaint) {
  const auto source = world.Use<Assets>().Load<Template>(name);
  if (!source) {
    QVDebug::AppFlow.LogError(complaint);
    return nullptr;
  }
  Object& made = world.Clone(source->Top());
  world.MoveToScene(made, world.PersistentScene());
  return made.Get<Window>();
}

void AddLeaves(const ConfigTree& tree, const GroupPaths& group, QVMonitoring::ConfigValues& toFill) {
  for (const std::string& path : group.FlattenedChilds) {
    const RuntimeConfigNode* node = tree.TryGetRuntimeNode(path);
    const RuntimeConfigGroup* deeper = node ? node->As<RuntimeConfigGroup>() : nullptr;
    if (deeper) {
      AddLeaves(tree, **deeper, toFill);
    } else {
      toFill[path] = MonitoringController::GetConfigValue(tree, path);
    }
  }
}

}  // namespace

MonitoringController::MonitoringController(SdkRuntime& sdk)
    : ControllerWithSave(sdk, {sdk.paths.User.MonitoringState}) {
  Load();
}

// --- the window

bool MonitoringController::IsMonitoringWindowOpened() const { return display && display->IsOpened(); }

void MonitoringController::OpenMonitoringWindow() {
  if (!QVMonitoring::IsMonitoringWindowAllowed() || IsMonitoringWindowOpened()) return;
  State.IsLogined ? ShowMonitoringDisplayWindow() : AskForPassword();
}

void MonitoringController::AskForPassword() {
  if (login) return;
  login = MakeWindow<MonitoringLogin>(sdk.world, "LoginMonitoring",
                                      "MonitoringController:: Can't find monitoring login template!");
  if (!login) return;
  login->Initialize(sdk.Settings().Debug, [this] {
    QVMonitoring::AllowLoggingOnStart();
    QVMonitoring::AllowMeasuringOnStart();
    State.IsLogined = true;
    Flush();
    ShowMonitoringDisplayWindow();
  });
}

void MonitoringController::ShowMonitoringDisplayWindow() {
  if (!display) {
    display = MakeWindow<MonitoringDisplay>(sdk.world, "CanvasMonitoring",
                                            "MonitoringController:: Can't find monitoring display template!");
    if (!display) return;
    display->Initialize(sdk);
  }
  QVMonitoring::AllowMeasuringOnStart();
  display->Open();
}

void MonitoringController::Logout() {
  State.IsLogined = false;
  Flush();
}

// --- what it reads

TraitMap MonitoringController::GetAllTraits() const {
  const auto& traits = sdk.Get<TraitsController>();
  TraitMap all = traits.GetUserTraits();
  for (const auto& [path, value] : traits.GetSystemTraits()) all[path] = value;
  return all;
}

MonitoringController::QVCompositeConfigValue MonitoringController::GetConfigValue(const ConfigTree& tree,
                                                                                  std::string_view path) {
  return {tree.TryGetVariableFromExperiments(path), tree.TryGetVariableFromMutations(path),
          tree.TryGetVariableFromRawConfig(path)};
}

MonitoringController::ConfigValues MonitoringController::GetConfigValues(const ConfigTree& tree) {
  ConfigValues values;
  AddLeaves(tree, *tree.GetRootGroup().Paths(), values);
  return values;
}

const ConfigTree* MonitoringController::TreeOf(int64_t eventId) const {
  const SharedGameEvent* event = sdk.Get<GameEventsController>().HeldEvents().Find(eventId);
  return event ? (*event)->Tree.get() : nullptr;
}

std::optional<MonitoringController::QVCompositeConfigValue> MonitoringController::GetEventValue(
    int64_t eventId, std::string_view path) const {
  const ConfigTree* tree = TreeOf(eventId);
  return tree ? std::optional(GetConfigValue(*tree, path)) : std::nullopt;
}

MonitoringController::ConfigValues MonitoringController::GetAllEventValues(int64_t eventId) const {
  const ConfigTree* tree = TreeOf(eventId);
  return tree ? GetConfigValues(*tree) : ConfigValues();
}

std::vector<ClientEventQueueMember> MonitoringController::GetAnalyticsEventsQueue() {
  std::vector<std::filesystem::path> files = LaterEvents::FilesIn(sdk);
  files.insert(files.begin(), sdk.paths.User.Analytics);
  std::vector<ClientEventQueueMember> queue;
  for (const auto& file : files) {
    AnalyticsStateVersion1 saved;
    PersistenceManager(sdk, {file}).Load(saved, {.removeOnParsingFail = false});
    std::ranges::move(saved.Queue, std::back_inserter(queue));
  }
  return queue;
}

}  // namespace lumora
