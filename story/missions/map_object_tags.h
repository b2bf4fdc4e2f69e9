#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/assets.h"

namespace lumora {

// The tags that authors may give to map objects; never none.
class ResourceMapObjectsTagsConfigModel : public Asset {
 public:
  static constexpr const char *DEFAULT_TAG = "Default", *NEW_TAG = "New Tag";
  static constexpr std::string_view Path = "Configs/ResourcesConfig/MapObjectsTagsResourceConfig";

  // Null while there is none.
  static auto Instance(Assets& assets) { return assets.Load<ResourceMapObjectsTagsConfigModel>(Path); }
  static auto LoadAsync(Assets& assets) { return assets.LoadAsync<ResourceMapObjectsTagsConfigModel>(Path); }

  void Describe(Fields& fields) override { fields("tags", tags); }
  void Check(const Json&) override {
    if (tags.empty()) tags = {DEFAULT_TAG};
  }

  std::vector<std::string> tags{DEFAULT_TAG};
};

}  // namespace lumora
