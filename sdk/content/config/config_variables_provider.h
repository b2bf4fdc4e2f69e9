#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "sdk/content/config/runtime_config_node.h"

namespace lumora {

// The typed reads of all that has values at dotted paths: trees, groups, game events, the waiting configuration.
// Get throws QVNotFoundValueException or QVWrongTypeException; TryGet answers nothing then.
class IConfigVariablesProvider {
 public:
  virtual ~IConfigVariablesProvider() = default;

  // Null when there is none. A node holds until its tree, or one of the tree's layers, changes.
  virtual const RuntimeConfigNode* TryGetRuntimeNode(std::string_view path) const = 0;
  const RuntimeConfigNode& GetRuntimeNode(std::string_view path) const;
  virtual std::string GetFullPath(std::string_view path) const { return std::string(path); }

  // The three kinds of numbers stand in for each other: a long wraps, a double is cut and stops at the limits.
  int32_t GetInt(std::string_view path) const;
  int64_t GetLong(std::string_view path) const;
  double GetDouble(std::string_view path) const;
  bool GetBool(std::string_view path) const;
  std::string GetString(std::string_view path) const;
  DateTime GetDateTime(std::string_view path) const;
  QVBinaryInfo GetBinaryInfo(std::string_view path) const;
  int64_t GetFlowId(std::string_view path) const;
  Guid GetPackageId(std::string_view path) const;
  Guid GetItemId(std::string_view path) const;
  Guid GetLadderId(std::string_view path) const;
  std::shared_ptr<const Formula> GetFormula(std::string_view path) const;
  std::shared_ptr<const FormulaSegmentation> GetFormulaSegmentation(std::string_view path) const;

  std::optional<int32_t> TryGetInt(std::string_view path) const;
  std::optional<int64_t> TryGetLong(std::string_view path) const;
  std::optional<double> TryGetDouble(std::string_view path) const;
  std::optional<bool> TryGetBool(std::string_view path) const;
  std::optional<std::string> TryGetString(std::string_view path) const;
  std::optional<DateTime> TryGetDateTime(std::string_view path) const;
  std::optional<QVBinaryInfo> TryGetBinaryInfo(std::string_view path) const;
  std::optional<int64_t> TryGetFlowId(std::string_view path) const;
  std::optional<Guid> TryGetPackageId(std::string_view path) const;
  std::optional<Guid> TryGetItemId(std::string_view path) const;
  std::optional<Guid> TryGetLadderId(std::string_view path) const;
  std::shared_ptr<const Formula> TryGetFormula(std::string_view path) const;
  std::shared_ptr<const FormulaSegmentation> TryGetFormulaSegmentation(std::string_view path) const;

 protected:
  virtual bool ConvertsNumbers() const { return true; }
  // Throws the error of a read that has not found a value of this kind.
  [[noreturn]] void FailToRead(std::string_view path, const RuntimeConfigValue& expected) const;

 private:
  template <class Kind>
  const Kind* TryRead(std::string_view path) const;
  template <class Kind>
  const Kind& Read(std::string_view path) const;
  template <class Number>
  std::optional<Number> TryReadNumber(std::string_view path) const;
};

}  // namespace lumora
