#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/asset.h"
#include "story/groundwork/map_kinds.h"

// What an editor of maps keeps beside them.
namespace lumora {

struct NameConfigModelElement {
  int counter = -1;  // the last that was given out
  std::string name;
  void Describe(Fields& fields);
};

// Numbers new things: "Chair_0", "Chair_1" ... The counters are never written back.
class NameConfigModel : public Asset {
 public:
  static constexpr std::string_view Path = "Configs/NameConfig/NameConfig";

  void Describe(Fields& fields) override { fields("counter", counter); }

  std::string GenerateGroupName() { return GenerateObjectName("Group"); }
  std::string GenerateChapterName() { return GenerateObjectName("Chapter"); }
  std::string GenerateMissionName() { return GenerateObjectName("Mission"); }
  std::string GenerateObjectName(const std::string& wanted);  // empty: "Object"

  std::vector<NameConfigModelElement> counter;
};

// What is being drawn with. Unused in this game.
struct BrushModel {
  std::string selectedName;
  ObjectType selectedType = ObjectType::Default;
};

namespace GlobalTypes {
inline constexpr std::string_view EMPTY_ANIMATION_NAME = "None", DEFAULT_ANIMATION_SKIN_NAME = "default";
}

}  // namespace lumora
