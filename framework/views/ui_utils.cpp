#include "framework/views/ui_utils.h"

#include <algorithm>
#include <cmath>

#include "base/text.h"
#include "engine/objects/world.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/pointer.h"
#include "framework/contracts/views.h"

namespace lumora {

bool UIUtils::IsPointerOverUIObject(World& world, bool checkSettings) {
  return world.Use<Ui>().IsPointerOver() && IsInteractionBlocked(world, checkSettings);
}

bool UIUtils::IsInteractionBlocked(World& world, bool checkSettings) {
  const auto hits = world.Use<Ui>().HitsAt(world.Use<Input>().Position());
  if (hits.empty()) return false;
  if (!checkSettings) return true;
  const auto* const settings = hits.front().object->InParents<InteractionSettingsComponent>();
  return !settings || settings->blocksOtherInteraction;
}

bool UIUtils::IsOnTestersWindow(World& world, Vec2 position) {
  constexpr int FirstOrder = 30000;
  const auto hits = world.Use<Ui>().HitsAt(position);
  return !hits.empty() && Canvas::Topmost(*hits.front().object)->sortingOrder >= FirstOrder;
}

Rect UIUtils::RectOnScreen(const Object& widget) {
  const Ref<Canvas> canvas = Canvas::Topmost(widget);
  const auto [a, b, c, d] = widget.WorldCorners();
  const Vec2 p = canvas->ToScreen(a), q = canvas->ToScreen(b), r = canvas->ToScreen(c), s = canvas->ToScreen(d);
  const auto [left, right] = std::minmax({p.x, q.x, r.x, s.x});
  const auto [bottom, top] = std::minmax({p.y, q.y, r.y, s.y});
  return {left, bottom, right - left, top - bottom};
}

std::string UIUtils::TimeSpanToText(std::chrono::duration<double> span) {
  const long milliseconds = std::lround(span.count() * 1000);
  const long seconds = milliseconds / 1000, hours = seconds / 3600 % 24, minutes = seconds / 60 % 60;
  if (hours >= 1) return std::to_string(hours) + "h " + std::to_string(minutes) + 'm';
  return seconds < 60 ? std::to_string(seconds) + 's' : std::to_string(minutes) + 'm';
}

std::string UIUtils::EndsInToText(std::chrono::duration<double> left, ILocalizationManager& localization) {
  const long seconds = std::max(static_cast<long>(left.count()), 0L), days = seconds / 86400;
  const auto two = [](long number) { return (number < 10 ? "0" : "") + std::to_string(number); };
  const std::string hours = two(seconds / 3600 % 24);
  if (days > 0) return Compose(localization.GetTranslation("Ends in {0}d {1}h"), {two(days), hours});
  return Compose(localization.GetTranslation("Ends in {0}:{1}:{2}"),
                 {hours, two(seconds / 60 % 60), two(seconds % 60)});
}

}  // namespace lumora
