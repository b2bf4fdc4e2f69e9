// The half of FileStorageController that knows which bundle needs which file.
#include <algorithm>
#include <set>

#include "sdk/content/bundles/speed_manifest.h"
#include "sdk/content/files/binaries_config_operator.h"
#include "sdk/content/files/file_storage_controller.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/settings/settings.h"
#include "sdk/core/util/hashing.h"

namespace lumora {
namespace {

std::string ReferenceText(ReferenceFile reference) {
  if (reference.Source == FileSource::Config) return "config";
  const bool isEvent = reference.Source == FileSource::Event, isFlow = reference.Source == FileSource::Flow;
  return (isEvent ? "event " : isFlow ? "flow " : "experiment ") + std::to_string(reference.Id);
}

// Of all bundles that wait or are being downloaded, of whatever kind: their folders and what they need.
std::vector<std::pair<std::filesystem::path, SpeedManifest>> WaitingBundles(const std::filesystem::path& preparing) {
  std::vector<std::pair<std::filesystem::path, SpeedManifest>> bundles;
  std::error_code error;
  for (std::filesystem::recursive_directory_iterator at(preparing, error), end; at != end; at.increment(error)) {
    if (at->path().filename() != ManifestFileName) continue;
    const auto read = [&] { return std::optional(SpeedManifest::Read(ReadFile(at->path()).value_or(""))); };
    if (auto manifest = NothingOnFailure(read)) bundles.emplace_back(at->path().parent_path(), std::move(*manifest));
  }
  return bundles;
}

}  // namespace

bool FileStorageController::SetReference(const std::vector<ReferencedFile>& files, ReferenceFile reference,
                                         const Path& sourceFolder) {
  if (!AddReference(files, reference, sourceFolder)) return false;
  KeepOnly(files, reference);
  return true;
}

bool FileStorageController::SetShippedReference(ReferenceFile reference) {
  std::vector<ReferencedFile> files;
  for (const auto& delayed : sdk.Settings().Bundles.DelayedFiles) {
    if (!IsSameBundle(delayed.Reference, reference)) continue;
    for (const auto& file : delayed.Files) files.push_back({file.Location, file.ServerSha256, true});
  }
  return SetReference(files, reference);
}

// The folder keeps its files until the records are safe, so that its bundle can be applied once more after a kill.
bool FileStorageController::AddReference(const std::vector<ReferencedFile>& files, ReferenceFile reference,
                                         const Path& sourceFolder) {
  std::map<std::string, std::string> locationsByName;
  std::map<std::string, std::vector<ReferenceFile>> before;
  for (const auto& [location, file] : State.Files) {
    locationsByName[LocationToFileName(location)] = location;
    before[location] = file->References;
  }
  std::vector<Path> taken;
  const auto add = [&](const ReferencedFile& file) {
    if (IsBundlesOwnFile(file.Location)) return true;
    const std::string name = LocationToFileName(file.Location);
    if (!IsSoundLocation(file.Location) ||
        locationsByName.emplace(name, file.Location).first->second != file.Location) {
      QVDebug::Bundles.LogError("FileStorageController:: File \"{0}\" has no name of its own.", {file.Location});
      return false;
    }
    return Register(file, reference, taken.emplace_back(FolderOfFiles{sourceFolder}.In(name)));
  };
  // Alone: the list of what waits has just been cleared, and saved with that a kill would forget the bundle until the
  // next look. What the game ships is registered at every start, and so can do without the disk.
  if (std::ranges::all_of(files, add) && (!needSave || Flush() || sourceFolder.empty())) {
    for (const Path& source : taken) disk.Remove(source);
    return true;
  }
  for (const auto& [location, file] : State.Files) file->References = before[location];
  Save();
  RemoveUnreferenced();
  return false;
}

bool FileStorageController::Register(const ReferencedFile& named, ReferenceFile reference, const Path& source) {
  const Record known = Find(named.Location), file = known ? known : std::make_shared<FileInfo>();
  if (!known) {
    file->Location = named.Location;
    file->ServerHash = named.Sha256;
    file->AbsolutePath = GetAbsolutePathByLocation(named.Location);
  }
  const bool exists = disk.Exists(file->AbsolutePath);
  std::optional<std::string> bytes = ReadFile(source);
  if (bytes && SHA256Digest::Get(*bytes) != named.Sha256) {  // it was sound when it came
    disk.Remove(source);
    bytes.reset();
  }
  if (bytes) {
    if (!Place(*file, *bytes, [&] { return disk.Duplicate(source, file->AbsolutePath); })) return false;
  } else if (file->Status == DownloadStatus::Ready && exists) {
  } else if (const std::string* shipped = Shipped(named.Location)) {
    // Without the copy it is still served from the game's resources.
    if (reference.Source != FileSource::Config && !file->AbsolutePath.empty())
      Place(*file, *shipped, [&] { return disk.Save(file->AbsolutePath, *shipped); });
  } else if (!named.DelayedDownload) {
    const std::string text =
        "FileStorageController:: AddReferenceToFileInfo. Reference \"{0}\" for file \"{1}\" can't be added. File not "
        "found.";
    QVDebug::Bundles.LogError(
        text + (known ? " Current file exists: {2}. File info status : {3}." : ""),
        {ReferenceText(reference), named.Location, exists ? "yes" : "no", NameOfStatus(file->Status)});
    return false;
  }
  State.Files[named.Location] = file;
  if (file->AddReference(reference)) Save();
  return true;
}

// The file may be on its way already, as a delayed one of another bundle.
bool FileStorageController::Place(FileInfo& file, const std::string& bytes, const std::function<bool()>& write) {
  for (const DownloadCallback& callback : StopDownloading(file.Location)) {
    sdk.dispatcher.Dispatch([this, callback, location = file.Location] {
      GetBinaryFileAsync(location, callback.onSuccess, callback.onFail);
    });
  }
  if (!write()) return false;
  MarkReady(file, bytes);
  return true;
}

void FileStorageController::KeepOnly(const std::vector<ReferencedFile>& files, ReferenceFile reference) {
  std::set<std::string_view> kept;
  for (const ReferencedFile& file : files) kept.insert(file.Location);
  for (const auto& [location, file] : State.Files)
    if (!kept.contains(location) && file->RemoveReference(reference)) Save();
  RemoveUnreferenced();
}

// The records go first: a file without one is swept away at the next start.
void FileStorageController::RemoveUnreferenced() {
  std::vector<Record> removed;
  OrderedMap<std::string, Record> kept;
  for (const auto& [location, file] : State.Files) {
    if (file->References.empty()) {
      removed.push_back(file);
    } else {
      kept[location] = file;
    }
  }
  State.Files = std::move(kept);
  if (needSave) Flush();
  Discard(removed);
  for (const Record& file : removed) SafeCallback::Fire(OnFileRemoved, file->Location, file->AbsolutePath);
}

// Brings the records and the folder into line after whatever ended the last run. The files themselves are looked at
// when somebody reads them.
void FileStorageController::TidyUp() {
  std::set<Path> named;
  for (const auto& [location, file] : std::exchange(State.Files, {})) {
    if (!file || file->References.empty() || !IsSoundLocation(location)) continue;
    file->Location = location;
    named.insert(file->AbsolutePath = GetAbsolutePathByLocation(location));
    State.Files[location] = file;
  }
  if (std::erase_if(State.FilesBeingDownloaded, [&](const std::string& location) { return !Find(location); })) Save();

  std::error_code toldByTheFirstWrite;
  std::filesystem::create_directories(sdk.paths.Bundles.FileStorage, toldByTheFirstWrite);
  std::set<Path> nameless;
  for (const Path& file : disk.Entries(sdk.paths.Bundles.FileStorage))
    if (!named.contains(file)) nameless.insert(file);
  RemoveFromDisk(nameless);
}

// A waiting bundle has not downloaded what it found here, so it takes that along.
void FileStorageController::RemoveFromDisk(const std::set<Path>& stored) {
  if (stored.empty()) return;
  for (const auto& [folder, manifest] : WaitingBundles(sdk.paths.Bundles.Preparing.Folder)) {
    for (const ReferencedFile& needed : manifest.Files) {
      const Path file = GetAbsolutePathByLocation(needed.Location), taken = folder / file.filename();
      if (!stored.contains(file) || disk.Exists(taken)) continue;
      const std::optional<std::string> bytes = ReadFile(file);
      if (bytes && SHA256Digest::Get(*bytes) == needed.Sha256) disk.Duplicate(file, taken);
    }
  }
  for (const Path& file : stored) disk.Remove(file);
}

}  // namespace lumora
