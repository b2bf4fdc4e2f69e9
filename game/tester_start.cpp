#include "game/tester_start.h"

#include <algorithm>
#include <cstdio>
#include <memory>
#include <stdexcept>
#include <vector>

#include "base/files.h"
#include "base/log.h"
#include "base/text.h"
#include "base/zip.h"
#include "engine/device/device.h"
#include "engine/device/notification_service.h"
#include "game/command_line.h"
#include "sdk/core/persistence/qv_path.h"
#include "sdk/monitoring/testing/qv_snapshot.h"

namespace lumora {
namespace {

namespace fs = std::filesystem;

// What belongs to the state beside the game's files: the reminders that the device shows, what its store has sold, and
// all that the server within the program knows, which would put its newer state over the older one.
constexpr const char* Surroundings[] = {"store.json", "notifications.json", "store_transactions.json",
                                        "backend/journal"};

fs::path DataFolder() { return Device::Current().persistentData.parent_path(); }
fs::path SurroundingsOf(const std::string& snapshot) {
  return QVSnapshot::GetFullPath(snapshot).replace_extension(".surroundings");
}

void Check(bool isDone, const std::string& what) {
  if (!isDone) throw std::runtime_error(what);
}

std::unique_ptr<ZipReader> OpenArchive(const fs::path& path) {
  std::string error;
  auto archive = ZipReader::Open(path, error);
  Check(archive != nullptr, path.string() + " cannot be read: " + error);
  return archive;
}

void SaveSnapshot(const std::string& name) {
  std::vector<ZipFile> files;
  for (const char* const file : Surroundings)
    if (auto content = ReadFile(DataFolder() / file)) files.push_back({file, std::move(*content)});
  QVSnapshot::SaveSnapshot(name);
  Check(WriteFile(SurroundingsOf(name), WriteZip(files)), "The snapshot cannot be written");
}

// What the player's game has written for the first time since then.
void RemoveLaterFiles(const ZipReader& snapshot) {
  const std::vector<std::string> names = snapshot.Names();
  for (const fs::path& file : QVPath(Device::Current().persistentData).User.All())
    if (fs::is_regular_file(file) && std::ranges::count(names, file.filename().string()) == 0)
      Check(RemoveFile(file), file.string() + " cannot be removed");
}

void LoadSnapshot(const std::string& name) {
  Check(QVSnapshot::IsSnapshotExists(name),
        "There is no snapshot \"" + name + "\", but: " + Join(QVSnapshot::GetAllSnapshots(), ", "));
  const bool hasSurroundings = fs::exists(SurroundingsOf(name));  // older ones are of the game's files alone
  const auto surroundings = hasSurroundings ? OpenArchive(SurroundingsOf(name)) : nullptr;
  Check(QVSnapshot::LoadSnapshot(name), "The snapshot \"" + name + "\" cannot be brought back");
  RemoveLaterFiles(*OpenArchive(QVSnapshot::GetFullPath(name)));
  if (!surroundings) return;
  for (const char* const file : Surroundings) {
    const auto content = surroundings->Read(file);
    Check(content ? WriteFile(DataFolder() / file, *content) : RemoveFile(DataFolder() / file),
          std::string(file) + " cannot be written");
  }
  Device::Current().KeepDataIn(DataFolder());  // the device has read its files already
}

}  // namespace

void PrepareForTesters(const CommandLine& options) {
  if (!options.saveSnapshot.empty()) SaveSnapshot(options.saveSnapshot);
  if (!options.loadSnapshot.empty()) {
    LoadSnapshot(options.loadSnapshot);
    if (!options.backend.empty() && options.backend != "none")
      log::Warning("The server at " + options.backend + " may know a newer state, and put it over the snapshot's");
  }
  if (options.tapped >= 0 && !Device::Current().notifications->Tap(options.tapped))
    throw std::runtime_error("No notification " + std::to_string(options.tapped) + " is shown");
}

void ListNotifications() {
  for (const PostedNotification& posted : Device::Current().notifications->Shown())
    std::printf("%d  %s  %s: %s\n", posted.id, posted.notification.fireTime.ToLocal().Text("yyyy-MM-dd HH:mm").c_str(),
                posted.notification.title.c_str(), posted.notification.text.c_str());
}

}  // namespace lumora
