#pragma once
#include <string>
#include <vector>

#include "framework/contracts/services.h"
#include "story/map/rooms/group_model.h"

namespace lumora {

class MapGroup;

struct GroupEntity {
  std::string GroupId;
  bool IsFaded = false;
  void Describe(Fields& fields);
};

// Which rooms are locked, of all maps.
struct GroupProgressPlayerProfile : ProfilePartOf<ProfileLine::Story> {
  static constexpr NameOf<GroupProgressPlayerProfile> FullName =
      "VarovUvazede.Scripts.Gameplay.Environment.Objects.GroupProgressPlayerProfile";

  std::vector<GroupEntity> groupEntities;

  GroupProgressMap ProgressGroups() const;                      // new models; of two entries for a room the later
  void SetGroupsObjects(const std::vector<MapGroup*>& groups);  // the entries of other rooms stay

  void Describe(Fields& fields) override { fields("groupEntities", groupEntities); }
};

}  // namespace lumora
