#pragma once
#include <algorithm>
#include <string_view>
#include <vector>

namespace lumora {

// For tests: the lines that the game logs as errors in ordinary play, on purpose. No journey and no GameTest fails for
// a line that begins with one of them. Keep it short, and say beside each who logs it and when. An error that a journey
// brings about belongs in that journey instead: "error TEXT".
inline std::vector<std::string_view> knownErrors = {
    "Cant reshuffle field in 100 attempts",  // the shuffle, when no order of the pieces has a move: the level is lost
    "Didn't find place for new bubble!",     // their generators, on a board without a free cell for one
    "Didn't find place for new ticket!",
    "OnLevelTargetComplete: can't find analytic key for target ",  // goals that the reports of levels have no name for
    "Purchase failed: QVPaymentFailException: User cancelled",
    "Purchase failed: QVPaymentFailException: Payment declined",
    "Purchase failed: QVPaymentFailException: Existing purchase pending",  // the store has yet to answer an earlier one
    "Purchase failed: QVPaymentFailException: Duplicate transaction",      // likewise, our server has
    "On mission choice ",  // a story choice, as an answer is started, completed or cancelled
};

inline bool IsKnownError(std::string_view line) {
  return std::ranges::any_of(knownErrors, [line](std::string_view known) { return line.starts_with(known); });
}

}  // namespace lumora
