#pragma once
#include "puzzle/view/view_pool.h"

// Large texts over the board. They wait in the pool, and are on whenever they are out of it.
namespace lumora {

template <class Self>
class Banner : public IPoolable {
 public:
  std::string PoolKey() const override { return Self::POOL_KEY; }
  void Describe(Fields&) override {}
};

struct GameOverWindow final : Banner<GameOverWindow> {
  static constexpr const char* POOL_KEY = "GameOverWindow";
};
struct NoMatchesText final : Banner<NoMatchesText> {
  static constexpr const char* POOL_KEY = "NoMatchesTextPopup";
};
struct VictoryAnimation final : Banner<VictoryAnimation> {
  static constexpr const char* POOL_KEY = "VictoryAnimation";
};

}  // namespace lumora
