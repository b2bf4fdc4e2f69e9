/*
 * Defines the typed objects that hand configuration values to the game. Each carries the name and
 * source of its node, a value, and a type tag given as a template argument. Callers get them as
 * pointers to the base and use Type() or As() to reach the concrete value.
 */
#pragma once
#include <memory>
#include <optional>
#include <string>

#include "sdk/content/config/runtime_config_node.h"

// The nodes of a configuration, as the game gets them.
namespace lumora {

class ConfigTree;

enum class QVConfigDataType { String, Int, Long, Double, Bool, DateTime, Binary, Group, PackageId, ItemId, FlowId };

struct QVConfigVariable {
  explicit QVConfigVariable(const RuntimeConfigNode& node) : Name(node.Name), Source(node.Source) {}
  virtual ~QVConfigVariable() = default;
  virtual QVConfigDataType Type() const = 0;

  // Null if the object is of another type. Nothing is converted: an int variable asked for as
  // QVConfigLong gives null.
  template <class Variable>
  const Variable* As() const {
    return dynamic_cast<const Variable*>(this);
  }

  std::string Name;
  // Shared with the node, not copied.
  std::shared_ptr<const NodeSource> Source;
};

// The tag keeps apart types with the same content: QVPackageId and QVItemId both hold a Guid, yet
// a cast from one to the other fails.
template <class T, QVConfigDataType type>
struct QVConfigValue : QVConfigVariable {
  QVConfigValue(const RuntimeConfigNode& node, T value) : QVConfigVariable(node), Value(std::move(value)) {}
  QVConfigDataType Type() const override { return type; }
  // Returns a reference into this object, so it must not be kept longer than the variable.
  operator const T&() const { return Value; }
  T Value;
};
using QVConfigString = QVConfigValue<std::string, QVConfigDataType::String>;
using QVConfigInt = QVConfigValue<int32_t, QVConfigDataType::Int>;
using QVConfigLong = QVConfigValue<int64_t, QVConfigDataType::Long>;
using QVConfigDouble = QVConfigValue<double, QVConfigDataType::Double>;
using QVConfigBool = QVConfigValue<bool, QVConfigDataType::Bool>;
using QVConfigDateTime = QVConfigValue<DateTime, QVConfigDataType::DateTime>;
using QVConfigBinary = QVConfigValue<QVBinaryInfo, QVConfigDataType::Binary>;
using QVPackageId = QVConfigValue<Guid, QVConfigDataType::PackageId>;
using QVItemId = QVConfigValue<Guid, QVConfigDataType::ItemId>;
using QVFlowId = QVConfigValue<int64_t, QVConfigDataType::FlowId>;

struct ConfigVariableUtils {
  // Null for a ladder's id, a formula, a segmentation and the empty node.
  static std::shared_ptr<QVConfigVariable> ConvertToApiVariable(const RuntimeConfigNode& node, const ConfigTree& tree);
  static std::optional<std::string> GetStringValue(const RuntimeConfigNode* node);  // to show; none for the empty node
};

}  // namespace lumora
