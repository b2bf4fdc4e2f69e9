#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/guid.h"
#include "story/missions/entities.h"
#include "story/missions/nodes/story_node.h"

namespace lumora {

class ResourcePackModel;
struct QVInventoryItem;

// The port of one item.
struct InputDefinitionWithId {
  DynamicPortDefinition PortDefinition;
  Guid ItemId;
  void Describe(Fields& fields);
};

// Gives, at "ResourceModel", a new pack of the amounts at its inputs. Those are named like their items, which are
// given with their ids, or by name alone and then looked up in the catalogue:
//
//   {"id": "cost", "class": "ResourcePackModelNode", "inputDefinitions": [{"name": "Star"}], "values": {"Star": 2}}
class ResourcePackModelNode : public BaseVarovUvazedeNode {
 public:
  void Describe(Fields& fields) override;

  const std::vector<InputDefinitionWithId>& InputDefinitionsWithId() const { return inputDefinitionsWithId; }
  // For an editor: afterwards it has one port for each item of the catalogue, and no others.
  void UpdatePorts();

 private:
  void RegisterPorts(Ports& ports) override;
  void OnCreate() override { AddMissingPorts(); }
  std::vector<QVInventoryItem> AvailableItems() const;
  void UpgradeInputDefinitions();
  void AddMissingPorts();
  std::shared_ptr<ResourcePackModel> MakePack() const;

  std::vector<DynamicPortDefinition> inputDefinitions;
  std::vector<InputDefinitionWithId> inputDefinitionsWithId;
  std::map<std::string, ValueInput<int>> amounts;  // by the names of the ports
};

}  // namespace lumora
