#include "sdk/core/persistence/joint_save.h"

#include <optional>

#include "base/files.h"
#include "base/json.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/persistence/persistence_manager.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {
namespace {

// Whether the file is there, so that not every write has to ask the disk.
struct Unfinished {
  std::optional<bool> isThere;
};

// Puts each text into the file of its name; then the joint one can go.
bool Spread(SdkRuntime& sdk, const Json& all) {
  for (const auto& [name, text] : all.Members())
    if (!sdk.setup.writeFile(sdk.paths.User.In(std::filesystem::path(name).filename()), text.Text())) return false;
  if (!RemoveFile(sdk.paths.User.UnfinishedSave)) return false;
  sdk.Use<Unfinished>().isThere = false;
  return true;
}

}  // namespace

bool JointSave::Write(SdkRuntime& sdk, const std::vector<PreparedState>& states) {
  if (sdk.paths.User.Folder.empty()) return true;
  Json all = Json::Object();
  for (const PreparedState& state : states)
    all.Members().push_back({state.file->file.DataPath.filename().string(), state.text});
  if (!Finish(sdk) || !sdk.setup.writeFile(sdk.paths.User.UnfinishedSave, all.Write())) {
    QVDebug::AppFlow.LogError("JointSave:: Can't write \"{0}\".", {sdk.paths.User.UnfinishedSave.filename()});
    return false;
  }
  sdk.Use<Unfinished>().isThere = true;
  for (const PreparedState& state : states) state.file->HasWritten(state);
  Spread(sdk, all);
  return true;
}

bool JointSave::IsUnfinished(SdkRuntime& sdk) {
  auto& isThere = sdk.Use<Unfinished>().isThere;
  if (!isThere) isThere = std::filesystem::exists(sdk.paths.User.UnfinishedSave);
  return *isThere;
}

bool JointSave::Finish(SdkRuntime& sdk) {
  if (sdk.paths.User.Folder.empty() || !IsUnfinished(sdk)) return true;
  const auto& path = sdk.paths.User.UnfinishedSave;
  try {
    return Spread(sdk, Json::Parse(ReadFile(path).value_or("{}")));
  } catch (const std::exception& error) {
    QVDebug::AppFlow.LogError("JointSave:: Can't read \"{0}\": {1}", {path.filename(), error.what()});
    return Spread(sdk, Json::Object());
  }
}

}  // namespace lumora
