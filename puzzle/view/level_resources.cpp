#include "puzzle/view/level_resources.h"

#include <stdexcept>

#include "base/files.h"
#include "base/log.h"
#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "puzzle/level/document.h"
#include "puzzle/level/stored_forms.h"

namespace lumora {

std::shared_ptr<FeaturesManagerAsset> FeaturesManagerAsset::Instance(Assets& assets) {
  return assets.Load<FeaturesManagerAsset>("FeaturesManager");
}

std::shared_ptr<const puzzle::FeaturesManager> FeaturesManagerAsset::AllFeatures() {
  try {
    if (!features) features = std::make_shared<puzzle::FeaturesManager>(puzzle::ReadCatalogue(Json::Parse(serialized)));
  } catch (const JsonError&) {
    ZemblaLogger::LogError("can not deserialize features");
  }
  return features;
}

std::shared_ptr<const puzzle::FeaturesManager> LoadCatalogue(Assets& assets) {
  const auto asset = FeaturesManagerAsset::Instance(assets);
  return asset ? asset->AllFeatures() : nullptr;
}

std::shared_ptr<AppearanceManagerForEditor> AppearanceManagerForEditor::Instance(Assets& assets) {
  return assets.Load<AppearanceManagerForEditor>("AppearanceManagerForEditor");
}

std::shared_ptr<puzzle::ProbabilityStep> AppearanceManagerForEditor::DefaultChipGenerationStep() const {
  return puzzle::ReadAppearance(Json::Parse(serialized));
}

std::shared_ptr<MatchPatternsProvider> MatchPatternsProvider::Instance(Assets& assets) {
  return assets.Load<MatchPatternsProvider>("MatchPatterns");
}

std::vector<puzzle::MatchPattern> MatchPatternsProvider::Patterns() const {
  std::vector<puzzle::MatchPattern> patterns;
  for (const auto& wrapper : editorPatterns)
    patterns.push_back(puzzle::ReadPattern(Json::Parse(wrapper.patternSerialized)));
  return patterns;
}

void LevelLoaderFromDisk::Describe(Fields& fields) {
  fields("pathToLevel", PathToLevel);
  fields.Operation("LoadMatch3Level", &LevelLoaderFromDisk::LoadMatch3Level);
}

std::shared_ptr<puzzle::Match3Level> LevelLoaderFromDisk::LoadMatch3Level() {
  const auto text = ReadFile(PathToLevel);
  if (!text) throw std::runtime_error(PathToLevel + " cannot be read");
  Assets& assets = GetWorld().Use<Assets>();
  std::shared_ptr<puzzle::Match3Level> level;
  try {
    level = puzzle::ReadLevel(Json::Parse(*text), LoadCatalogue(assets));
    const auto provider = MatchPatternsProvider::Instance(assets);
    if (!provider) throw std::runtime_error("there is no resource MatchPatterns");
    level->MatchPatterns = provider->Patterns();
  } catch (const std::exception& error) {
    log::Error(std::string("Error when deserializing\n") + error.what());
  }
  return level;
}

}  // namespace lumora
