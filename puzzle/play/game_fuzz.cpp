#include <exception>

#include "puzzle/level/document.h"
#include "puzzle/level/match_patterns.h"
#include "puzzle/play/game.h"

// Whatever level a document describes, it can be played: no crash, and each tap comes to an end. The folder
// "puzzle/level/documents" has some to begin with.
extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t size) {
  using namespace lumora;
  constexpr int MostCells = 100, Taps = 8;
  try {
    auto level = puzzle::ReadLevel(Json::Parse({reinterpret_cast<const char*>(data), size}));
    if (level->Width() * level->Height() > MostCells) return 0;
    level->MatchPatterns = puzzle::DefaultMatchPatterns();
    puzzle::Game game(std::move(level), 1);
    for (int i = 0; i < Taps && !game.IsOver(); ++i) game.Tap(puzzle::GreedyPlayer(game));
  } catch (const std::exception&) {
  }
  return 0;
}
