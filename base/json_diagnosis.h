#pragma once
#include <string_view>

namespace lumora {

// Looks for the first mistake in a text that could not be read, and throws a JsonError that tells where it is and what
// was expected there.
[[noreturn]] void ReportJsonMistake(std::string_view text, int maxDepth);

}  // namespace lumora
