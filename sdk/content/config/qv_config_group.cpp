#include "sdk/content/config/qv_config_group.h"

#include <algorithm>
#include <array>
#include <set>
#include <stdexcept>

#include "engine/objects/listless_reader.h"
#include "sdk/content/config/config_tree.h"
#include "sdk/content/formulas/formula_calculator.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {
namespace {

// Null for groups, and for what has no plain form.
struct PlainJsonOfValue {
  Json operator()(const RuntimeConfigDateTime& value) const { return value.IsoText(); }
  Json operator()(const RuntimeConfigFlowId& value) const { return value.Id; }
  template <class Kind>
  Json operator()(const Kind& value) const {
    if constexpr (std::is_arithmetic_v<Kind> || std::same_as<Kind, RuntimeConfigString>)
      return value;
    else if constexpr (requires { value.Id.Text(); })
      return value.Id.Text();
    else
      return {};
  }
};

struct IgnoringReader : ListlessReader {
  IgnoringReader() { ignoresUnknownKeys = isForgiving = true; }
  void OnIgnored(const Json& value) override { ignored.insert(value.Column()); }
  std::set<int> ignored;
};

}  // namespace

QVConfigGroup::QVConfigGroup(const RuntimeConfigNode& group, std::shared_ptr<const ConfigTree> tree)
    : QVConfigVariable(group), rootTree(std::move(tree)), node(std::get<RuntimeConfigGroup>(group.Value)) {}

SdkRuntime* QVConfigGroup::Sdk() const { return rootTree->Sdk(); }

std::string QVConfigGroup::GetFullPath(std::string_view path) const {
  return GetConfigFullPath(node->AbsolutePath, path);
}

const RuntimeConfigNode* QVConfigGroup::TryGetRuntimeNode(std::string_view path) const {
  const std::string& own = node->AbsolutePath;
  if (own.empty()) return rootTree->TryGetRuntimeNode(path);
  std::array<char, 256> joined;  // spares nearly all reads an allocation
  if (own.size() + 1 + path.size() > joined.size()) return rootTree->TryGetRuntimeNode(GetFullPath(path));
  char* dot = std::ranges::copy(own, joined.data()).out;
  *dot = '.';
  return rootTree->TryGetRuntimeNode({joined.data(), std::ranges::copy(path, dot + 1).out});
}

QVConfigGroup QVConfigGroup::GetNode(std::string_view path) const {
  if (auto group = TryGetNode(path)) return std::move(*group);
  FailToRead(path, RuntimeConfigGroup());
}

std::optional<QVConfigGroup> QVConfigGroup::TryGetNode(std::string_view path) const {
  const RuntimeConfigNode* found = TryGetRuntimeNode(path);
  if (!found || !found->As<RuntimeConfigGroup>()) return {};
  return QVConfigGroup(*found, rootTree);
}

std::shared_ptr<QVConfigVariable> QVConfigGroup::GetVariable(std::string_view path) const {
  return ConfigVariableUtils::ConvertToApiVariable(GetRuntimeNode(path), *rootTree);
}

std::shared_ptr<QVConfigVariable> QVConfigGroup::TryGetVariable(std::string_view path) const {
  const RuntimeConfigNode* found = TryGetRuntimeNode(path);
  return found ? ConfigVariableUtils::ConvertToApiVariable(*found, *rootTree) : nullptr;
}

FormulaEvaluator QVConfigGroup::GetFormulaEvaluator(std::string_view path) const {
  return {GetFormula(path), LivingSdk().Get<FormulaCalculator>()};
}

std::optional<FormulaEvaluator> QVConfigGroup::TryGetFormulaEvaluator(std::string_view path) const {
  return Sdk() && TryGetFormula(path) ? std::optional(GetFormulaEvaluator(path)) : std::nullopt;
}

SdkRuntime& QVConfigGroup::LivingSdk() const {
  return Sdk() ? *Sdk() : throw SdkNotInitedException("The SDK has ended.");
}

void QVConfigGroup::Fail(std::string_view path, const std::string& reason) const {
  throw std::invalid_argument(GetFullPath(path) + ": " + reason);
}

std::vector<QVConfigGroup::Child> QVConfigGroup::Children() const {
  std::vector<Child> children;
  for (const std::string& path : node->FlattenedChilds) {
    if (const RuntimeConfigNode* child = rootTree->Find(path))
      children.push_back({path, *child});
    else if (!rootTree->TryGetVariableFromAugury(path))
      throw QVNotFoundValueException(path);
  }
  return children;
}

std::vector<std::shared_ptr<QVConfigVariable>> QVConfigGroup::Variables() const {
  std::vector<std::shared_ptr<QVConfigVariable>> variables;
  for (const auto& [path, child] : Children()) {
    rootTree->TellRead(path);
    variables.push_back(ConfigVariableUtils::ConvertToApiVariable(child, *rootTree));
  }
  return variables;
}

std::vector<QVConfigGroup> QVConfigGroup::Groups() const {
  std::vector<QVConfigGroup> groups;
  for (const auto& [path, child] : Children()) {
    if (!child.As<RuntimeConfigGroup>()) continue;
    rootTree->TellRead(path);
    groups.emplace_back(child, rootTree);
  }
  return groups;
}

Json QVConfigGroup::ToJson() const {
  std::vector<const std::string*> paths;
  Json json = ToJson(paths);
  for (const std::string* const path : paths) rootTree->TellRead(*path);
  return json;
}

// Each value gets the number of its path, from 1 on, in the place of its column.
Json QVConfigGroup::ToJson(std::vector<const std::string*>& paths) const {
  std::vector<Json::Member> members;
  for (const auto& [path, child] : Children()) {
    paths.push_back(&path);
    const int number = std::ssize(paths);
    Json value = child.As<RuntimeConfigGroup>() ? QVConfigGroup(child, rootTree).ToJson(paths)
                                                : std::visit(PlainJsonOfValue(), child.Value);
    value.PlaceAt(0, number);
    if (!value.IsNull()) members.push_back({child.Name, std::move(value)});
  }
  return Json::Object(std::move(members));
}

void QVConfigGroup::Fill(const FieldType& type, void* target) const {
  std::vector<const std::string*> paths;
  const Json json = ToJson(paths);
  IgnoringReader reader;
  try {
    type.read(target, json, reader);
  } catch (const JsonError& error) {
    throw std::invalid_argument((error.column > 0 ? *paths[error.column - 1] : node->AbsolutePath) + ": " +
                                error.reason);
  }
  const std::string* ignored = nullptr;
  for (int number = 1; number <= std::ssize(paths); ++number) {
    const std::string& path = *paths[number - 1];
    if (ignored && path.starts_with(*ignored) && path[ignored->size()] == '.') continue;
    ignored = reader.ignored.contains(number) ? &path : nullptr;
    if (!ignored) rootTree->TellRead(path);
  }
}

}  // namespace lumora
