/*
 * Turns the one virtual lookup, TryGetRuntimeNode, into typed reads. Each read finds a node,
 * checks which kind of value it holds and hands back a copy, or a shared pointer for formulas, so
 * that the result doesn't hang on the node, which a change of the tree may end. Numbers take a
 * path of their own, as they may convert. A Get that comes away empty ends in FailToRead, which
 * looks the path up again to choose the error.
 */
#include "sdk/content/config/config_variables_provider.h"

#include <cmath>
#include <limits>

#include "sdk/core/sdk_exceptions.h"

namespace lumora {

namespace {

// Brings a double into the range of an integer type before the cast, because casting a value that
// doesn't fit is undefined behaviour. For a floating type it's a plain cast.
template <class Number>
Number CutToFit(double value) {
  using Limits = std::numeric_limits<Number>;
  if constexpr (Limits::is_integer) {
    // NaN fails both comparisons below and would otherwise reach the cast.
    if (std::isnan(value)) return 0;
    if (value <= static_cast<double>(Limits::min())) return Limits::min();
    // The largest int64_t has no exact double and rounds up to 2^63, which no longer fits. Hence
    // the test includes equality: 2^63 itself must stop here.
    if (value >= static_cast<double>(Limits::max())) return Limits::max();
  }
  return static_cast<Number>(value);
}

// Copies the value itself, so that no pointer into the node leaves this class.
template <class Kind>
std::optional<Kind> CopyOfFound(const Kind* found) {
  return found ? std::optional(*found) : std::nullopt;
}
template <class Kind>
auto IdOfFound(const Kind* found) {
  return found ? std::optional(found->Id) : std::nullopt;
}

using Provider = IConfigVariablesProvider;

}  // namespace

const RuntimeConfigNode& Provider::GetRuntimeNode(std::string_view path) const {
  const RuntimeConfigNode* node = TryGetRuntimeNode(path);
  return node ? *node : throw QVNotFoundValueException(GetFullPath(path));
}

// To be called only after a read has failed. A missing path throws QVNotFoundValueException from
// GetRuntimeNode while the arguments are being built, so the wrong type is reported only for a
// node that exists. Of the expected value just its kind matters, so callers pass a default one.
void Provider::FailToRead(std::string_view path, const RuntimeConfigValue& expected) const {
  throw QVWrongTypeException(GetFullPath(path), NodeClassName(expected), NodeClassName(GetRuntimeNode(path).Value));
}

// Null both for a missing node and for one of another kind; FailToRead tells the two apart.
template <class Kind>
const Kind* Provider::TryRead(std::string_view path) const {
  const RuntimeConfigNode* node = TryGetRuntimeNode(path);
  return node ? node->As<Kind>() : nullptr;
}

// The reference points into the node, so callers copy from it at once. No return follows
// FailToRead, as that never comes back.
template <class Kind>
const Kind& Provider::Read(std::string_view path) const {
  if (const Kind* value = TryRead<Kind>(path)) return *value;
  FailToRead(path, Kind());
}

// An exact match comes first and works even where conversion is switched off. Otherwise the int,
// the long and the double are tried in turn: a long of 4294967301 read as int32_t gives 5, a
// double of -2.9 gives -2.
template <class Number>
std::optional<Number> Provider::TryReadNumber(std::string_view path) const {
  const RuntimeConfigNode* node = TryGetRuntimeNode(path);
  if (!node) return {};
  if (const Number* same = node->As<Number>()) return *same;
  if (!ConvertsNumbers()) return {};
  if (const auto* value = node->As<RuntimeConfigInt>()) return static_cast<Number>(*value);
  if (const auto* value = node->As<RuntimeConfigLong>()) return static_cast<Number>(*value);
  if (const auto* value = node->As<RuntimeConfigDouble>()) return CutToFit<Number>(*value);
  return {};
}

// Goes through TryGetInt, so it accepts the same conversions; what fails is a missing path or a
// value that can't be converted.
int32_t Provider::GetInt(std::string_view path) const {
  if (const auto value = TryGetInt(path)) return *value;
  FailToRead(path, RuntimeConfigInt());
}
int64_t Provider::GetLong(std::string_view path) const {
  if (const auto value = TryGetLong(path)) return *value;
  FailToRead(path, RuntimeConfigLong());
}
double Provider::GetDouble(std::string_view path) const {
  if (const auto value = TryGetDouble(path)) return *value;
  FailToRead(path, RuntimeConfigDouble());
}
bool Provider::GetBool(std::string_view path) const { return Read<RuntimeConfigBool>(path); }
std::string Provider::GetString(std::string_view path) const { return Read<RuntimeConfigString>(path); }
DateTime Provider::GetDateTime(std::string_view path) const { return Read<RuntimeConfigDateTime>(path); }
// The node holds a shared pointer; this copies the record behind it.
QVBinaryInfo Provider::GetBinaryInfo(std::string_view path) const { return *Read<RuntimeConfigBinaryInfo>(path); }
int64_t Provider::GetFlowId(std::string_view path) const { return Read<RuntimeConfigFlowId>(path).Id; }
Guid Provider::GetPackageId(std::string_view path) const { return Read<RuntimeConfigPackageId>(path).Id; }
Guid Provider::GetItemId(std::string_view path) const { return Read<RuntimeConfigItemId>(path).Id; }
Guid Provider::GetLadderId(std::string_view path) const { return Read<RuntimeConfigLadderId>(path).Id; }
RuntimeConfigFormula Provider::GetFormula(std::string_view path) const { return Read<RuntimeConfigFormula>(path); }
RuntimeConfigFormulaSegmentation Provider::GetFormulaSegmentation(std::string_view path) const {
  return Read<RuntimeConfigFormulaSegmentation>(path);
}

std::optional<int32_t> Provider::TryGetInt(std::string_view path) const { return TryReadNumber<int32_t>(path); }
std::optional<int64_t> Provider::TryGetLong(std::string_view path) const { return TryReadNumber<int64_t>(path); }
std::optional<double> Provider::TryGetDouble(std::string_view path) const { return TryReadNumber<double>(path); }
std::optional<bool> Provider::TryGetBool(std::string_view path) const {
  return CopyOfFound(TryRead<RuntimeConfigBool>(path));
}
std::optional<std::string> Provider::TryGetString(std::string_view path) const {
  return CopyOfFound(TryRead<RuntimeConfigString>(path));
}
std::optional<DateTime> Provider::TryGetDateTime(std::string_view path) const {
  return CopyOfFound(TryRead<RuntimeConfigDateTime>(path));
}
std::optional<QVBinaryInfo> Provider::TryGetBinaryInfo(std::string_view path) const {
  const auto* info = TryRead<RuntimeConfigBinaryInfo>(path);
  // Unwraps the shared pointer first, so that the record is copied and a null pointer counts as
  // nothing found.
  return CopyOfFound(info ? info->get() : nullptr);
}
std::optional<int64_t> Provider::TryGetFlowId(std::string_view path) const {
  return IdOfFound(TryRead<RuntimeConfigFlowId>(path));
}
std::optional<Guid> Provider::TryGetPackageId(std::string_view path) const {
  return IdOfFound(TryRead<RuntimeConfigPackageId>(path));
}
std::optional<Guid> Provider::TryGetItemId(std::string_view path) const {
  return IdOfFound(TryRead<RuntimeConfigItemId>(path));
}
std::optional<Guid> Provider::TryGetLadderId(std::string_view path) const {
  return IdOfFound(TryRead<RuntimeConfigLadderId>(path));
}
// The pointer itself can say "nothing", so the empty optional is folded into null.
RuntimeConfigFormula Provider::TryGetFormula(std::string_view path) const {
  return CopyOfFound(TryRead<RuntimeConfigFormula>(path)).value_or(nullptr);
}
RuntimeConfigFormulaSegmentation Provider::TryGetFormulaSegmentation(std::string_view path) const {
  return CopyOfFound(TryRead<RuntimeConfigFormulaSegmentation>(path)).value_or(nullptr);
}

}  // namespace lumora
