// How flows come to the FlowsController and leave it: from the disk, from the settings, and from the server's list.
#include <algorithm>
#include <set>

#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/settings/settings.h"
#include "sdk/flows/flows_controller.h"

namespace lumora {
namespace {

// Null, with an error in the log, when it cannot be read.
std::shared_ptr<ClientFlow> ReadBundledFlow(const BundledFlow& bundled) {
  try {
    auto model = std::make_shared<ClientFlow>(bundled.Content.Write());
    return model->Id == bundled.Id ? model : throw std::invalid_argument("Its content has another id.");
  } catch (const std::exception& error) {
    QVDebug::Flows.LogError("FlowsController:: Can't read bundled flow with id \"{0}\": {1}",
                            {std::to_string(bundled.Id), error.what()});
    return nullptr;
  }
}

}  // namespace

std::shared_ptr<RuntimeFlow> FlowsController::MakeFlow(std::shared_ptr<ClientFlow> model, bool isBundled) {
  return std::make_shared<RuntimeFlow>(self, GetData(model->Id), model, isBundled);
}

const BundledFlow* FlowsController::BundledFlowOf(int64_t id) const {
  const std::vector<BundledFlow>& all = sdk.Settings().Flows.BundledFlows;
  const auto found = std::ranges::find(all, id, &BundledFlow::Id);
  return found == all.end() ? nullptr : &*found;
}

// --- at a start

void FlowsController::Init(const IVariablesStorage* configStorage) {
  const Measured timer("FlowsController.Init()"), inner("InitialLoad()");
  services.configStorage = configStorage;
  LoadFlowsFromDisk();
  LoadBundledFlows();
  HandleLostFlows();
}

void FlowsController::LoadFlowsFromDisk() {
  const Measured timer("InitialLoadFlowsFromDisk()");
  const auto loaded = loader.ApplyPreparingAndLoadCurrentBundles(downloader.GetAndClearPreparingIds());
  for (const std::shared_ptr<ClientFlow>& model : loaded.documents) {
    const Flow flow = MakeFlow(model, false);
    const BundledFlow* bundled = BundledFlowOf(model->Id);
    if (bundled && model->Version < bundled->Version) {
      ModelUpdated(*flow);
      Flush();  // once the download is gone, nothing else tells that the model has changed
      loader.RemoveCurrentBundle(model->Id);
      continue;
    }
    const bool isNew = std::ranges::count(loaded.applied, model->Id) > 0 ||
                       flow->StateData->ModelVersion.value_or(model->Version) != model->Version;
    if (isNew) ModelUpdated(*flow);
    AddAndProcessFlow(flow);
  }
}

void FlowsController::LoadBundledFlows() {
  const Measured timer("InitialLoadBundledFlows()");
  for (const BundledFlow& bundled : sdk.Settings().Flows.BundledFlows) {
    if (currentFlows.Contains(bundled.Id) || (!bundled.Sticky && GetData(bundled.Id)->IsDeletedFromServer)) continue;
    if (auto model = ReadBundledFlow(bundled)) AddAndProcessFlow(MakeFlow(std::move(model), true));
  }
}

void FlowsController::HandleLostFlows() {
  const Measured timer("InitialHandleDeletedFlows()");
  for (const auto& [id, record] : records)
    if (record->StateEnum == FlowStateEnum::Active && !currentFlows.Contains(id))
      HandleTerminate(*record, FlowTerminationReason::FlowFilesCorruptedOrNotExists);
}

// --- later. A flow leaves currentFlows before it ends, so that no handler can start its old model again.

void FlowsController::DownloadRemoteBundles() {
  if (!isProcessingStarted) return;
  downloader.StartDownload([this](int64_t id) { SafeCallback::Fire(sdk.Use<GameHandlers>().OnFlowDownloaded, id); },
                           [this](const auto& listed) { return GetItemsToLoad(listed); },
                           [this](bool isComplete) {
                             if (isComplete) OnAllFlowsDownloaded.Fire();
                           });
}

std::vector<liveops::FlowPromoted> FlowsController::GetItemsToLoad(const std::vector<liveops::FlowPromoted>& listed) {
  std::set<int64_t> ids;
  for (const liveops::FlowPromoted& entry : listed) ids.insert(entry.Id);
  const auto known = records;
  for (const auto& [id, record] : known) {
    const bool isDeleted = !ids.contains(id);
    if (std::exchange(record->IsDeletedFromServer, isDeleted) == isDeleted) continue;
    Save();
    if (isDeleted) RemoveDeletedFlow(*record);
  }

  std::vector<liveops::FlowPromoted> wanted;
  for (const liveops::FlowPromoted& entry : listed)
    if (const Flow flow = TryGetFlowById(entry.Id); !flow || entry.Version > flow->Version()) wanted.push_back(entry);
  return wanted;
}

void FlowsController::RemoveDeletedFlow(Record& record) {
  if (const Flow flow = TryGetFlowById(record.Id)) {
    if (flow->IsBundledFlow && flow->Model->Sticky) return;
    currentFlows.Remove(record.Id);
    TryToTerminateFlow(*flow, FlowTerminationReason::RemovedFromServer);
    loader.RemoveCurrentBundle(record.Id);
    OnFlowRemoved.Fire(record.Id);
  }
  record.StateMachineState.reset();
  if (!BundledFlowOf(record.Id)) records.Remove(record.Id);
}

bool FlowsController::CheckUpdates() {
  const Measured timer("FlowsController.CheckUpdates()");
  const std::vector<int64_t> ids = downloader.GetAndClearPreparingIds();
  const auto loaded = [&] {
    const Measured loading("TryToLoadPreparingBundles()");
    return loader.TryToLoadPreparingBundles(ids);
  }();
  for (const std::shared_ptr<ClientFlow>& model : loaded.documents) {
    if (const Flow old = TryGetFlowById(model->Id)) {
      currentFlows.Remove(model->Id);
      ModelUpdated(*old);
      OnFlowRemoved.Fire(model->Id);
    }
    const Measured adding("AddAndProcessFlow()");
    AddAndProcessFlow(MakeFlow(model, false));
  }
  OnCheckUpdatesInvoked.Fire();
  return !ids.empty();
}

}  // namespace lumora
