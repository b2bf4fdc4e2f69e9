#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>

#include "sdk/content/config/config_variables_provider.h"
#include "sdk/content/config/speed_config.h"

namespace lumora {

class QVConfigGroup;
struct CheckedContent;

// Tells the experiments which tree asks.
struct TreeIdentifier {
  uint32_t Version = 0;
  std::optional<int64_t> GameEventId{};  // none for the configuration
};

class IExperimentsTree {
 public:
  virtual const RuntimeConfigNode* TryGetNode(std::string_view fullPath, const TreeIdentifier& tree) const = 0;

 protected:
  ~IExperimentsTree() = default;
};

class IAuguryTree {
 public:
  // A RuntimeConfigEmptyNode hides what the layers below have.
  virtual const RuntimeConfigNode* TryGetNode(std::string_view fullPath) const = 0;

 protected:
  ~IAuguryTree() = default;
};

// A document with what overrides it. Of four layers the first that answers decides: experiments, predictions,
// mutations, the document. Make it with std::make_shared: the groups that it hands out keep it, and read through it
// even after it has taken in another document. Once the SDK has ended, only the last two layers are left.
class ConfigTree : public IConfigVariablesProvider, public std::enable_shared_from_this<ConfigTree> {
 public:
  // The layers may be null, and else live as long as the SDK, whose calculator and files serve the tree.
  ConfigTree(SdkRuntime& sdk, const IExperimentsTree* experimentsTree, const IAuguryTree* auguryTree = nullptr);

  void SetupTree(std::shared_ptr<const SpeedConfig> newer, std::optional<int64_t> gameEventId = {});
  bool RecalculateMutations();  // true when something has changed

  // A tester's value in place of the document's, for as long as that is in force. What lies over it goes on hiding it.
  bool ChangeRawValue(std::string_view fullPath, RuntimeConfigValue value);

  uint32_t Version() const { return treeIdentifier.Version; }
  DateTime UpdatedAt() const { return document->UpdatedAt; }
  MutationsTree& Mutations() { return mutationsTree; }
  const MutationsTree& Mutations() const { return mutationsTree; }
  SdkRuntime* Sdk() const { return sdkIsAlive.expired() ? nullptr : &sdk; }  // null once it has ended

  const RuntimeConfigNode* TryGetRuntimeNode(std::string_view fullPath) const final;
  const RuntimeConfigNode* Find(std::string_view fullPath) const;  // the same, but no check of content hears of it
  void TellRead(std::string_view fullPath) const;                  // to this check
  bool IsChecked() const;
  QVConfigGroup GetRootGroup() const;  // its GetNode leads to the others
  // The location of the file that the game ships at this path of the configuration: it stands in for one that cannot
  // be read, unless that is one which comes later anyway.
  std::optional<std::string> TryGetStandIn(std::string_view fullPath) const;

  // Each layer by itself.
  const RuntimeConfigNode* TryGetVariableFromExperiments(std::string_view fullPath) const;
  const RuntimeConfigNode* TryGetVariableFromAugury(std::string_view fullPath) const;
  const RuntimeConfigNode* TryGetVariableFromMutations(std::string_view fullPath) const;
  const RuntimeConfigNode* TryGetVariableFromRawConfig(std::string_view fullPath) const;

 private:
  SdkRuntime& sdk;
  std::weak_ptr<const void> sdkIsAlive;
  const CheckedContent* checked;
  const IExperimentsTree* experimentsTree;
  const IAuguryTree* auguryTree;
  TreeIdentifier treeIdentifier;
  MutationsTree mutationsTree;
  std::shared_ptr<const SpeedConfig> document;
};

}  // namespace lumora
