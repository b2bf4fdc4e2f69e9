#include "engine/widgets/options_panel.h"
#include "engine/widgets/widgets.h"

namespace lumora {

void AddUiClasses(ClassTable& classes) {
  classes.Add<Canvas>();
  classes.Add<CanvasGroup>();
  classes.Add<ClipArea>();
  classes.Add<Image>();
  classes.Add<ParticleGraphic>();
  classes.Add<RawImage>();
  classes.Add<BodyView>();
  classes.Add<Text>();
  classes.Add<Button>();
  classes.Add<Toggle>();
  classes.Add<Slider>();
  classes.Add<Dropdown>();
  classes.Add<InputField>();
  classes.Add<ScrollView>();
  classes.Add<LayoutItem>();
  classes.Add<RowLayout>();
  classes.Add<ColumnLayout>();
  classes.Add<GridLayout>();
  classes.Add<SizeFitter>();
  classes.Add<AspectFitter>();
  classes.Add<OptionsPanel>();
}

}  // namespace lumora
