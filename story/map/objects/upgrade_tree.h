#pragma once
#include <memory>
#include <string>
#include <vector>

#include "story/map/objects/object_models.h"

namespace lumora {

struct Guid;

// The looks of one thing on a map, and which of them it has. Each look but the root follows another one; the player
// picks among those that follow the same. Whatever is not found is null.
class UpgradeTree {
 public:
  using States = std::vector<const BaseObjectUpgradeModel*>;

  std::vector<BaseObjectUpgradeModel> upgradeList;        // activate the object again after adding or removing one
  std::shared_ptr<MapObjectProgressModel> ProgressModel;  // null until the object is activated

  const BaseObjectUpgradeModel* GetUpgradeModelById(const std::string& id) const;
  const BaseObjectUpgradeModel* GetCurrentStateUpgradeModel() const;  // the first when the saved one is unknown
  const BaseObjectUpgradeModel& CurrentLook() const;                  // the same; a blank one when it has none
  const BaseObjectUpgradeModel* GetRootUpgrade() const;
  States FindListUpgradeModelByParentId(const std::string& id) const;  // in the order of the list
  States GetCurrentStateChildsUpgradeModel() const;                    // these by their index
  States GetCurrentStateSiblingsUpgradeModel() const;                  // itself among them
  States GetOfferedStates(bool fromParent) const;                      // the first of the two, or else the second
  int GetUpgradeLevelByUpgradeStateId(const std::string& id) const;    // its depth; -1 for an unknown one
  // One of that depth or of the deepest there is; for one player always the same.
  const BaseObjectUpgradeModel* GetClosestUpgradeToLevel(int maxLevel, const Guid& player) const;

  std::string FindFault() const;  // what is wrong with the tree, or empty
};

}  // namespace lumora
