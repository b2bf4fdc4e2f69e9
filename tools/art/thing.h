#pragma once
#include "tools/art/product.h"
#include "tools/art/shapes.h"

namespace lumora::art {

// Something that stands on a map. A file names several:
//
//   "stool": {
//     "size": [1, 1],                       its footprint in cells
//     "kind": "furniture",                  see Kind
//     "views": ["turned"],                  see Facing
//     "colors": {"seat": "coral"}, "shapes": [...],       what all of its looks have
//     "looks": {
//       "worn": {"like": "round", "worn": true},           "like" begins with the colours and shapes of another look
//       "round": {"colors": {...}, "shapes": [...]}
//     }
//   }
//
// Its sprites are called "stool/round" and "stool/round_turned", without looks "stool". The pivot is the lowest corner
// of the footprint, so a sprite that is flipped stands on the footprint with x and y exchanged.
class Thing {
 public:
  enum class Kind {
    Furniture,
    Hung,  // casts no shadow on the ground
    // Ends to the left and right with the front of its first shape, where its like goes on: write it longer than its
    // footprint.
    Wall,
    Floor  // the same all around, and cut into a sprite for each cell: "lawn/0_0", with the pivot in its middle
  };
  enum class Facing {
    Front,   // down to the right, as it is written
    Turned,  // down to the left: as if flipped, but with the light from the usual side
    Back     // up to the left
  };
  struct Look {
    std::string name, sprite;
    std::vector<const Json*> layers;  // the thing itself, the looks that it is like, and its own
    bool worn = false;
  };

  // All three must outlive it and the pictures that it orders. Throws ArtError, as do the others.
  Thing(std::string name, const Json& written, const Source& source, const Library& library);

  Solids SolidsOf(const Look& look, Facing facing = Facing::Front, float detail = 1) const;
  // Where a tap hits it: a few points in units of the world from its pivot.
  Outline HitArea(const Look& look) const;
  void OrderPictures(Product& product) const;
  static std::string EndingOf(Facing facing);  // of its sprites' names

  std::string name;
  std::string folder;  // of its sprites among the resources: "things/lantern_house/"
  int width = 1, depth = 1;
  Kind kind = Kind::Furniture;
  std::vector<Facing> facings{Facing::Front};
  std::vector<Look> looks;

 private:
  void Read();
  View ViewOf(const Solids& solids, Facing facing) const;

  const Json* written;
  const Source* source;
  const Library* library;
};

inline Vec2 CellToWorld(Vec2 cell) { return {(cell.x - cell.y) / 2, (cell.x + cell.y) / 4}; }

}  // namespace lumora::art
