#pragma once
#include <optional>
#include <string>
#include <vector>

#include "backend/api/pelagon2_liveops.h"
#include "sdk/flows/machine/flow_state_data.h"

namespace lumora {

namespace liveops = backend::pelagon2::liveops;

// The model of a flow: the "config.json" of its bundle, or the Content of a shipped one. Its Variables, Nodes and
// Formulas stay text until it is about to run, so that one whose graph is too new for this app still has a name.
class ClientFlow : public liveops::Flow {
 public:
  explicit ClientFlow(std::string document);  // throws when anything else is missing or malformed

  // Reads those three at the first call. False, with one error in the log, when they cannot be read.
  bool InitializeFlowNodesAndFormulas();

  // --- once they are read
  std::string Write() const;
  std::optional<uint16_t> StartNodeId() const;  // the first that is listed
  FlowVariables DefaultVariables() const;
  std::vector<int64_t> GetAllUsedEvents() const;
  std::vector<std::string> GetAllExpressionMembers() const;

 private:
  std::string document;
  std::optional<bool> initializeHeavyItemsResult;
};

}  // namespace lumora
