#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "sdk/core/generic_variable.h"

// Typed values as the console's tabs show and read them.
namespace lumora {

inline constexpr char ShownTime[] = "MM/dd/yyyy HH:mm:ss";

std::string ShownValue(const GenericVariable& variable, const char* without = "null");
// The other way round, for a value of this kind; nothing when the text is none.
std::optional<GenericVariable> ReadShownValue(std::string_view text, VariableType type);

}  // namespace lumora
