#include "sdk/content/config/config_tree.h"

#include "sdk/content/config/checked_content.h"
#include "sdk/content/config/qv_config_group.h"
#include "sdk/content/formulas/formula_calculator.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/core/settings/settings.h"

namespace lumora {
namespace {

struct SdkLifetime {
  std::shared_ptr<const void> token = std::make_shared<char>();
};

struct ShippedConfig {
  std::shared_ptr<const SpeedConfig> document;  // read when it is first needed
};

}  // namespace

ConfigTree::ConfigTree(SdkRuntime& sdk, const IExperimentsTree* experimentsTree, const IAuguryTree* auguryTree)
    : sdk(sdk),
      sdkIsAlive(sdk.Use<SdkLifetime>().token),
      checked(&sdk.Use<CheckedContent>()),
      experimentsTree(experimentsTree),
      auguryTree(auguryTree),
      document(std::make_shared<SpeedConfig>()) {}

void ConfigTree::SetupTree(std::shared_ptr<const SpeedConfig> newer, std::optional<int64_t> gameEventId) {
  document = std::move(newer);
  treeIdentifier = {document->Version, gameEventId};
  mutationsTree = MutationsTree(document->Mutations);
}

bool ConfigTree::ChangeRawValue(std::string_view fullPath, RuntimeConfigValue value) {
  const auto changed = std::make_shared<SpeedConfig>(*document);
  if (!changed->ConfigNodes.ChangeValue(fullPath, std::move(value))) return false;
  document = changed;
  return true;
}

bool ConfigTree::RecalculateMutations() {
  return Sdk() && mutationsTree.RecalculateMutations(sdk.Get<FormulaCalculator>());
}

QVConfigGroup ConfigTree::GetRootGroup() const { return {document->Root, shared_from_this()}; }

std::optional<std::string> ConfigTree::TryGetStandIn(std::string_view fullPath) const {
  const auto wanted = Sdk() && !treeIdentifier.GameEventId ? TryGetBinaryInfo(fullPath) : std::nullopt;
  if (!wanted || wanted->DelayedDownload) return {};
  auto& shipped = sdk.Use<ShippedConfig>().document;
  if (!shipped) shipped = DefaultConfigUtility::GetDefaultConfig(sdk);
  const RuntimeConfigNode* node = shipped->ConfigNodes.Find(fullPath);
  const auto* file = node ? node->As<RuntimeConfigBinaryInfo>() : nullptr;
  const bool isShipped = file && sdk.Settings().Bundles.BundledFiles.Contains((*file)->Location);
  return isShipped ? std::optional((*file)->Location) : std::nullopt;
}

const RuntimeConfigNode* ConfigTree::TryGetRuntimeNode(std::string_view fullPath) const {
  TellRead(fullPath);
  return Find(fullPath);
}

bool ConfigTree::IsChecked() const { return Sdk() && checked->whenRead; }
void ConfigTree::TellRead(std::string_view fullPath) const {
  if (IsChecked()) checked->whenRead(treeIdentifier.GameEventId, fullPath);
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
  return document->ConfigNodes.Find(fullPath);
}

}  // namespace lumora
