#pragma once
// The user interface: canvases with pictures and texts on them, controls, layout, and the pointer events that reach
// them. Everything works without a window. Where only one of these is needed, include its own header.
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "engine/ui/layout.h"
#include "engine/ui/pointer.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"

namespace lumora {

// Names all of its components in documents.
void AddUiClasses(ClassTable& classes);

}  // namespace lumora
