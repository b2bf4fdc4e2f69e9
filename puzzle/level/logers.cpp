/*
 * Passes error text on to ZemblaLogger and keeps no state.
 */
#include "puzzle/level/logers.h"

#include "base/zembla_logger.h"

namespace lumora::puzzle {

void DefaultLoger::LogError(std::string_view text) { ZemblaLogger::LogError(text); }

}  // namespace lumora::puzzle
