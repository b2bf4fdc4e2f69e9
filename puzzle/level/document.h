#pragma once

#include <memory>
#include <string_view>

#include "base/json.h"
#include "puzzle/core/board/level.h"
#include "puzzle/level/features_manager.h"

// Levels as JSON documents: the form in which they are designed, delivered and stored. Typed objects in it name their
// class in "$type".
namespace lumora::puzzle {

// Throws JsonError, which tells line and column, for anything that is not a whole level. Without a catalogue, features
// are those of the default one.
std::shared_ptr<Match3Level> ReadLevel(const Json& document,
                                       std::shared_ptr<const FeaturesManager> catalogue = nullptr);

Json WriteLevel(const Match3Level& level);

// An independent level that can be played while the other stays as it is. What documents do not hold, such as match
// patterns, starts anew.
std::shared_ptr<Match3Level> CopyLevel(const Match3Level& level);

}  // namespace lumora::puzzle
