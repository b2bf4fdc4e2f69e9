#pragma once
#include "engine/geometry/pixel_box.h"

namespace lumora {

// A sheet on the graphics card where one body at a time is painted, with depth and four samples for each pixel, and
// from where it is laid into the picture. So only the few pixels of bodies pay for smooth edges.
class BodySheet {
 public:
  BodySheet();

  // Until End, what would be painted into this box of a target with this viewport goes onto the empty sheet.
  void Begin(const PixelBox& box, const PixelBox& viewport);
  void End();
  // Paints the sheet, times this colour, into the box of the current target.
  void LayDown(const Color& shade);

 private:
  void Reserve();

  unsigned program, painted = 0, colors = 0, depths = 0, finished = 0, picture = 0;
  int corner, shade;  // the program's places for that of the box, and for the colour
  int width = 0, height = 0;
  PixelBox box;
};

}  // namespace lumora
