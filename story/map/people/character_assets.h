#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "base/interface.h"

namespace lumora {

class AssetBundleAccessor;
class NpcView;
class Template;

// The templates that people are made of, by their names.
struct ICharacterAssetsService : Interface {
  virtual const NpcView* GetNpcView(const std::string& npcName) = 0;  // to be copied at once; null when there is none
  virtual void UnloadNpc(const std::string& npcName) = 0;             // those who were made of it stay
  virtual void UnloadAllNpcs() = 0;
};

// Each person has a bundle of that name, with a template of that name. The bundle alone keeps it, so that people go
// with their map: finished actions hold on to this service.
class BundleCharactersAssetsService final : public ICharacterAssetsService {
 public:
  using Bundles = std::map<std::string, std::shared_ptr<AssetBundleAccessor>>;
  explicit BundleCharactersAssetsService(Bundles characterBundles) : characters(std::move(characterBundles)) {}

  // Has other threads read all that they need but pictures: whoever comes in a scene is there at once.
  void Prepare() const;
  const NpcView* GetNpcView(const std::string& npcName) override;
  void UnloadNpc(const std::string& npcName) override;
  void UnloadAllNpcs() override;

 private:
  const Bundles characters;
};

// Asks an editor's resources, which keep what they have loaded.
class EditorCharacterAssetsService final : public ICharacterAssetsService {
 public:
  using LoadNpc = std::function<const NpcView*(const std::string& npcName)>;
  explicit EditorCharacterAssetsService(LoadNpc loadNpc) : loadNpc(std::move(loadNpc)) {}

  const NpcView* GetNpcView(const std::string& npcName) override { return loadNpc(npcName); }
  void UnloadNpc(const std::string&) override {}
  void UnloadAllNpcs() override;  // throws std::logic_error

 private:
  const LoadNpc loadNpc;
};

}  // namespace lumora
