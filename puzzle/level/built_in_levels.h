#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>

#include "puzzle/core/board/level.h"

namespace lumora::puzzle {

// Levels built into the game, each of which shows one shape of board, one kind of generator or one special piece.
struct TestLevel {
  std::string_view name;
  std::shared_ptr<Match3Level> (*make)(std::optional<int32_t> seed);
};

// All of them; scenes name them by their place in this list.
std::span<const TestLevel> TestLevels();

// A new level, complete with goals, moves and generation steps. The seed matters only to CratesLevel, and to the levels
// that are different every time, which it makes repeatable. Throws std::out_of_range for an unknown one.
std::shared_ptr<Match3Level> GenerateTestLevel(size_t index, std::optional<int32_t> seed = {});
std::shared_ptr<Match3Level> GenerateTestLevel(std::string_view name, std::optional<int32_t> seed = {});

}  // namespace lumora::puzzle
