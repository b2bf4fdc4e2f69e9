#pragma once
// The user interface: canvases with pictures and texts on them, controls, layout, and the pointer events that reach
// them. Everything works without a window. Where only one of these is needed, include its own header.
#include "engine/widgets/body_view.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/image.h"
#include "engine/widgets/input_field.h"
#include "engine/widgets/layout.h"
#include "engine/widgets/pointer.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/text.h"

namespace lumora {

// Names all of its components in documents.
void AddUiClasses(ClassTable& classes);

}  // namespace lumora
