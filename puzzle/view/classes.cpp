#include "puzzle/view/classes.h"

#include "puzzle/view/field_view.h"
#include "puzzle/view/hud.h"
#include "puzzle/view/match3_controller.h"
#include "puzzle/view/path_movement.h"
#include "puzzle/view/slot_view.h"
#include "puzzle/view/star_meter.h"

namespace lumora {

void AddBoardViewClasses(ClassTable& classes) {
  classes.Add<Match3Controller>();
  classes.Add<Match3FieldView>();
  classes.Add<FieldScaler>();
  classes.Add<ZudaDerViewSettings>();
  classes.Add<BehaviourPool>();
  classes.Add<Match3SlotView>();
  classes.Add<ChipViewContainer>();
  classes.Add<PathMovementView>();

  classes.Add<ScoresPanel>();
  classes.Add<LevelLabel>();
  classes.Add<MovesCounter>();
  classes.Add<GlintStarMeterView>();
  classes.Add<BonusStar>();
  classes.Add<FPSCounter>();
  classes.Add<BoostOverlay>();
  classes.Add<BoostsButtons>();
  classes.Add<SuperGlintButton>();
}

ModuleLibrary BoardViewModule() {
  return {.name = "Zembla-Modules-ZudaDer-View",
          .installers = {},
          .declareSignals = [](SignalBus& signals) { signals.Declare<OnZudaDerLevelInitedSignal>(); },
          .addClasses = AddBoardViewClasses};
}

}  // namespace lumora
