#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "sdk/core/generic_variable.h"

// Typed values as the console's tabs show and read them.
namespace lumora {

inline constexpr char TimeInAnyLanguage[] = "MM/dd/yyyy HH:mm:ss";
std::string ShownDay();   // the format of a day in the device's language
std::string ShownTime();  // with the time

std::string ShownValue(const GenericVariable& variable, const char* without = "null",
                       std::string_view timeFormat = TimeInAnyLanguage);
// The other way round, for a value of this kind with ShownTime(); nothing when the text is none.
std::optional<GenericVariable> ReadShownValue(std::string_view text, VariableType type);

}  // namespace lumora
