// Any document of a configuration: it is refused with an exception, or each of its nodes can be read, shown and walked.
#include <cstdlib>

#include "base/log.h"
#include "sdk/content/config/config_tree.h"
#include "sdk/content/config/qv_config_group.h"
#include "sdk/testing.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace lumora;
  log::SetPrinting(false);
  // Made once for all inputs and never deleted, so that an input does not pay for the start of a
  // device.
  static TestDevice* const phone = [] {
    auto* made = new TestDevice;
    made->Start();
    return made;
  }();

  SpeedConfig document;
  try {
    document = SpeedConfig::Parse({reinterpret_cast<const char*>(data), size});
  } catch (const std::exception&) {
    return 0;
  }
  // Copied out now, because the document is moved into the tree below.
  std::vector<std::string> paths;
  for (const auto& [path, node] : document.ConfigNodes) paths.push_back(path);

  const auto tree = std::make_shared<ConfigTree>(phone->Use(), nullptr);
  tree->SetupTree(std::make_shared<SpeedConfig>(std::move(document)));
  tree->RecalculateMutations();
  const QVConfigGroup root = tree->GetRootGroup();
  // Throws, and so ends the run, if the tree writes text that is not JSON.
  Json::Parse(root.ToJson().Write());
  for (const std::string& path : paths) {
    if (!ConfigVariableUtils::GetStringValue(&root.GetRuntimeNode(path))) std::abort();
    root.GetVariable(path);
    // Both conversions must agree on whether a node is a number.
    if (root.TryGetInt(path).has_value() != root.TryGetDouble(path).has_value()) std::abort();
    try {
      // Only invalid_argument is an accepted answer to a text that is no date; another exception
      // ends the run.
      AsDateTime(root.TryGetString(path).value_or("2024-03-05"), false);
    } catch (const std::invalid_argument&) {
    }
  }
  return 0;
}
