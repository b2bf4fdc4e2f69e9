#include "framework/framework_modules.h"
#include "framework/views/buttons.h"
#include "framework/views/delay_component.h"
#include "framework/views/grid_layout_helper.h"
#include "framework/views/localization_behavior.h"
#include "framework/views/move_along_curve.h"
#include "framework/views/progress_bar.h"
#include "framework/views/simple_grid.h"
#include "framework/views/sounds.h"
#include "framework/views/text_animation.h"
#include "framework/views/ui_utils.h"

namespace lumora {

ModuleLibrary ViewsModule() {
  return Library<DelayComponent, FlexibleToggle, GridLayoutHelper, InteractionSettingsComponent, LocalizationBehavior,
                 MoveAlongCurveAnimation, MoveAlongCurveDestination, MoveAlongCurveSource, PlayButtonClick,
                 ProgressBarWithText, ShotSound, SimpleButton, SimpleGrid, SliderWithText, TextAnimation,
                 ToggleSpriteSwap>("Zembla-Views");
}

}  // namespace lumora
