#include "sdk/content/config/qv_config_group.h"

#include <algorithm>
#include <array>
#include <stdexcept>

#include "base/text.h"
#include "engine/objects/listless_reader.h"
#include "sdk/content/config/config_tree.h"
#include "sdk/content/formulas/formula_calculator.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {
namespace {

// In the document's order, without those that a prediction hides.
std::vector<const RuntimeConfigNode*> ChildrenOf(const GroupPaths& group, const ConfigTree& tree) {
  std::vector<const RuntimeConfigNode*> children;
  for (const std::string& path : group.FlattenedChilds) {
    if (const RuntimeConfigNode* child = tree.Find(path))
      children.push_back(child);
    else if (!tree.TryGetVariableFromAugury(path))
      throw QVNotFoundValueException(path);
  }
  return children;
}

// Null for what has no plain form.
struct PlainJsonOfNode {
  const ConfigTree& tree;

  Json operator()(const RuntimeConfigGroup& group) const {
    std::vector<Json::Member> members;
    for (const RuntimeConfigNode* child : ChildrenOf(*group, tree))
      if (Json value = std::visit(*this, child->Value); !value.IsNull())
        members.push_back({child->Name, std::move(value)});
    return Json::Object(std::move(members));
  }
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

// For checks of content: all below a group, or what these fields were filled from.
void TellAll(const RuntimeConfigGroup& group, const ConfigTree& tree) {
  for (const RuntimeConfigNode* child : ChildrenOf(*group, tree)) {
    tree.TellRead(GetConfigFullPath(group->AbsolutePath, child->Name));
    if (const auto* below = child->As<RuntimeConfigGroup>()) TellAll(*below, tree);
  }
}
void TellFields(const RuntimeConfigGroup& group, const FieldContent& filled, const ConfigTree& tree) {
  const auto tell = [&](const RuntimeConfigNode& child, const FieldContent& content) {
    tree.TellRead(GetConfigFullPath(group->AbsolutePath, child.Name));
    if (const auto* below = child.As<RuntimeConfigGroup>()) TellFields(*below, content, tree);
  };
  if (filled.shape == FieldContent::Value) return TellAll(group, tree);
  size_t index = 0;
  for (const RuntimeConfigNode* child : ChildrenOf(*group, tree)) {
    if (filled.shape != FieldContent::Object) {
      if (index < filled.size) tell(*child, filled.At(index++).second);
      continue;
    }
    for (const Layout::Field& field : filled.layout->fields)
      if (EqualsIgnoreCase(field.name, child->Name)) tell(*child, field.type->Open(field.In(filled.address)));
  }
}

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

std::vector<const RuntimeConfigNode*> QVConfigGroup::Children() const { return ChildrenOf(*node, *rootTree); }

std::vector<std::shared_ptr<QVConfigVariable>> QVConfigGroup::Variables() const {
  std::vector<std::shared_ptr<QVConfigVariable>> variables;
  for (const RuntimeConfigNode* child : Children()) {
    if (rootTree->IsChecked()) rootTree->TellRead(GetFullPath(child->Name));
    variables.push_back(ConfigVariableUtils::ConvertToApiVariable(*child, *rootTree));
  }
  return variables;
}

std::vector<QVConfigGroup> QVConfigGroup::Groups() const {
  std::vector<QVConfigGroup> groups;
  for (const RuntimeConfigNode* child : Children()) {
    if (!child->As<RuntimeConfigGroup>()) continue;
    if (rootTree->IsChecked()) rootTree->TellRead(GetFullPath(child->Name));
    groups.emplace_back(*child, rootTree);
  }
  return groups;
}

Json QVConfigGroup::ToJson() const {
  if (rootTree->IsChecked()) TellAll(node, *rootTree);
  return PlainJsonOfNode{*rootTree}(node);
}

void QVConfigGroup::Fill(const FieldType& type, void* target) const {
  ListlessReader reader;
  reader.ignoresUnknownKeys = reader.isForgiving = true;
  const Json values = PlainJsonOfNode{*rootTree}(node);
  try {
    type.read(target, values, reader);
  } catch (const JsonError&) {
    for (const Json::Member& value : values.Members()) try {
        type.read(target, Json::Object({value}), reader);
      } catch (const JsonError& error) {
        rootTree->TellRead(GetFullPath(value.key));
        throw std::invalid_argument(GetFullPath(value.key) + ": " + error.reason);
      }
    throw;
  }
  if (rootTree->IsChecked()) TellFields(node, type.Open(target), *rootTree);
}

}  // namespace lumora
