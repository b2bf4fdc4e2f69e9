#pragma once
#include "tools/art/painting/solid.h"
#include "tools/art/source.h"

// Lists of shapes, as things, their parts and what people wear are written. Lengths are in cells; x runs up to the
// right, y up to the left, z upward. A shape is one of
//
//   "box": [x, y, z, width, depth, height]      "round": the radius of its edges
//   "ball": [x, y, z, radius]                   or three radii
//   "cylinder": [x, y, z, radius, height]       and the radius at the top, if that is another; "sides": flat ones
//   "lathe": [x, y, z]                          "profile": [[radius, height], ...] from below; "sides"
//   "tube": [[x, y, z], ...]                    "radius": one, or several along it
//   "slab": [from, thickness]                   an outline on a side (see marks), cut out of a board
//   "leaves": [x, y, z, radius]                 or three radii; "bears": a part that grows on it, "count" times
//   "group": [shapes]   "use": "part"           "colors": {"name": colour} for the shapes in there
//
// and may say
//
//   "color": "honey"          of the palette or of some "colors"; "honey+" is lighter, "honey--" two shades darker; a
//   list
//                             is taken in turns by the copies
//   "pattern": ["bricks", size, colour]     see Pattern::Names; the colour may be left out. Ribs: a share of the round
//   "marks": [{"on": "front", "rect": [x, y, width, height], "round": 0.1, "color": "cream"}]
//                             painted on its "front", "left" or "top"; or "ellipse": [x, y, radius, radius], or "path"
//                             as in SVG; "stroke": a line instead of a filling; "opacity"; "repeat"; "mirror": true;
//                             or {"use": "part"} for a list of them
//   "glow": true, "line": false
//   "scale", "turn": [x, y, z] in degrees, "at": [x, y, z]   in this order; a single shape keeps its middle meanwhile
//   "ring": count around z; "repeat": [count, x, y, z]; "copies": [[x, y, z], ...]; "mirror": the x of a mirror
//   "only": "new" or "worn"   left out of the other kind of look
namespace lumora::art {

// How a list is read: what its names of colours mean, and what it is made for.
struct Style {
  const Library& library;
  std::map<std::string, Color> colors;
  bool worn = false;
  float detail = 1;
  int depth = 0;  // of parts within parts
  int copy = 0;   // counts through the copies of a shape

  Color ColorOf(const Json& name) const;
  Style With(const Json& owner) const;  // with the "colors" of this object
};

// Both throw JsonError for the list itself, and ArtError for the parts that it uses.
Solids ReadShapes(const Json& list, const Style& style);
std::vector<Mark> ReadMarks(const Json& list, const Style& style);

}  // namespace lumora::art
