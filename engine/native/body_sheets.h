#pragma once
#include <vector>

#include "engine/geometry/pixel_box.h"

namespace lumora {

// Sheets on the graphics card where bodies are painted side by side, with depth and four samples for each pixel, before
// the picture begins into which they are laid. So only the few pixels of bodies pay for smooth edges, and none of them
// interrupts a picture: a phone would store all of that and load it again.
class BodySheets {
 public:
  BodySheets();

  // Where a body waits for its picture.
  struct Place {
    PixelBox box;  // of the picture
    int x = 0, y = 0;
    unsigned sheet = 0;
  };
  // From now on, what would be painted into this box of a target with this viewport goes onto a free part of a sheet.
  Place Begin(const PixelBox& box, const PixelBox& viewport);
  void End();  // before a picture begins
  // Paints what is there, times this colour, into the current target, whose scissors leave its box.
  void LayDown(const Place& place, const Color& shade);
  void EndFrame();  // all are free again

 private:
  struct Sheet {
    unsigned frame = 0, picture = 0;
    int width = 0, height = 0;
  };
  void Open(const PixelBox& box, const PixelBox& viewport);

  unsigned program, samples = 0, colors = 0, depths = 0;
  int corner, shade;          // the program's places for that of the box, and for the colour
  int width = 0, height = 0;  // of the samples, which all sheets share
  std::vector<Sheet> sheets;
  size_t used = 0;                // of these in this frame; the last one is open while it has a row
  int x = 0, y = 0, nextRow = 0;  // where the open one is free
};

}  // namespace lumora
