/*
 * Shows the explanation of a pattern when its icon is clicked and takes it away at the next press.
 * A click leads from the patterns' view manager to Show, which looks up the texts by the pattern's
 * id, fills one of two tooltips and fades the overlay in. Hide fades it out again. Both share one
 * tween, so a new fade has to end the one before.
 */
#include "modules/dice_game/view/tooltips.h"

#include <algorithm>

#include "engine/objects/world.h"
#include "engine/services/container.h"

namespace lumora::yatzy {
namespace {

constexpr double TooltipFadeSeconds = 0.15;

}  // namespace

void TooltipInfo::Describe(Fields& fields) {
  fields("id", id);
  fields("headerText", headerText);
  fields("mainText", mainText);
  fields("scoreText", scoreText);
  fields("useTopTooltip", useTopTooltip);
}

void TooltipPattern::Describe(Fields& fields) {
  fields("headerText", headerText);
  fields("mainText", mainText);
  fields("scoreText", scoreText);
  fields("paper", paper);
}

void TooltipPattern::SetText(const std::string& header, const std::string& main, const std::string& score) {
  headerText->text = header;
  mainText->text = main;
  scoreText->text = score;
}

void TooltipPattern::PointAt(const Object& icon) {
  constexpr float Corner = 75;  // the arrow stays away from the paper's corners
  Owner().SetPosition(icon.Position());
  // The paper moves back towards the middle by as much as the tooltip stands off it, but no
  // further than reach. With a paper 600 wide reach is 225, so an icon at x = 300 asks for -300
  // and gets -225. The paper must be at least 150 wide, as clamp needs bounds in order.
  const float toMiddle = -Owner().LocalPosition().x, reach = paper->GetRect().width / 2 - Corner;
  paper->SetAnchoredPosition({std::clamp(toMiddle, -reach, reach), paper->GetPlace().position.y});
}

void TooltipsPatternsManager::Describe(Fields& fields) {
  fields("overlay", overlay);
  fields("patternsViewManager", patternsViewManager);
  fields("tooltipInfos", tooltipInfos);
  fields("tooltipTop", tooltipTop);
  fields("tooltipBottom", tooltipBottom);
}

void TooltipsPatternsManager::Inject(Injector& needs) { needs(localization); }

void TooltipsPatternsManager::Start() {
  Keep(patternsViewManager->OnPatternViewIconClick.On([this](PatternView& view) { Show(view); }));
  overlay->Owner().SetActive(false);
}

void TooltipsPatternsManager::Show(const PatternView& pattern) {
  const auto info = std::ranges::find(tooltipInfos, pattern.Pattern().Id, &TooltipInfo::id);
  // A pattern without an entry in tooltipInfos shows nothing.
  if (info == tooltipInfos.end()) return;
  TooltipPattern& tooltip = info->useTopTooltip ? *tooltipTop : *tooltipBottom;
  const auto translated = [&](const std::string& text) { return localization->GetTranslation(text); };
  tooltip.SetText(translated(info->headerText), translated(info->mainText), translated(info->scoreText));
  overlay->Owner().SetActive(true);
  tooltip.Owner().SetActive(true);
  tooltip.PointAt(pattern.Help().Owner());
  // A fade-out left by Hide would otherwise go on and switch off the overlay under the new
  // tooltip.
  fading.Kill();
  overlay->alpha = 0;
  fading = tween::Fade(*overlay, 1, TooltipFadeSeconds);
}

void TooltipsPatternsManager::Hide() {
  tooltipTop->Owner().SetActive(false);
  tooltipBottom->Owner().SetActive(false);
  fading.Kill();
  fading = tween::Fade(*overlay, 0, TooltipFadeSeconds).OnComplete([this] { overlay->Owner().SetActive(false); });
}

}  // namespace lumora::yatzy
