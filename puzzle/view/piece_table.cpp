#include "puzzle/view/piece_table.h"

#include <stdexcept>

#include "engine/assets/assets.h"
#include "engine/objects/world.h"

namespace lumora {

const PieceTable& PieceTable::Of(World& world) {
  const auto known = world.Use<Assets>().classes.DerivedFrom<IPieces>();
  if (known.empty()) throw std::logic_error("The game has no class that knows the pieces");
  return static_cast<const IPieces&>(*known.front()->make()).Table();
}

}  // namespace lumora
