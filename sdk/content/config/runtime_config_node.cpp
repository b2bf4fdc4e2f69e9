/*
 * Stores configuration nodes by full path and offers helpers for paths, kind names and dates.
 * Paths join names with dots, and building and splitting them follow the same rule.
 */
#include "sdk/content/config/runtime_config_node.h"

#include <stdexcept>

namespace lumora {

void NodeMap::Add(std::string path, RuntimeConfigNode node) {
  const auto [place, isNew] = nodes.try_emplace(std::move(path), std::move(node));
  // The message takes the path from the stored entry, as the argument has been handed over by
  // then. The earlier node stays unchanged.
  if (!isNew) throw std::invalid_argument("The path \"" + place->first + "\" is there twice.");
}

const RuntimeConfigNode* NodeMap::Find(std::string_view path) const {
  const auto found = nodes.find(path);
  return found == nodes.end() ? nullptr : &found->second;
}

bool NodeMap::ChangeValue(std::string_view path, RuntimeConfigValue value) {
  const auto found = nodes.find(path);
  // Compares the variant's index, so a long cannot replace an int.
  if (found == nodes.end() || found->second.Value.index() != value.index()) return false;
  found->second.Value = std::move(value);
  return true;
}

// With no dot, rfind gives npos, and npos + 1 wraps to 0: "level" stays whole, while
// "group.number" gives "number".
std::string_view PathToName(std::string_view path) { return path.substr(path.rfind('.') + 1); }

std::string GetConfigFullPath(std::string_view folder, std::string_view name) {
  std::string path;
  path.reserve(folder.size() + 1 + name.size());
  path += folder;
  if (!folder.empty() && !name.empty()) path += '.';
  path += name;
  return path;
}

std::string NodeClassName(const RuntimeConfigValue& value) {
  static constexpr const char* kinds[] = {
      "EmptyNode",  "Int",    "Long",      "Double", "Bool",     "String",  "DateTime",
      "BinaryInfo", "FlowId", "PackageId", "ItemId", "LadderId", "Formula", "FormulaSegmentation",
      "Group"};
  // Guards the count only; the names must also stay in the variant's order.
  static_assert(std::size(kinds) == std::variant_size_v<RuntimeConfigValue>);
  return std::string("RuntimeConfig") + kinds[value.index()];
}

DateTime AsDateTime(std::string_view text, bool ignoreTimezone) {
  std::string iso(text);
  constexpr size_t DateLength = 10, UpToMinutes = 16;
  if (iso.size() > DateLength && iso[DateLength] == ' ') iso[DateLength] = 'T';
  // The search starts after the date, whose own dashes would otherwise pass for an offset. In
  // "2024-03-05 14:07+02:00" it stops at 16, so the face has 16 characters and gets ":00".
  const size_t zone = std::min(iso.find_first_of("Z+-", DateLength), iso.size());
  std::string face = iso.substr(0, zone);
  if (face.size() == UpToMinutes) face += ":00";

  // Both forms must parse, so a malformed offset throws even when the timezone is ignored.
  const auto written = DateTime::ParseIso(face), instant = DateTime::ParseIso(face + iso.substr(zone));
  if (!written || !instant) throw std::invalid_argument("\"" + std::string(text) + "\" is no date and time.");
  return ignoreTimezone ? written->As(DateTime::Kind::Unspecified) : instant->ToLocal();
}

}  // namespace lumora
