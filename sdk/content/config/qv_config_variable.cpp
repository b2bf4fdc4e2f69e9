/*
 * Turns the nodes of a configuration into the objects the game receives, and into text for
 * display. Both conversions visit the node's variant with a struct of overloads, where an exact
 * overload wins over the generic one at the end. The two generic overloads differ: the first
 * answers null for what the game does not get, the second prints the guid of whatever has one.
 */
#include "sdk/content/config/qv_config_variable.h"

#include "backend/api/pelagon_common.h"
#include "sdk/content/config/config_tree.h"
#include "sdk/content/config/qv_config_group.h"
#include "sdk/core/generic_variable.h"

namespace lumora {
namespace {

// Holds references, so it may live no longer than the visit. A kind newly added to the variant
// falls silently to the last overload and yields null until it gets its own.
struct ApiVariableMaker {
  using Variable = std::shared_ptr<QVConfigVariable>;
  const RuntimeConfigNode& node;
  const ConfigTree& tree;

  template <class Made, class Value>
  Variable Make(const Value& value) const {
    return std::make_shared<Made>(node, value);
  }
  Variable operator()(const RuntimeConfigInt& value) const { return Make<QVConfigInt>(value); }
  Variable operator()(const RuntimeConfigLong& value) const { return Make<QVConfigLong>(value); }
  Variable operator()(const RuntimeConfigDouble& value) const { return Make<QVConfigDouble>(value); }
  Variable operator()(const RuntimeConfigBool& value) const { return Make<QVConfigBool>(value); }
  Variable operator()(const RuntimeConfigString& value) const { return Make<QVConfigString>(value); }
  Variable operator()(const RuntimeConfigDateTime& value) const { return Make<QVConfigDateTime>(value); }
  // Dereferences the shared pointer, which therefore must not be null; the variable gets its own
  // copy of the file's info.
  Variable operator()(const RuntimeConfigBinaryInfo& value) const { return Make<QVConfigBinary>(*value); }
  Variable operator()(const RuntimeConfigFlowId& value) const { return Make<QVFlowId>(value.Id); }
  Variable operator()(const RuntimeConfigPackageId& value) const { return Make<QVPackageId>(value.Id); }
  Variable operator()(const RuntimeConfigItemId& value) const { return Make<QVItemId>(value.Id); }
  // The group shares ownership of the tree, so the tree must itself be owned by a shared_ptr;
  // otherwise shared_from_this throws std::bad_weak_ptr.
  Variable operator()(const RuntimeConfigGroup&) const { return Make<QVConfigGroup>(tree.shared_from_this()); }
  Variable operator()(const auto&) const { return nullptr; }
};

struct NodeDisplayText {
  using Text = std::optional<std::string>;
  Text operator()(const RuntimeConfigEmptyNode&) const { return {}; }
  Text operator()(const RuntimeConfigInt& value) const { return std::to_string(value); }
  Text operator()(const RuntimeConfigLong& value) const { return std::to_string(value); }
  Text operator()(const RuntimeConfigDouble& value) const { return GenericVariable{Float64Variable(value)}.Text(); }
  Text operator()(const RuntimeConfigBool& value) const { return value ? "True" : "False"; }
  Text operator()(const RuntimeConfigString& value) const { return value; }
  Text operator()(const RuntimeConfigDateTime& value) const { return value.Text("yyyy-MM-ddTHH:mm:ss.fffzzz"); }
  // Name "a.txt" with id 3 and version 2 gives "a.txt (Id: 3, Version: 2)".
  Text operator()(const RuntimeConfigBinaryInfo& file) const {
    return file->Name + " (Id: " + std::to_string(file->FileId) + ", Version: " + std::to_string(file->Version) + ")";
  }
  Text operator()(const RuntimeConfigFlowId& value) const { return std::to_string(value.Id); }
  Text operator()(const RuntimeConfigFormula& formula) const { return formula->Raw; }
  Text operator()(const RuntimeConfigFormulaSegmentation&) const { return "formula segmentation"; }
  Text operator()(const RuntimeConfigGroup&) const { return "group"; }
  // Takes the three kinds whose Id is a Guid. A new kind without such an Id fails to compile here,
  // unlike in ApiVariableMaker.
  Text operator()(const auto& packageItemOrLadder) const { return packageItemOrLadder.Id.Text(); }
};

}  // namespace

std::shared_ptr<QVConfigVariable> ConfigVariableUtils::ConvertToApiVariable(const RuntimeConfigNode& node,
                                                                            const ConfigTree& tree) {
  return std::visit(ApiVariableMaker{node, tree}, node.Value);
}

std::optional<std::string> ConfigVariableUtils::GetStringValue(const RuntimeConfigNode* node) {
  // A missing node reads as the text "null", whereas an empty node gives no text at all.
  return node ? std::visit(NodeDisplayText(), node->Value) : "null";
}

}  // namespace lumora
