#include "sdk/content/config/config_tree.h"

#include "sdk/content/config/qv_config_group.h"
#include "sdk/content/formulas/formula_calculator.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {
namespace {
struct SdkLifetime {
  std::shared_ptr<const void> token = std::make_shared<char>();
};
}  // namespace

ConfigTree::ConfigTree(SdkRuntime& sdk, const IExperimentsTree* experimentsTree, const IAuguryTree* auguryTree)
    : sdk(sdk),
      sdkIsAlive(sdk.Use<SdkLifetime>().token),
      whenRead(sdk.setup.configRead),
      experimentsTree(experimentsTree),
      auguryTree(auguryTree) {}

void ConfigTree::SetupTree(SpeedConfig document, std::optional<int64_t> gameEventId) {
  treeIdentifier = {document.Version, gameEventId};
  mutationsTree = MutationsTree(std::move(document.Mutations));
  rawConfigTree = std::move(document);
}

bool ConfigTree::RecalculateMutations() {
  return Sdk() && mutationsTree.RecalculateMutations(sdk.Get<FormulaCalculator>());
}

QVConfigGroup ConfigTree::GetRootGroup() const { return {rawConfigTree.Root, shared_from_this()}; }

const RuntimeConfigNode* ConfigTree::TryGetRuntimeNode(std::string_view fullPath) const {
  TellRead(fullPath);
  return Find(fullPath);
}

void ConfigTree::TellRead(std::string_view fullPath) const {
  if (whenRead) whenRead(treeIdentifier.GameEventId, fullPath);
}

const RuntimeConfigNode* ConfigTree::Find(std::string_view fullPath) const {
  if (const auto* node = TryGetVariableFromExperiments(fullPath)) return node;
  if (const auto* node = TryGetVariableFromAugury(fullPath)) return node->As<RuntimeConfigEmptyNode>() ? nullptr : node;
  if (const auto* node = TryGetVariableFromMutations(fullPath)) return node;
  return TryGetVariableFromRawConfig(fullPath);
}

const RuntimeConfigNode* ConfigTree::TryGetVariableFromExperiments(std::string_view fullPath) const {
  return experimentsTree && Sdk() ? experimentsTree->TryGetNode(fullPath, treeIdentifier) : nullptr;
}
const RuntimeConfigNode* ConfigTree::TryGetVariableFromAugury(std::string_view fullPath) const {
  return auguryTree && Sdk() ? auguryTree->TryGetNode(fullPath) : nullptr;
}
const RuntimeConfigNode* ConfigTree::TryGetVariableFromMutations(std::string_view fullPath) const {
  return mutationsTree.TryGetNode(fullPath);
}
const RuntimeConfigNode* ConfigTree::TryGetVariableFromRawConfig(std::string_view fullPath) const {
  return rawConfigTree.ConfigNodes.Find(fullPath);
}

}  // namespace lumora
