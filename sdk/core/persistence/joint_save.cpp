#include "sdk/core/persistence/joint_save.h"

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

// The texts by the names of their files. A joint file that cannot be read is kept aside, and holds none.
Json ReadJointFile(SdkRuntime& sdk) {
  const auto& path = sdk.paths.User.UnfinishedSave;
  try {
    const auto text = ReadFile(path);
    if (!text) throw std::runtime_error("It cannot be opened.");
    Json all = Json::Parse(*text);
    for (const auto& part : all.Members()) part.value.Text();
    return all;
  } catch (const std::exception& error) {
    QVDebug::AppFlow.LogError("JointSave:: Can't read \"{0}\": {1}", {path.filename(), error.what()});
    PersistenceManager(sdk, {.DataPath = path}).KeepAside();
    return Json::Object();
  }
}

// Puts each text into the file of its name; then the joint one can go.
std::error_code Spread(SdkRuntime& sdk, const Json& all) {
  const auto refused = [&sdk](const std::filesystem::path& file) {
    const std::error_code why = LastRefusal();
    PersistenceManager::ReportRefusal(sdk, file, why);
    return why;
  };
  for (const auto& [name, text] : all.Members()) {
    const auto file = sdk.paths.User.In(std::filesystem::path(name).filename());
    if (!sdk.setup.writeFile(file, text.Text())) return refused(file);
  }
  if (!RemoveFile(sdk.paths.User.UnfinishedSave)) return refused(sdk.paths.User.UnfinishedSave);
  sdk.Use<Unfinished>().isThere = false;
  return {};
}

}  // namespace

bool JointSave::Write(SdkRuntime& sdk, const std::vector<PreparedState>& states) {
  if (sdk.paths.User.Folder.empty()) return true;
  Json all = Json::Object();
  for (const PreparedState& state : states)
    all.Members().push_back({state.file->file.DataPath.filename().string(), state.text});
  std::error_code refusal = Finish(sdk);
  if (!refusal && !sdk.setup.writeFile(sdk.paths.User.UnfinishedSave, all.Write())) refusal = LastRefusal();
  if (refusal) {
    PersistenceManager::ReportRefusal(sdk, sdk.paths.User.UnfinishedSave, refusal);
    return false;
  }
  sdk.Use<Unfinished>().isThere = true;
  for (const PreparedState& state : states) state.file->MarkWritten(state);
  Spread(sdk, all);
  return true;
}

bool JointSave::IsUnfinished(SdkRuntime& sdk) {
  auto& isThere = sdk.Use<Unfinished>().isThere;
  std::error_code unknown;
  if (!isThere) isThere = std::filesystem::exists(sdk.paths.User.UnfinishedSave, unknown);
  return *isThere;
}

std::error_code JointSave::Finish(SdkRuntime& sdk) {
  if (sdk.paths.User.Folder.empty() || !IsUnfinished(sdk)) return {};
  return Spread(sdk, ReadJointFile(sdk));
}

std::optional<std::string> JointSave::TextFor(SdkRuntime& sdk, const std::filesystem::path& file) {
  if (sdk.paths.User.Folder.empty() || !IsUnfinished(sdk) || file.parent_path() != sdk.paths.User.Folder) return {};
  const Json all = ReadJointFile(sdk);
  const Json* text = all.Find(file.filename().string());
  return text ? std::optional(text->Text()) : std::nullopt;
}

}  // namespace lumora
