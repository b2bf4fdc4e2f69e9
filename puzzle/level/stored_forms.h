#pragma once

#include <memory>

#include "base/json.h"
#include "puzzle/core/matching/match_pattern.h"
#include "puzzle/level/generation.h"

// What all levels share, in the form in which the game's resources keep it (puzzle/view/level_resources.h). Reading
// throws JsonError.
namespace lumora::puzzle {

Json WriteCatalogue(const FeaturesManager& catalogue);
FeaturesManager ReadCatalogue(const Json& json);

// The step brings its features along: it needs no catalogue.
Json WriteAppearance(ProbabilityStep& step);
std::shared_ptr<ProbabilityStep> ReadAppearance(const Json& json);

Json WritePattern(const MatchPattern& pattern);
MatchPattern ReadPattern(const Json& json);

}  // namespace lumora::puzzle
