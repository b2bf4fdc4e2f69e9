#include "puzzle/view/replays/replay_storage.h"

#include <algorithm>
#include <stdexcept>

#include "base/files.h"
#include "base/zembla_logger.h"
#include "engine/device/device.h"
#include "puzzle/view/level_resources.h"

namespace lumora {
namespace {

std::vector<std::string> ReadReplayNames(const Json& list) {
  std::vector<std::string> names;
  if (list.IsNull()) return names;
  for (const Json& item : list.Items()) {
    // Files of these names will be deleted one day: none may lie elsewhere.
    if (std::filesystem::path(item.Text()).has_parent_path()) item.Fail("expected the name of a file");
    names.push_back(item.Text());
  }
  return names;
}

void RemoveIfThere(const std::filesystem::path& file) {
  std::error_code ignored;
  std::filesystem::remove(file, ignored);
}

}  // namespace

ReplayFolder ReplayFolder::OfDevice() { return {Device::Current().persistentData / "Replays"}; }

ReplayStorage::ReplayStorage(ReplayFolder folder, Assets& assets) : folder(std::move(folder.path)), assets(assets) {
  try {
    if (const auto text = ReadFile(IndexFile())) meta = ReadReplayNames(Json::Parse(*text));
  } catch (const JsonError& error) {
    ZemblaLogger::LogError("Can't deserialize replays: \"{0}\".", {error.what()});
    RemoveIfThere(IndexFile());
  }
}

std::shared_ptr<Replay> ReplayStorage::GetReplay(int index) const {
  if (index < 0 || index >= std::ssize(meta)) return nullptr;
  const std::filesystem::path file = folder / meta[static_cast<size_t>(index)];
  const auto text = ReadFile(file);
  if (!text) return nullptr;
  try {
    return std::make_shared<Replay>(Replay::Read(Json::Parse(*text), LoadCatalogue(assets)));
  } catch (const JsonError& error) {
    throw std::runtime_error("The replay " + file.string() + " is damaged: " + error.what());
  }
}

std::string ReplayStorage::FreeName() const {
  const std::string time = Device::Current().LocalNow().Text("MM-dd-yyyy HH-mm-ss");
  std::string name = time + ".txt";
  for (int count = 2; std::ranges::count(meta, name); ++count) name = time + " (" + std::to_string(count) + ").txt";
  return name;
}

void ReplayStorage::AddReplay(const Replay& replay) {
  const std::string name = FreeName();
  const auto kept = meta.end() - static_cast<ptrdiff_t>(std::min(meta.size(), MAX_REPLAYS - 1));
  Json list = Json::List({kept, meta.end()});
  list.Add(name);
  if (!WriteFile(folder / name, replay.Write().Write()) || !WriteFile(IndexFile(), list.Write())) {
    RemoveIfThere(folder / name);
    return ZemblaLogger::LogError("Can't store the replay in {0}", {folder.string()});
  }
  std::for_each(meta.begin(), kept, [this](const std::string& old) { RemoveIfThere(folder / old); });
  meta = ReadReplayNames(list);
}

}  // namespace lumora
