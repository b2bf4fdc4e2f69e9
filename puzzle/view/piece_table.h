#pragma once
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/objects/describe.h"

namespace lumora {

class BaseAnimation;
class Container;
class IDestroySubAnimation;
class ViewBuilderBase;
class World;

// How all pieces are shown. They stand above the board (puzzle/pieces) and fill this in; each list keeps their order.
struct PieceTable {
  static const PieceTable& Of(World& world);  // throws std::logic_error when its classes include no IPieces

  struct Pooled {
    std::string name;
    int count;  // how many a usual board shows at once; more are made when a level needs them
  };
  std::vector<Pooled> templates;
  std::vector<Pooled> templatesOfColours;  // the name of each colour of the level completes the path
  std::vector<Pooled> emptyViews;          // nothing but a place for others: made of their class alone

  std::vector<const ClassInfo*> classes;
  std::vector<std::function<std::unique_ptr<ViewBuilderBase>()>> builders;

  struct GoalPicture {
    std::string atlas, name;
  };
  std::vector<GoalPicture> goalPictures;  // the build looks for each

  template <class T>
  using Maker = std::shared_ptr<T> (*)(Container&);
  std::unordered_map<const void*, Maker<BaseAnimation>> animations;  // by the mark of their kind of result
  std::vector<Maker<IDestroySubAnimation>> waysToGo;
};

// The class of the game's class table by which the board finds its pieces.
struct IPieces : Described {
  virtual const PieceTable& Table() const = 0;  // lives as long as the program
};

}  // namespace lumora
