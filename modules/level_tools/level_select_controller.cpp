#include "modules/level_tools/level_select_controller.h"

#include <algorithm>

#include "engine/objects/world.h"
#include "engine/widgets/controls.h"
#include "modules/level_tools/level_tools.h"
#include "puzzle/level/built_in_levels.h"

namespace lumora {

void LevelSelectController::Describe(Fields& fields) {
  fields("buttonTemplate", buttonTemplate);
  fields("contentRectTransform", contentRectTransform);
  fields("layout", layout);
}

void LevelSelectController::Inject(Injector& needs) { needs(tools); }

void LevelSelectController::Start() {
  constexpr float RowHeight = 110, Margin = 10;
  const auto levels = puzzle::TestLevels();
  const Vec2 size = contentRectTransform->GetPlace().size;
  contentRectTransform->SetSizeDelta(
      {size.x, std::max(size.y, static_cast<float>(levels.size()) * RowHeight + Margin)});
  for (size_t level = levels.size(); level-- > 0;) {
    Object& button = GetWorld().Clone(*buttonTemplate, layout.Get());
    button.SetActive(true);
    button.InChildren<Text>()->text = levels[level].name;
    Keep(button.Get<Button>()->onClick.On([this, level] { tools->Pick(static_cast<int>(level)); }));
  }
}

}  // namespace lumora
