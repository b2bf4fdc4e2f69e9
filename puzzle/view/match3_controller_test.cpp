#include "puzzle/view/match3_controller.h"

#include <gmock/gmock.h>

#include "engine/signals.h"
#include "puzzle/core/end_game.h"
#include "puzzle/level/test_levels.h"
#include "puzzle/play/game.h"
#include "puzzle/view/animation_factory.h"
#include "puzzle/view/testing.h"

namespace lumora {
namespace {

TEST(Controller, FinishesAnyLevel) {
  TestBoard board(puzzle::GenerateTestLevel(2));
  ASSERT_TRUE(board.Rest());
}

}  // namespace
}  // namespace lumora
