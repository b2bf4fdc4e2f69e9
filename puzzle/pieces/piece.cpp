#include "puzzle/pieces/piece.h"

#include <stdexcept>

namespace lumora {

void Piece::Templates(const std::string& folder, std::initializer_list<const char*> names, int count) {
  for (const char* name : names) table.templates.push_back({folder.empty() ? name : folder + '/' + name, count});
}

void Piece::TemplateForEachColour(std::string pathWithoutColour, int count) {
  table.templatesOfColours.push_back({std::move(pathWithoutColour), count});
}

void Piece::AddAnimation(const void* result, PieceTable::Maker<BaseAnimation> make) {
  if (!table.animations.emplace(result, make).second)
    throw std::logic_error("A kind of view result has two animations");
}

}  // namespace lumora
