#include "story/missions/nodes/resource_pack_node.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "engine/objects/value_fields.h"
#include "engine/objects/world.h"
#include "sdk/core/settings/qv_inventory_item.h"
#include "sdk/core/settings/settings.h"
#include "story/missions/resource_pack.h"

namespace lumora {

void InputDefinitionWithId::Describe(Fields& fields) {
  fields("PortDefinition", PortDefinition);
  fields("Id", ItemId);
}

void ResourcePackModelNode::Describe(Fields& fields) {
  fields("inputDefinitions", inputDefinitions);
  fields("inputDefinitionsWithId", inputDefinitionsWithId);
}

void ResourcePackModelNode::RegisterPorts(Ports& ports) {
  UpgradeInputDefinitions();
  for (const auto& [port, item] : inputDefinitionsWithId) ports.In(port.name, amounts[port.name]);
  ports.Out("ResourceModel", [this] { return MakePack(); });
}

std::shared_ptr<ResourcePackModel> ResourcePackModelNode::MakePack() const {
  auto pack = std::make_shared<ResourcePackModel>();
  for (const auto& [port, item] : inputDefinitionsWithId) pack->AddResource(item, amounts.at(port.name)());
  return pack;
}

// From the settings themselves: graphs are also read where no SDK runs.
std::vector<QVInventoryItem> ResourcePackModelNode::AvailableItems() const {
  std::vector<QVInventoryItem> items;
  const auto settings = GetWorld().Use<Assets>().Load<General::Settings>("QVSettings");
  if (settings && settings->Items.InventoryItems.IsList())
    for (const Json& entry : settings->Items.InventoryItems.Items()) items.push_back(QVInventoryItem::FromJson(entry));
  return items;
}

void ResourcePackModelNode::UpgradeInputDefinitions() {
  if (inputDefinitions.empty()) return;
  const std::vector<QVInventoryItem> items = AvailableItems();
  for (const DynamicPortDefinition& port : std::exchange(inputDefinitions, {})) {
    const auto item =
        std::ranges::find(items, port.name == "Minigame" ? "ShellGame" : port.name, &QVInventoryItem::Name);
    if (item != items.end()) {
      inputDefinitionsWithId.push_back({port, item->Id});
    } else {
      ZemblaLogger::LogWarning("Can't find item with name " + port.name);
    }
  }
}

void ResourcePackModelNode::AddMissingPorts() {
  for (const QVInventoryItem& item : AvailableItems())
    if (!std::ranges::count(inputDefinitionsWithId, item.Id, &InputDefinitionWithId::ItemId))
      inputDefinitionsWithId.push_back({{.name = item.Name}, item.Id});
}

void ResourcePackModelNode::UpdatePorts() {
  std::vector<QVInventoryItem> unclaimed = AvailableItems();
  std::erase_if(inputDefinitionsWithId, [&](const InputDefinitionWithId& input) {
    if (std::erase(unclaimed, QVInventoryItem{input.ItemId}) > 0) return false;
    amounts[input.PortDefinition.name].stored = 0;
    return true;
  });
  AddMissingPorts();
  GatherPorts();
}

}  // namespace lumora
