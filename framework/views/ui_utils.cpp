#include "framework/views/ui_utils.h"

#include <algorithm>
#include <cmath>

#include "base/text.h"
#include "engine/objects/world.h"
#include "engine/time/tween.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/pointer.h"
#include "framework/contracts/views.h"
#include "framework/views/look_first.h"

namespace lumora {

bool UIUtils::IsPointerOverUIObject(World& world, bool checkSettings) {
  return world.Use<Ui>().IsPointerOver() && IsInteractionBlocked(world, checkSettings);
}

bool UIUtils::IsInteractionBlocked(World& world, bool checkSettings) {
  const auto hits = world.Use<Ui>().HitsAt(world.Use<Input>().Position());
  if (!checkSettings) return !hits.empty();
  const auto hit = std::ranges::find_if(hits, [](const UiHit& hit) { return !hit.object->Get<FirstLook>(); });
  if (hit == hits.end()) return false;
  const auto* const settings = hit->object->InParents<InteractionSettingsComponent>();
  return !settings || settings->blocksOtherInteraction;
}

bool UIUtils::IsOnTestersWindow(World& world, Vec2 position) {
  const auto hits = world.Use<Ui>().HitsAt(position);
  return !hits.empty() && Canvas::Topmost(*hits.front().object)->sortingLayer == "Testers";
}

Rect UIUtils::RectOnScreen(const Object& widget) {
  const Ref<Canvas> canvas = Canvas::Topmost(widget);
  const auto [a, b, c, d] = widget.WorldCorners();
  const Vec2 p = canvas->ToScreen(a), q = canvas->ToScreen(b), r = canvas->ToScreen(c), s = canvas->ToScreen(d);
  const auto [left, right] = std::minmax({p.x, q.x, r.x, s.x});
  const auto [bottom, top] = std::minmax({p.y, q.y, r.y, s.y});
  return {left, bottom, right - left, top - bottom};
}

CanvasGroup& UIUtils::FadeIn(Object& cover) {
  CanvasGroup& group = cover.GetOrAdd<CanvasGroup>();
  cover.GetWorld().Use<Tweens>().Kill(group);
  group.alpha = 0;
  tween::Fade(group, 1, 0.3f).With(Ease::InQuad).Unscaled();
  return group;
}

std::string UIUtils::ComposeTime(const std::string& text, std::vector<std::string> numbers) {
  for (size_t i = 0, count = numbers.size(); i < count; ++i) numbers.push_back(std::to_string(std::stol(numbers[i])));
  return Compose(text, numbers);
}

static std::string TwoDigits(long number) { return (number >= 0 && number < 10 ? "0" : "") + std::to_string(number); }

static std::string TwoLargestUnits(long hours, long seconds, bool areAligned, ILocalizationManager& localization) {
  const auto number = [areAligned](long value) { return areAligned ? TwoDigits(value) : std::to_string(value); };
  const std::string minutes = number(seconds / 60 % 60);
  if (hours >= 1)
    return UIUtils::ComposeTime(localization.GetTranslation("{0}h {1}m"), {std::to_string(hours), minutes});
  return UIUtils::ComposeTime(localization.GetTranslation(seconds < 60 ? "{0}s" : "{0}m"),
                              {seconds < 60 ? number(seconds) : minutes});
}

std::string UIUtils::TimeSpanToText(std::chrono::duration<double> span, ILocalizationManager& localization) {
  const long seconds = std::lround(span.count() * 1000) / 1000;
  return TwoLargestUnits(seconds / 3600 % 24, seconds, false, localization);
}

std::string UIUtils::ShortTimeText(TimeSpan time, ILocalizationManager& localization) {
  const long seconds = std::chrono::floor<std::chrono::seconds>(time).count();
  return TwoLargestUnits(seconds / 3600, seconds, true, localization);
}

std::string UIUtils::ClockText(TimeSpan time) {
  const long seconds = std::chrono::floor<std::chrono::seconds>(time).count();
  return std::to_string(seconds / 3600) + ':' + TwoDigits(seconds / 60 % 60) + ':' + TwoDigits(seconds % 60);
}

std::string UIUtils::EndsInToText(std::chrono::duration<double> left, ILocalizationManager& localization) {
  const long seconds = std::max(static_cast<long>(left.count()), 0L), days = seconds / 86400;
  const std::string hours = TwoDigits(seconds / 3600 % 24);
  if (days > 0) return ComposeTime(localization.GetTranslation("Ends in {0}d {1}h"), {TwoDigits(days), hours});
  return Compose(localization.GetTranslation("Ends in {0}:{1}:{2}"),
                 {hours, TwoDigits(seconds / 60 % 60), TwoDigits(seconds % 60)});
}

}  // namespace lumora
