#pragma once
#include <optional>
#include <string>
#include <vector>

#include "framework/contracts/levels.h"

// What is saved of the map. It follows the levels that are won.
namespace lumora {

enum class RegionStatus { None, JustUnlocked, Open, JustCompleted, Completed };  // saved as numbers

struct LevelPlayerProfileEntity {
  LevelStatus Status = LevelStatus::None;
  lumora::LevelId LevelId;
  void Describe(Fields& fields);
};

struct MapLevelsPlayerProfileEntity : ProfilePartOf<ProfileLine::Levels> {
  static constexpr NameOf<MapLevelsPlayerProfileEntity> FullName =
      "Zembla.Modules.Map.Entities.MapLevelsPlayerProfileEntity";
  std::vector<LevelPlayerProfileEntity> LevelPlayerProfileEntities;  // a level without one is locked
  std::optional<std::string> LastShownTransition;  // the index of the level to which the camera glided last
  void Describe(Fields& fields) override;
};

struct RegionPlayerProfileEntity {
  int RegionIndex = 0;
  std::optional<std::vector<LevelId>> CompletedLevels;
  lumora::RegionStatus RegionStatus = lumora::RegionStatus::None;
  void Describe(Fields& fields);
};

struct RegionPlayerProfile : ProfilePartOf<ProfileLine::Levels> {
  static constexpr NameOf<RegionPlayerProfile> FullName = "Zembla.Modules.Map.Entities.RegionPlayerProfile";
  std::vector<RegionPlayerProfileEntity> Regions;
  void Describe(Fields& fields) override { fields("Regions", Regions); }
};

}  // namespace lumora
