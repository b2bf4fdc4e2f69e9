#pragma once
#include "puzzle/view/board/animated_view.h"

// Large texts over the board. They wait in the pool, and are on whenever they are out of it.
namespace lumora {

struct GameOverWindow final : PictureViewOf<GameOverWindow> {  // unused in this game
  static constexpr const char* POOL_KEY = "GameOverWindow";
};
struct NoMatchesText final : PictureViewOf<NoMatchesText> {
  static constexpr const char* POOL_KEY = "NoMatchesTextPopup";
};
struct VictoryAnimation final : PictureViewOf<VictoryAnimation> {  // unused in this game
  static constexpr const char* POOL_KEY = "VictoryAnimation";
};

}  // namespace lumora
