#include "story/map/people/character_assets.h"

#include <stdexcept>

#include "engine/objects/template.h"
#include "story/map/people/npc_view.h"
#include "ui/asset_bundles/asset_bundles_storage.h"

namespace lumora {

void BundleCharactersAssetsService::Prepare() const {
  for (const auto& [name, accessor] : characters)
    if (const auto bundle = accessor->LoadAssetBundle()) bundle->Prepare(name, nullptr, AssetBundle::Ahead::Documents);
}

const NpcView* BundleCharactersAssetsService::GetNpcView(const std::string& npcName) {
  const auto accessor = characters.find(npcName);
  const BundlePointer bundle = accessor == characters.end() ? nullptr : accessor->second->LoadAssetBundle();
  const auto found = bundle ? bundle->Load<Template>(npcName) : nullptr;
  return found ? found->Top().Get<NpcView>() : nullptr;
}

void BundleCharactersAssetsService::UnloadNpc(const std::string& npcName) {
  if (const auto accessor = characters.find(npcName); accessor != characters.end()) accessor->second->Unload(false);
}

void BundleCharactersAssetsService::UnloadAllNpcs() {
  for (const auto& [name, accessor] : characters) UnloadNpc(name);
}

void EditorCharacterAssetsService::UnloadAllNpcs() { throw std::logic_error("An editor keeps its people"); }

}  // namespace lumora
