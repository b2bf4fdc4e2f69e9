#pragma once
#include <chrono>
#include <string>
#include <vector>

#include "base/date_time.h"
#include "engine/objects/object.h"

namespace lumora {

class CanvasGroup;
struct ILocalizationManager;

// Tells for its object and all below it whether it keeps touches from what lies behind.
class InteractionSettingsComponent final : public Component {
 public:
  bool blocksOtherInteraction = false;
  void Describe(Fields& fields) override { fields("blocksOtherInteraction", blocksOtherInteraction); }
};

struct UIUtils {
  // Whether a pointer or a finger is over the user interface; with `checkSettings` only where the topmost part of it
  // blocks.
  static bool IsPointerOverUIObject(World& world, bool checkSettings = false);
  static bool IsInteractionBlocked(World& world, bool checkSettings);
  // Whether a window of the testers is in front there: such a touch is not meant for the game.
  static bool IsOnTestersWindow(World& world, Vec2 position);
  static Rect RectOnScreen(const Object& widget);  // in pixels; an upright box around one that is turned
  // For what covers a screen until an answer is there. That may come at once, and nothing should blink.
  static CanvasGroup& FadeIn(Object& cover);

  // "59s", "2m" or "1h 2m". Whole days are not shown.
  static std::string TimeSpanToText(std::chrono::duration<double> span, ILocalizationManager& localization);
  static std::string ShortTimeText(TimeSpan time, ILocalizationManager& localization);  // "59s", "02m", "26h 02m"
  static std::string ClockText(TimeSpan time);                                          // "26:02:59"
  // Of a translated text with units of time. The numbers come as English writes them; a language that wants none with a
  // zero in front finds them again behind the last.
  static std::string ComposeTime(const std::string& text, std::vector<std::string> numbers);
  // "Ends in 02d 05h", and on the last day "Ends in 05:12:09".
  static std::string EndsInToText(std::chrono::duration<double> left, ILocalizationManager& localization);
};

}  // namespace lumora
