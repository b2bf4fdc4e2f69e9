#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/drawing.h"
#include "engine/widgets/canvas.h"

namespace lumora {

class Text;

// One look at the screen. It goes by the triangles that the world would hand to its display now, in their order, so it
// needs no window. Something is seen where it is on the screen, not cut off or masked, not nearly transparent, and less
// than half covered by what is painted later. It holds until the world's next step.
class Sight {
 public:
  explicit Sight(World& world);

  // The words stand in the text, and each of their letters is seen and large enough to be read.
  bool Reads(Text& text, std::string_view words) const;
  bool Sees(const Graphic& graphic) const;             // some of it
  bool Sees(const Object& object) const;               // some graphic at or below it, or a body that one shows
  bool Sees(const Object& object, Vec2 screen) const;  // a graphic or a renderer at or below it, at this point
  bool FindsTraceOf(const Object& object) const;       // one of them is painted, however faint or covered

 private:
  // One triangle, in pixels of the screen.
  struct Patch {
    Vec2 corners[3], uvs[3];
    float alphas[3] = {1, 1, 1};
    Rect area;                           // nothing shows outside it
    const Texture* texture = nullptr;    // none: it is solid
    const Component* painter = nullptr;  // a graphic or a renderer; none: a camera's background
    bool covers = true;                  // light that is added does not
    Stencil stencil = Stencil::Off;
    int stencilValue = 0;

    Vec2 Middle() const { return (corners[0] + corners[1] + corners[2]) / 3; }
    std::optional<float> AlphaAt(Vec2 point) const;  // nothing outside it
  };
  class Marks;
  bool SeesPainting(const Component& painter) const;

  void Add(const DrawList& list, const Matrix& toScreen, const Rect& area, const Marks& marks);
  void AddBackground(const Rect& area);
  template <class Wanted>
  bool SeesAt(Vec2 point, Wanted wanted) const;

  Rect screen;
  std::vector<Patch> patches;  // from back to front
};

// What a text says: without tags and sprites, in one line.
std::string Wording(Text& text);

// Where the words stand in the text, from `from` on; npos: nowhere. Numbers count only as a whole: "20", "1,000" and
// "0:15" hold no "0".
size_t FindWords(std::string_view text, std::string_view words, size_t from = 0);

}  // namespace lumora
