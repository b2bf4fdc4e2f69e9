#include "ui/hud/chest_icon.h"

#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "engine/widgets/image.h"
#include "framework/contracts/rewards.h"

namespace lumora {

void ChestIcon::Describe(Fields& fields) { fields("image", image); }

void ChestIcon::Inject(Injector& needs) { needs(types); }

void ChestIcon::Init(const std::string& chestId) {
  if (!image) return ZemblaLogger::LogError("Not all fields are serialized!");
  const ChestTypeDefinition* const type = types->Find(chestId);
  if (!type) ZemblaLogger::LogError("Could not find chest with id " + chestId);
  image->sprite = (type ? *type : types->DefaultConfig).Sprite;
}

}  // namespace lumora
