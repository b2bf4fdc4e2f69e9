#pragma once
#include <memory>
#include <string>

#include "engine/objects/object.h"

namespace lumora {

class Image;
struct ChestTypesConfig;

// Shows a closed chest of one type.
class ChestIcon final : public Component {
 public:
  void Init(const std::string& chestId);

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;

 private:
  Ref<Image> image;
  std::shared_ptr<ChestTypesConfig> types;
};

}  // namespace lumora
