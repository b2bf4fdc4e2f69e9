#pragma once
#include <string>

#include "engine/objects/describe.h"
#include "framework/contracts/callbacks.h"

namespace lumora {

enum class BubbleType { Speech, Indicator /*over who speaks in a dialog*/, Thought, Exclamation };
template <>
inline constexpr std::string_view EnumNames<BubbleType>[] = {"Speech", "Indicator", "Thought", "Exclamation"};

enum class BubbleMovementType { Follow, Stand /*where it opened*/, SmoothFilter };
template <>
inline constexpr std::string_view EnumNames<BubbleMovementType>[] = {"Follow", "Stand", "SmoothFilter"};

// Where a bubble stands, and how it follows its target.
struct BubblePlacement {
  Vec2 Offset;            // from the target, in the world
  float Padding = 0.01f;  // the share of the screen that it keeps from the edges; from now on all bubbles do
  BubbleMovementType MovementType = BubbleMovementType::Follow;

  // --- of SmoothFilter
  int FilterSize = 10;        // how many past places count
  float FilterFactor = 0.3f;  // the weight of the present one,
  float DistanceFactor = -1;  // which above 0 grows with the way that the target has gone
};

struct OpenBubbleParameters {
  BubbleType Type = BubbleType::Speech;
  std::string Text = {};
  bool RichText = false;
  float DurationInSeconds = 0;  // 0 or less: until it is hidden
  BubblePlacement Placement = {};
  Callback OnClose = {};  // once, however it ends
};

}  // namespace lumora
