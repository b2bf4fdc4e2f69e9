#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>
#include <vector>

#include "base/date_time.h"
#include "base/guid.h"
#include "base/ordered_map.h"
#include "sdk/content/config/qv_binary_info.h"

namespace lumora::backend::pelagon::common {
struct Formula;
struct FormulaSegmentation;
}  // namespace lumora::backend::pelagon::common

// A configuration in memory is flat: a map from full dotted paths to nodes. All who use one share it, so a tester
// changes a copy.
namespace lumora {

using Formula = backend::pelagon::common::Formula;
using FormulaSegmentation = backend::pelagon::common::FormulaSegmentation;

// --- where a value comes from
struct ConfigSource {};
struct MutationSource {
  std::string MutationId, SegmentId;
};
struct ExperimentSource {
  int64_t ExperimentId = 0;
  uint16_t VariantId = 0;
  std::string SegmentId;
};
struct AugurySource {
  Guid AuguryProblemId;
};
using NodeSource = std::variant<ConfigSource, MutationSource, ExperimentSource, AugurySource>;

// --- what a node holds
using RuntimeConfigInt = int32_t;
using RuntimeConfigLong = int64_t;
using RuntimeConfigDouble = double;
using RuntimeConfigBool = bool;
using RuntimeConfigString = std::string;
using RuntimeConfigDateTime = DateTime;
using RuntimeConfigBinaryInfo = std::shared_ptr<const QVBinaryInfo>;
struct RuntimeConfigFlowId {
  int64_t Id = 0;
};
struct RuntimeConfigPackageId {
  Guid Id;
};
struct RuntimeConfigItemId {
  Guid Id;
};
struct RuntimeConfigLadderId {
  Guid Id;
};
using RuntimeConfigFormula = std::shared_ptr<const Formula>;
using RuntimeConfigFormulaSegmentation = std::shared_ptr<const FormulaSegmentation>;
struct RuntimeConfigEmptyNode {};  // a prediction's answer "no value"
struct GroupPaths {
  std::string AbsolutePath;                  // empty for a root
  std::vector<std::string> FlattenedChilds;  // full paths, in the document's order
};
using RuntimeConfigGroup = std::shared_ptr<const GroupPaths>;

using RuntimeConfigValue =
    std::variant<RuntimeConfigEmptyNode, RuntimeConfigInt, RuntimeConfigLong, RuntimeConfigDouble, RuntimeConfigBool,
                 RuntimeConfigString, RuntimeConfigDateTime, RuntimeConfigBinaryInfo, RuntimeConfigFlowId,
                 RuntimeConfigPackageId, RuntimeConfigItemId, RuntimeConfigLadderId, RuntimeConfigFormula,
                 RuntimeConfigFormulaSegmentation, RuntimeConfigGroup>;

struct RuntimeConfigNode {
  std::string Name;  // empty for a root
  std::shared_ptr<const NodeSource> Source;
  RuntimeConfigValue Value;

  template <class Kind>
  const Kind* As() const {
    return std::get_if<Kind>(&Value);
  }
};

// Nodes by their full paths.
class NodeMap {
 public:
  // Throws std::invalid_argument for a path that is there already.
  void Add(std::string path, RuntimeConfigNode node);
  const RuntimeConfigNode* Find(std::string_view path) const;
  // In place of the old one, if there is one, and it is of the same kind.
  bool ChangeValue(std::string_view path, RuntimeConfigValue value);

  size_t Size() const { return nodes.size(); }
  bool Empty() const { return nodes.empty(); }
  auto begin() const { return nodes.begin(); }  // pairs of path and node, in no order
  auto end() const { return nodes.end(); }

 private:
  struct Hash : detail::TextHash {
    using is_transparent = void;
  };
  std::unordered_map<std::string, RuntimeConfigNode, Hash, std::equal_to<>> nodes;
};

std::string_view PathToName(std::string_view path);  // what follows the last dot
std::string GetConfigFullPath(std::string_view folder, std::string_view name);
std::string NodeClassName(const RuntimeConfigValue& value);  // "RuntimeConfigInt"

// Reads a date and time, with an offset or in the device's zone: as the clock face that is written, or as that instant
// in local time. Throws std::invalid_argument.
DateTime AsDateTime(std::string_view text, bool ignoreTimezone);

}  // namespace lumora
