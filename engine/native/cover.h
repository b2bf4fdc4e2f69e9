#pragma once

namespace lumora {

class Texture;

// Paints a picture over a window of so many pixels, as large as covers it, in the middle. No shader is needed, which
// would take a driver longer to make than all the rest: so a window shows something as soon as it is open.
void CoverWindow(const Texture& picture, int width, int height);

}  // namespace lumora
