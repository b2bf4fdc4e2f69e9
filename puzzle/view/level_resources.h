#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/objects/object.h"
#include "puzzle/core/matching/match_pattern.h"

// The built-in resources that all levels share. The build writes them from the defaults in puzzle/level (make_levels
// --resources), so that the game and the tools, which have no resources, agree. Each Instance is null when its resource
// is missing.
namespace lumora {

class Assets;
namespace puzzle {
class FeaturesManager;
class ProbabilityStep;
struct Match3Level;
}  // namespace puzzle

// The features that levels may name.
class FeaturesManagerAsset : public Asset {
 public:
  static std::shared_ptr<FeaturesManagerAsset> Instance(Assets& assets);
  void Describe(Fields& fields) override { fields("serialized", serialized); }
  // Null, with an error in the log, when it cannot be read.
  std::shared_ptr<const puzzle::FeaturesManager> AllFeatures();

 private:
  std::string serialized;
  std::shared_ptr<const puzzle::FeaturesManager> features;
};
// The catalogue to read levels with. Null without the resource: they then get the default one.
std::shared_ptr<const puzzle::FeaturesManager> LoadCatalogue(Assets& assets);

// The step by which a new level gets its plain pieces.
class AppearanceManagerForEditor : public Asset {
 public:
  static std::shared_ptr<AppearanceManagerForEditor> Instance(Assets& assets);
  void Describe(Fields& fields) override { fields("serialized", serialized); }
  std::shared_ptr<puzzle::ProbabilityStep> DefaultChipGenerationStep() const;  // a new one; throws JsonError

 private:
  std::string serialized;
};

// The shapes that count as a match.
class MatchPatternsProvider : public Asset {
 public:
  static std::shared_ptr<MatchPatternsProvider> Instance(Assets& assets);
  void Describe(Fields& fields) override { fields("editorPatterns", editorPatterns); }
  std::vector<puzzle::MatchPattern> Patterns() const;  // throws JsonError

 private:
  struct MatchPatternEngineWrapper {  // to edit one, see PatternMask
    std::string patternSerialized;
    void Describe(Fields& fields) { fields("patternSerialized", patternSerialized); }
  };
  std::vector<MatchPatternEngineWrapper> editorPatterns;
};

// Reads a level document from a file, for a tool or a button of its scene. Unused in this game.
class LevelLoaderFromDisk : public Component {
 public:
  void Describe(Fields& fields) override;
  std::string PathToLevel;
  // Throws std::runtime_error when the file cannot be read. Other mistakes are logged: a broken document gives null,
  // and missing match patterns a level without them.
  std::shared_ptr<puzzle::Match3Level> LoadMatch3Level();
};

}  // namespace lumora
