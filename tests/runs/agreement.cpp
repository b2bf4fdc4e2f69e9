#include "tests/runs/agreement.h"

#include "backend/api/coffer.h"
#include "backend/local/local_backend.h"
#include "backend/wire/codec.h"
#include "framework/contracts/inventory.h"
#include "game/game.h"
#include "sdk/core/json/json_extensions.h"
#include "sdk/core/persistence/persistence_manager.h"
#include "sdk/session/profile/coffer_records_converter.h"
#include "sdk/session/profile/player_profile_states.h"

namespace lumora {
namespace {

// The device's are read from its disk: of what only lives in the memory, such as people who walk about, no server
// knows.
std::string Records(ApiController& sdk, const Json& known) {
  LocalPlayerProfileDataState kept;
  PersistenceManager(sdk, {sdk.paths.User.SaveControllerState}).Load(kept);
  if (!kept.Local) return "the device keeps no profile";
  const Json& own = *kept.Local;
  const Json theirs = CofferRecordsConverter::ToJson(backend::FromJson<backend::coffer::Coffer>(known.Write()).Records);
  std::string differences;
  const auto compare = [&](const std::string& name) {
    const Json* const here = own.Find(name);
    const Json* const there = theirs.Find(name);
    if (here && there && JsonExtensions::DeepEquals(*here, *there)) return;
    differences += name + "\n  here:  " + (here ? here->Write() : "nothing") +
                   "\n  there: " + (there ? there->Write() : "nothing") + '\n';
  };
  for (const auto& [name, value] : own.Members()) compare(name);
  for (const auto& [name, value] : theirs.Members())
    if (!own.Find(name)) compare(name);
  return differences;
}

std::string Goods(Game& game, const LocalBackend& server) {
  Container& project = *game.world.PersistentScene().container;
  std::string differences;
  for (const ItemInformation& item : project.Get<IInventoryItemsInfoManager>()->GetAllAvailableItems()) {
    const int here = project.Get<IInventoryManager>()->AmountOf(item.Id);
    const int there = server.Amount(QVApi::UserId(), item.Name);
    if (here != there)
      differences += item.Name + "\n  here:  " + std::to_string(here) + "\n  there: " + std::to_string(there) + '\n';
  }
  return differences;
}

}  // namespace

std::string Disagreement(Game& game, const LocalBackend& server) {
  return Records(game.Sdk(), server.Player(QVApi::UserId()).At("records")) + Goods(game, server);
}

}  // namespace lumora
