#pragma once

namespace lumora::backend {

// Why a WebSocket connection ended.
struct CloseStatus {
  static constexpr int normal = 1000, goingAway = 1001, brokenOff = 1006, brokenText = 1007, tooLarge = 1009,
                       internalError = 1011;
};

}  // namespace lumora::backend
