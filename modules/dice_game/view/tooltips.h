#pragma once
#include <string>
#include <vector>

#include "engine/widgets/pointer.h"
#include "engine/widgets/text.h"
#include "framework/contracts/views.h"
#include "modules/dice_game/view/pattern_views.h"

namespace lumora::yatzy {

struct TooltipInfo {
  int id = 0;  // of the pattern
  std::string headerText, mainText, scoreText;
  bool useTopTooltip = false;  // the one that stands above the icon
  void Describe(Fields& fields);
};

// Points at an icon. Its paper stays as near to the middle of the screen as it can.
class TooltipPattern final : public Component {
 public:
  void SetText(const std::string& header, const std::string& main, const std::string& score);
  void PointAt(const Object& icon);
  void Describe(Fields& fields) override;

 private:
  Ref<Text> headerText, mainText, scoreText;
  Ref<Object> paper;
};

// Explains a row when its icon is tapped, until the next tap anywhere. It lies on its own overlay.
class TooltipsPatternsManager final : public Component, public IPointerDown {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Start() override;
  void PointerDown(const Pointer&) override { Hide(); }

 private:
  void Show(const PatternView& pattern);
  void Hide();

  Ref<CanvasGroup> overlay;
  Ref<PatternsViewManager> patternsViewManager;
  std::vector<TooltipInfo> tooltipInfos;
  Ref<TooltipPattern> tooltipTop, tooltipBottom;
  std::shared_ptr<ILocalizationManager> localization;
  Tween fading;
};

}  // namespace lumora::yatzy
