#include "sdk/monitoring/testing/qv_snapshot.h"

#include <algorithm>
#include <stdexcept>

#include "base/files.h"
#include "base/log.h"
#include "base/text.h"
#include "base/zip.h"
#include "engine/device/device.h"
#include "sdk/core/persistence/qv_path.h"

namespace lumora {
namespace {

namespace fs = std::filesystem;

constexpr const char* SnapshotExtension = ".snp";

const fs::path& StatesFolder() {
  const fs::path& folder = Device::Current().persistentData;
  return folder.empty() ? throw std::runtime_error("This device keeps no files") : folder;
}

// Beside the game's files, so that the snapshots stay when those are cleared.
fs::path SnapshotsFolder() { return StatesFolder().parent_path() / "Editor Default Resources" / "Snapshots"; }

bool IsBareName(const std::string& name) {
  return !name.empty() && name != "." && name != ".." && name.find_first_of(std::string_view("/\\\0", 3)) == name.npos;
}

bool IsState(const std::string& fileName) { return fileName.ends_with(".qv") || fileName.ends_with(".version"); }

// The analytics events that wait are one state, of which a long queue's end lies in a folder.
fs::path EventsFile() { return QVPath(StatesFolder()).User.Analytics.filename(); }
fs::path LaterEventsFolder() { return QVPath(StatesFolder()).User.LaterAnalytics.filename(); }

bool IsKept(const fs::path& name) {
  const bool isLaterEvents = name.has_parent_path() && name.parent_path() == LaterEventsFolder();
  return IsBareName(isLaterEvents ? name.filename() : name) && IsState(name);
}

std::vector<ZipFile> ReadStates(const fs::path& folder) {
  std::vector<ZipFile> files;
  for (const auto& entry : fs::directory_iterator(StatesFolder() / folder)) {
    const std::string name = folder / entry.path().filename();
    if (!IsState(name) || !entry.is_regular_file()) continue;
    auto content = ReadFile(entry);
    if (!content) throw std::runtime_error(name + " cannot be read");
    files.push_back({name, std::move(*content)});
  }
  return files;
}

std::vector<ZipFile> ReadSnapshot(const fs::path& path) {
  std::string error;
  const auto archive = ZipReader::Open(path, error);
  if (!archive) throw std::runtime_error(path.filename().string() + " cannot be read: " + error);
  std::vector<ZipFile> files;
  for (const std::string& name : archive->Names()) {
    const bool isGood = IsKept(name) && !std::ranges::count(files, name, &ZipFile::name);
    auto content = isGood ? archive->Read(name) : std::nullopt;
    if (!content) throw std::runtime_error(path.filename().string() + " is damaged at \"" + name + '"');
    files.push_back({name, std::move(*content)});
  }
  return files;
}

// All lie ready on the disk before the first one takes its place.
void Restore(const std::vector<ZipFile>& files) {
  const fs::path target = StatesFolder(), ready = target / "restoring";
  const auto check = [](bool isDone, const std::string& name) {
    if (!isDone) throw std::runtime_error(name + " cannot be written");
  };
  const auto has = [&](const std::string& name) { return std::ranges::count(files, name, &ZipFile::name) > 0; };
  try {
    for (const ZipFile& file : files) check(WriteFile(ready / file.name, file.content), file.name);
    if (has(EventsFile())) check(RemoveFile(target / LaterEventsFolder()), LaterEventsFolder());
    fs::create_directory(target / LaterEventsFolder());
    for (const ZipFile& file : files) check(MoveFile(ready / file.name, target / file.name), file.name);
  } catch (...) {
    RemoveFile(ready);
    throw;
  }
  RemoveFile(ready);
  // A save that was cut short after the snapshot would be finished over it.
  const std::string unfinished = QVPath(target).User.UnfinishedSave.filename();
  if (!has(unfinished)) check(RemoveFile(target / unfinished), unfinished);
}

template <class Action>
bool Succeeds(Action action) try {
  return action();
} catch (const std::exception& problem) {
  log::Warning(std::string("QVSnapshot:: ") + problem.what());
  return false;
}

}  // namespace

void QVSnapshot::CheckDirectoryValid() { fs::create_directories(SnapshotsFolder()); }

fs::path QVSnapshot::GetFullPath(const std::string& name) {
  if (!IsBareName(name)) throw std::invalid_argument('"' + name + "\" is no name for a snapshot");
  return SnapshotsFolder() / (name + SnapshotExtension);
}

void QVSnapshot::SaveSnapshot(const std::string& name) {
  const fs::path path = GetFullPath(name);
  CheckDirectoryValid();
  std::vector<ZipFile> files = ReadStates("");
  if (fs::is_directory(StatesFolder() / LaterEventsFolder()))
    std::ranges::move(ReadStates(LaterEventsFolder()), std::back_inserter(files));
  std::ranges::sort(files, {}, &ZipFile::name);
  if (!WriteFile(path, WriteZip(files))) throw std::runtime_error(path.string() + " cannot be written");
}

bool QVSnapshot::LoadSnapshot(const std::string& name) {
  return Succeeds([&] {
    if (!IsSnapshotExists(name)) return false;
    Restore(ReadSnapshot(GetFullPath(name)));
    return true;
  });
}

bool QVSnapshot::RemoveSnapshot(const std::string& name) {
  return Succeeds([&] { return fs::remove(GetFullPath(name)); });
}

bool QVSnapshot::RenameSnapshot(const std::string& currentFileName, const std::string& newFileName) {
  return Succeeds([&] {
    return IsSnapshotExists(currentFileName) && !fs::exists(GetFullPath(newFileName)) &&
           MoveFile(GetFullPath(currentFileName), GetFullPath(newFileName));
  });
}

bool QVSnapshot::IsSnapshotExists(const std::string& name) {
  return IsBareName(name) && fs::is_regular_file(GetFullPath(name));
}

std::vector<std::string> QVSnapshot::GetAllSnapshots() {
  CheckDirectoryValid();
  std::vector<std::string> names;
  for (const auto& entry : fs::directory_iterator(SnapshotsFolder()))
    if (const std::string file = entry.path().filename(); file.ends_with(SnapshotExtension))
      names.push_back(Replace(file, SnapshotExtension, ""));
  std::ranges::sort(names);
  return names;
}

}  // namespace lumora
