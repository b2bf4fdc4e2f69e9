#include "modules/reward_screens/opening_chest.h"

#include "base/zembla_logger.h"
#include "engine/assets/content_check.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "framework/contracts/rewards.h"

namespace lumora {

void OpeningChest::Describe(Fields& fields) {
  fields("chestViewAnimator", chestViewAnimator);
  fields("baseParent", baseParent);
  fields("lidParent", lidParent);
}

void OpeningChest::Inject(Injector& needs) { needs(types); }

void OpeningChest::CheckContent(ContentCheck& check) const {
  if (!baseParent || !lidParent || !chestViewAnimator || !chestViewAnimator->HasParameter("Tap"))
    check.Refuse(*this, "a baseParent and a lidParent are needed, and an animator with the trigger \"Tap\"");
}

void OpeningChest::Init(const std::string& chestId) {
  const ChestTypeDefinition* type = types->Find(chestId);
  if (!type) ZemblaLogger::LogError("Chest type with id " + chestId + " not found!");
  if (!type) type = &types->DefaultConfig;
  GetWorld().Clone(type->ChestOpeningFlowBase->Top(), baseParent.Get());
  GetWorld().Clone(type->ChestOpeningFlowLid->Top(), lidParent.Get());
}

}  // namespace lumora
