#pragma once
#include <optional>
#include <string>
#include <vector>

#include "sdk/content/config/config_tree.h"
#include "sdk/content/participation.h"

// How the console writes what the SDK holds, and reads what testers write.
namespace lumora {

std::string ShortDate(DateTime date);  // the day alone, as people write it in the device's language
std::string GetParticipationText(ParticipationEnum participation);  // throws std::out_of_range

std::string Literally(std::string_view text);  // its tags show as they are written, also among others

std::string GetValueText(const RuntimeConfigNode& node);
std::string GetNodeText(const RuntimeConfigNode& node);  // with its name, for a row
// What covers the document's value at this path, a line for each layer.
std::vector<std::string> GetOverrideTexts(const ConfigTree& tree, std::string_view path);

bool IsEditable(const RuntimeConfigValue& value);
// The value of the same kind that the text stands for; none when it does not read so.
std::optional<RuntimeConfigValue> ReadValueLike(const RuntimeConfigValue& value, const std::string& text);

}  // namespace lumora
