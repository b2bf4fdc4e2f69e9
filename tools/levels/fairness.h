#pragma once
#include "base/json.h"

namespace lumora::puzzle {

// Whether a level, told as a whole document, is ever won by somebody who plays it again and again. The answer is the
// same on every machine, and takes longest when it is no: about two seconds.
bool CanBeWon(const Json& level);

}  // namespace lumora::puzzle
