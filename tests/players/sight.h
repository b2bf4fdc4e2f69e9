#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/drawing.h"
#include "engine/widgets/text.h"

namespace lumora {

// One look at the screen. It goes by the triangles that the world would hand to its display now, in their order, so it
// needs no window. Something is seen where it is on the screen, not cut off or masked, not nearly transparent, and less
// than half covered by what is painted later. It holds until the world's next step.
class Sight {
 public:
  explicit Sight(World& world);
  ~Sight();
  // One look serves all who ask between two steps of the world.
  static const Sight& Now(World& world);
  static void CloseEyes(World& world);  // somebody has changed it without a step: who asks next looks anew

  // The words stand in the text, and each of their letters is seen and large enough to be read.
  bool Reads(Text& text, std::string_view words) const;
  // The letters that something hides, or that lie beyond the screen, while others of the text are seen. What a list
  // cuts off at its edge does not count.
  std::string Misses(Text& text) const;
  bool Sees(const Graphic& graphic) const;             // some of it
  bool Sees(const Object& object) const;               // some graphic at or below it, or a body that one shows
  bool Sees(const Object& object, Vec2 screen) const;  // a graphic or a renderer at or below it, at this point
  bool ReachesEdges() const;                           // what is painted fills the screen, whatever its shape
  bool FindsTraceOf(const Object& object) const;       // one of them is painted, however faint or covered

 private:
  // What the triangles of one batch have in common.
  struct Paint {
    const Texture* texture = nullptr;    // none: it is solid
    const Component* painter = nullptr;  // a graphic or a renderer; none: a camera's background
    float alpha = 1;
    bool covers = true;  // light that is added does not
    Stencil stencil = Stencil::Off;
    int stencilValue = 0;
    size_t firstPatch = 0, endPatch = 0;
  };
  struct Point {
    Vec2 place, uv;  // in pixels of the screen, and of the texture
    float alpha = 1;
  };
  // One triangle.
  struct Patch {
    Rect area;  // nothing shows outside it
    uint32_t corners[3];
    uint32_t paint;
  };
  class Marks;
  struct Labels;

  void Look(World& world);
  void Add(const DrawList& list, const Matrix& toScreen, const Rect& area, const Marks& marks);
  void AddBackground(const Rect& area);
  void AddPatch(const Rect& open, const uint32_t (&corners)[3]);       // of the last paint
  std::optional<float> AlphaAt(const Patch& patch, Vec2 point) const;  // nothing outside it
  template <class Fits>                                                // a paint
  bool AnyPatch(Fits fits, const std::function<bool(const Patch&)>& holds) const;
  bool SeesPainting(const Component& painter) const;
  bool SeesLetter(Text& text, const Canvas& canvas, const Text::Letter& letter) const;
  template <class Wanted>
  bool SeesAt(Vec2 point, Wanted wanted) const;

  // All of it keeps its memory from look to look.
  Rect screen;
  std::vector<Point> points;
  std::vector<Paint> paints;
  std::vector<Patch> patches;  // from back to front
  DrawList list;
  std::unique_ptr<Labels> labels;
};

// What a text says: without tags and sprites, in one line.
std::string Wording(Text& text);

// Where the words stand in the text, from `from` on; npos: nowhere. Numbers count only as a whole: "20", "1,000" and
// "0:15" hold no "0".
size_t FindWords(std::string_view text, std::string_view words, size_t from = 0);

}  // namespace lumora
