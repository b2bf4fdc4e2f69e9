#include "puzzle/level/type_names.h"

#include <algorithm>

#include "base/text.h"

namespace lumora::puzzle {
namespace {

constexpr std::string_view ColourPrefix = "M3C.GameplayFeatures.ChipMatching.";

// The first comma that is not within brackets.
size_t ModuleComma(std::string_view text) {
  if (text.find('[') == text.npos) return text.find(',');
  int depth = 0;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '[') ++depth;
    if (text[i] == ']') --depth;
    if (text[i] == ',' && depth == 0) return i;
  }
  return text.npos;
}

}  // namespace

std::string TypedName(std::string_view fullName, std::string_view module) {
  return std::string(fullName).append(", ").append(module);
}

std::string GenericName(std::string_view fullName, const std::vector<std::string>& typedArguments) {
  std::string name = std::string(fullName) + '`' + std::to_string(typedArguments.size()) + '[';
  for (const std::string& argument : typedArguments) {
    if (&argument != typedArguments.data()) name += ',';
    name += '[' + argument + ']';
  }
  return name + ']';
}

std::string ListName(std::string_view typedItem) {
  return TypedName(GenericName("System.Collections.Generic.List", {std::string(typedItem)}), "mscorlib");
}

std::string ColourName(ChipMatching colour) { return std::string(ColourPrefix).append(ToString(colour)); }

ChipMatching ColourOfName(std::string_view fullName) {
  if (!fullName.starts_with(ColourPrefix)) return ChipMatching::None;
  fullName.remove_prefix(ColourPrefix.size());
  const auto found = std::ranges::find(kChipMatchingNames, fullName);
  return found == std::end(kChipMatchingNames) ? ChipMatching::None
                                               : ChipMatching(found - std::begin(kChipMatchingNames));
}

WrittenName ParseTypeName(std::string_view text) {
  WrittenName type;
  const size_t comma = ModuleComma(text);
  if (comma != text.npos) type.module = Trim(text.substr(comma + 1));
  std::string_view name = Trim(text.substr(0, comma));
  const size_t arguments = name.find('[');
  type.fullName = name.substr(0, std::min(name.find('`'), arguments));
  if (arguments == name.npos || !name.ends_with(']')) return type;
  // Each argument stands in brackets of its own.
  name = name.substr(arguments + 1, name.size() - arguments - 2);
  while (name.starts_with('[')) {
    int depth = 0;
    size_t end = 0;
    for (; end < name.size(); ++end) {
      depth += name[end] == '[' ? 1 : name[end] == ']' ? -1 : 0;
      if (depth == 0) break;
    }
    const std::string_view argument = name.substr(1, end - 1);
    type.arguments.emplace_back(Trim(argument.substr(0, ModuleComma(argument))));
    name.remove_prefix(std::min(name.size(), end + 1));
    const size_t next = name.find('[');
    name.remove_prefix(std::min(name.size(), next));
  }
  return type;
}

}  // namespace lumora::puzzle
