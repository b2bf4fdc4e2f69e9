#include "story/map/upgrade_service.h"

#include <utility>

#include "story/groundwork/services.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/upgrade_process.h"
#include "story/map/rooms/map_group.h"
#include "story/map/world_service.h"

namespace lumora {

std::shared_ptr<UpgradeObjectProcess> UpgradeService::CreateUpgradeProcess(const std::string& objectId,
                                                                           std::function<void()> onFinish) {
  return Open(objectId, std::move(onFinish), true);
}

std::shared_ptr<UpgradeObjectProcess> UpgradeService::CreateChangeSkinProcess(const std::string& objectId,
                                                                              std::function<void()> onFinish) {
  const UpgradableMapObject* object = services.World->GetUpgradableObjectById(objectId);
  if (!object || !object->model.availableForInteraction || object->GetCurrentStateSiblingsUpgradeModel().size() < 2)
    return nullptr;
  const MapGroup* room = services.MapNavigation->GetGroupByPosition(object->GetCellPosition());
  if (room && room->IsFaded()) return nullptr;
  const auto process = Open(objectId, std::move(onFinish), false);
  process->Process();
  return process;
}

std::shared_ptr<UpgradeObjectProcess> UpgradeService::Open(const std::string& objectId, std::function<void()> onFinish,
                                                           bool fromParent) {
  ClosePreviousProcess();
  return upgradeProcess =
             std::make_shared<UpgradeObjectProcess>(services, signalBus, objectId, std::move(onFinish), fromParent);
}

void UpgradeService::ClosePreviousProcess() {
  if (const auto previous = std::exchange(upgradeProcess, nullptr)) previous->DestroyProcess();
}

}  // namespace lumora
