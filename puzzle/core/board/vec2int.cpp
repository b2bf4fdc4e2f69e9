#include "puzzle/core/board/vec2int.h"

#include <stdexcept>

namespace lumora::puzzle {

int32_t& Vec2Int::operator[](int index) {
  if (index == 0) return X;
  if (index == 1) return Y;
  throw std::out_of_range("index: " + std::to_string(index));
}

std::string Vec2Int::ToString() const { return "(x:" + std::to_string(X) + ", y:" + std::to_string(Y) + ")"; }

}  // namespace lumora::puzzle
