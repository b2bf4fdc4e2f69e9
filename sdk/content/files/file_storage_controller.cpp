/*
 * Serves files by location, looking first at what came with the game or was given to it, then at
 * the recorded files on disk, and downloading what is missing or damaged. A request that needs a
 * transfer is queued with its callbacks, and one transfer answers those waiting for the same
 * location. The records, the saved list of downloads, the running transfers and the waiting
 * callbacks are shared state that has to change together. Success, cancelling and discarding
 * therefore go through StopDownloading before the record gets its new status.
 */
#include "sdk/content/files/file_storage_controller.h"

#include <algorithm>

#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "sdk/content/config/checked_content.h"
#include "sdk/content/files/file_downloader.h"
#include "sdk/content/files/file_exceptions.h"
#include "sdk/content/files/qv_files.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/settings/settings.h"
#include "sdk/core/util/hashing.h"

namespace lumora {
namespace {

template <class T>
std::shared_ptr<T> ShippedResource(SdkRuntime& sdk, const std::string& name) {
  return sdk.dispatcher.GetFromMainThread([&] { return sdk.world.Use<Assets>().Load<T>(name); });
}

// The pointer leads into the map of CheckedContent, so it lasts no longer than the entry there.
// Without a map the iterator is a mere placeholder and is not compared.
const std::string* Given(SdkRuntime& sdk, const std::string& location) {
  const auto* const files = sdk.Use<CheckedContent>().files;
  const auto file = files ? files->find(location) : decltype(files->end())();
  return files && file != files->end() ? &file->second : nullptr;
}

template <class Failure, class... Arguments>
void FailWith(const OnFail& onFail, const Arguments&... arguments) {
  SafeCallback::Call(onFail, std::make_exception_ptr(Failure(arguments...)));
}

}  // namespace

FileStorageController::FileStorageController(SdkRuntime& sdk, FileDownloader& downloader)
    : ControllerWithSaveRoutine(sdk, {sdk.paths.Bundles.FileStorageState}),
      Downloader(downloader),
      disk(sdk),
      hashes(sdk.Build<HashController>(QVFiles::HashAlgorithmOf(sdk))),
      retries(sdk) {
  QVFiles::Inject(sdk, *this);
  Load();
  TidyUp();
  // Takes up the transfers that the last run left open. This has to follow TidyUp, which drops
  // listed locations without a record, because Attempt uses the record it finds without a null
  // check.
  for (const std::string& location : State.FilesBeingDownloaded) Attempt(location);
}

// ---- What there is

bool FileStorageController::IsFileBundled(const std::string& location) const {
  // The settings answer from their list without loading the package, so Shipped can still return
  // null for such a location.
  return sdk.Settings().Bundles.BundledFiles.Contains(location) || Given(sdk, location);
}

bool FileStorageController::IsFileInfoExist(const std::string& location) const {
  return IsFileBundled(location) || Find(location);
}

bool FileStorageController::IsFileExistOnDiskOrBundled(const std::string& location) const {
  const Record file = Find(location);
  // Goes by the recorded status and does not look at the disk; HasBytes adds the check of the
  // length.
  return IsFileBundled(location) || (file && file->Status == DownloadStatus::Ready);
}

bool FileStorageController::HasBytes(const std::string& location) const {
  // Find cannot return null here: when the file is not bundled, the middle test has already
  // required a record.
  return IsFileBundled(location) || (IsFileExistOnDiskOrBundled(location) && Find(location)->HasItsLength());
}

bool FileStorageController::IsReadyFor(const Path& waitingBundle, const ReferencedFile& file) const {
  // A delayed file does not hold its bundle up, and a file that came with the bundle still lies in
  // its waiting folder under the flattened name.
  return file.DelayedDownload || HasBytes(file.Location) ||
         BundlePersistenceManager::Exists(waitingBundle / LocationToFileName(file.Location));
}

std::filesystem::path FileStorageController::GetAbsolutePathByLocation(const std::string& location) const {
  return FolderOfFiles{sdk.paths.Bundles.FileStorage}.In(LocationToFileName(location));
}

std::optional<QVBinaryStatus> FileStorageController::GetFileAvailability(const std::string& location) {
  if (const std::string* bytes = Shipped(location)) {
    const auto status = std::make_shared<FileStatus>();
    status->ReadySize = status->TotalSize = bytes->size();
    status->Status = DownloadStatus::Ready;
    return QVBinaryStatus(status);
  }
  const Record file = Expect(location);
  return file ? std::optional(QVBinaryStatus(file)) : std::nullopt;
}

std::vector<std::string> FileStorageController::GetDefaultGameEvents() {
  std::vector<std::string> texts;
  // An event whose resource cannot be loaded is left out, so the result may be shorter than the
  // list of ids.
  for (const int64_t id : sdk.Settings().Bundles.BundledGameEventIds)
    if (const auto event = ShippedResource<TextScriptableObject>(sdk, "GameEvents/" + std::to_string(id)))
      texts.push_back(event->Text);
  return texts;
}

// Given content wins over the packages. The returned pointer leads into a package that the
// packages map keeps alive, and null sends the caller on to the records on disk.
const std::string* FileStorageController::Shipped(const std::string& location) {
  if (const std::string* given = Given(sdk, location)) return given;
  const std::string* name = sdk.Settings().Bundles.BundledFiles.Find(location);
  if (!name) return nullptr;
  auto& package = packages[*name];
  // A package that failed to load stays null in the map, so the next request tries it again.
  if (!package) package = ShippedResource<BinariesPackage>(sdk, "Binaries/" + *name);
  const std::string* bytes = package ? package->Binaries.Find(location) : nullptr;
  if (!package) {
    QVDebug::Bundles.LogError(
        "FileStorageController:: Cannot find binary package \"{0}\", but it is declared in settings.", {*name});
  } else if (!bytes) {
    QVDebug::Bundles.LogError(
        "FileStorageController:: File by path \"{0}\" exists in settings, but it is absent in resources.", {location});
  }
  return bytes;
}

FileStorageController::Record FileStorageController::Find(const std::string& location) const {
  const Record* file = State.Files.Find(location);
  return file ? *file : nullptr;
}

// On null the failure has already been logged and passed to onFail, so the caller just returns and
// must not report it again.
FileStorageController::Record FileStorageController::Expect(const std::string& location, const OnFail& onFail) const {
  if (Record file = Find(location)) return file;
  QVDebug::Bundles.LogError("FileStorageController:: Can't find file info for file with location: \"{0}\".",
                            {location});
  FailWith<FileInfoNotFoundException>(onFail, location);
  return nullptr;
}

// ---- Reading

FileStorageController::Record FileStorageController::RequireOnDisk(const std::string& location) const {
  const Record file = Expect(location);
  if (!file) throw FileInfoNotFoundException(location);
  if (file->Status != DownloadStatus::Ready) throw FileNotReadyException(location, NameOfStatus(file->Status));
  if (!disk.Exists(file->AbsolutePath)) throw FileNotFoundOnDiskException(location);
  if (!file->HasItsLength()) throw FileCorruptedException(location);
  return file;
}

// The length is compared before anything is read, and with hashing off it is the only test.
// Otherwise a matching local hash is enough, and SHA-256 against the server's hash is computed
// just when that fails. An empty hash proves nothing, even if the stored one is empty too.
std::optional<std::string> FileStorageController::ReadIntact(FileInfo& file) const {
  std::optional<std::string> bytes = file.HasItsLength() ? ReadFile(file.AbsolutePath) : std::nullopt;
  if (bytes && hashes.HashEnabled()) {
    const auto hash = hashes.Compute(*bytes, file.AbsolutePath);
    const bool isKnown = hash == file.LocalHash && hash != "";
    // An earlier version of the game may have hashed in another way, or not at all.
    if (!isKnown && SHA256Digest::Get(*bytes) != file.ServerHash) bytes.reset();
  }
  file.isKnownSound = bytes.has_value();
  return bytes;
}

std::string FileStorageController::GetBinaryFileSync(const std::string& location) {
  if (const std::string* bytes = Shipped(location)) return *bytes;
  std::optional<std::string> bytes = ReadIntact(*RequireOnDisk(location));
  return bytes ? std::move(*bytes) : throw FileCorruptedException(location);
}

std::shared_ptr<AssetBundle> FileStorageController::GetAssetBundleFileSync(const std::string& location) {
  Assets& assets = sdk.world.Use<Assets>();
  const std::string* bytes = Shipped(location);
  // Either bytes or file is set from here on, never both, so the choice below can dereference
  // bytes whenever file is null.
  const Record file = bytes ? nullptr : RequireOnDisk(location);
  if (file && !IsIntact(*file)) throw FileCorruptedException(location);
  const auto bundle =
      file ? assets.OpenBundle(Path(file->AbsolutePath)) : assets.OpenBundle(LocationToFileName(location), *bytes);
  return bundle ? bundle : throw FileIsNotAssetBundleException(location);
}

// Bytes at hand are passed to onSuccess before this returns; otherwise the callbacks wait in the
// queue of Download. A damaged copy is removed first and then fetched again.
void FileStorageController::GetBinaryFileAsync(const std::string& location, OnBytes onSuccess, OnFail onFail) {
  if (const std::string* bytes = Shipped(location)) return SafeCallback::Call(onSuccess, *bytes);
  const Record file = Expect(location, onFail);
  if (!file) return;
  if (file->Status == DownloadStatus::Ready && disk.Exists(file->AbsolutePath)) {
    if (std::optional<std::string> bytes = ReadIntact(*file)) return SafeCallback::Call(onSuccess, std::move(*bytes));
    QVDebug::Bundles.LogWarning("FileStorageController:: File by path \"{0}\" is corrupted. Redownloading", {location});
    disk.Remove(file->AbsolutePath);
  }
  Download(*file, {std::move(onSuccess), std::move(onFail)});
}

void FileStorageController::GetAssetBundleFileAsync(const std::string& location, OnAssetBundle onSuccess,
                                                    OnFail onFail) {
  // The bytes are ignored and the bundle is opened through the synchronous path. That works after
  // a download because Attempt marks the file ready before it calls the waiting callbacks. Storage
  // failures go to onFail, while other exceptions pass through.
  const auto deliver = [=, this](const std::string&) {
    try {
      SafeCallback::Call(onSuccess, GetAssetBundleFileSync(location));
    } catch (const FileStorageException&) {
      SafeCallback::Call(onFail, std::current_exception());
    }
  };
  // A damaged file takes the other branch, where GetBinaryFileAsync reads it, discards it and
  // downloads it again.
  const bool isThere = HasBytes(location) && (IsFileBundled(location) || IsIntact(*Find(location)));
  isThere ? deliver("") : GetBinaryFileAsync(location, deliver, onFail);
}

void FileStorageController::Restore(const std::string& location) {
  const Record file = Find(location);
  if (!file) return;
  // Remembered so that OnRestored fires once the download has succeeded.
  missed.insert(location);
  const bool wasHere = file->TotalSize > 0;  // a delayed one that nobody has asked for yet goes on waiting
  if (file->Status == DownloadStatus::NotDownloaded && wasHere) GetBinaryFileAsync(location, {}, {});
  // Versions do not count: files of experiment 12 in versions 3 and 4 belong together.
  const auto isOfSameBundle = [&](const FileInfo& other) {
    return std::ranges::find_first_of(other.References, file->References, IsSameBundle) != other.References.end();
  };
  // Damage seldom comes alone, and its reader may have stopped at the first.
  for (const auto& [name, other] : State.Files) {
    // The file itself passes through here too, so one that is marked ready but damaged is fetched
    // again by this loop.
    if (other->Status != DownloadStatus::Ready || !isOfSameBundle(*other) || IsIntact(*other)) continue;
    missed.insert(name);
    GetBinaryFileAsync(name, {}, {});
  }
}

// The record and its references stay, so a later request can download the file again. Without a
// record the result is false.
bool FileStorageController::DeleteFile(const std::string& location) {
  const Record file = Expect(location);
  if (file) Discard({file});
  return file != nullptr;
}

// ---- Downloading

bool FileStorageController::IsBeingDownloaded(const std::string& location) const {
  return std::ranges::count(State.FilesBeingDownloaded, location) > 0;
}

void FileStorageController::Download(FileInfo& file, DownloadCallback callback) {
  // Queued before the check below, so a second request for the same location joins the transfer
  // already under way instead of starting another.
  downloadCallbacks[file.Location].push_back(std::move(callback));
  if (IsBeingDownloaded(file.Location)) return retries.ForceExecute();  // nobody waits for the next try
  State.FilesBeingDownloaded.push_back(file.Location);
  file.ReadySize = 0;
  // The list is saved before the transfer starts, so that a run that is killed midway resumes it
  // at the next start.
  Save();
  Attempt(file.Location);
}

void FileStorageController::Attempt(const std::string& location) {
  if (!IsBeingDownloaded(location) || transfers.contains(location)) return;  // it was cancelled while it waited
  const Record file = Find(location);
  file->Status = DownloadStatus::DownloadInProgress;
  // The callbacks hold the record itself, which keeps it alive even if it leaves State.Files
  // during the transfer.
  const auto onProgress = [file](int64_t ready, int64_t total) {
    file->TotalSize = total;
    file->ReadySize = ready;
  };
  const auto onSuccess = [this, file](const std::string& bytes) {
    retries.Reset();
    // The order matters: the location leaves the list and the file becomes ready before anybody is
    // told, so a callback that asks for the file again finds it settled.
    const auto callbacks = StopDownloading(file->Location);
    MarkReady(*file, bytes);
    for (const DownloadCallback& callback : callbacks) SafeCallback::Call(callback.onSuccess, bytes);
    if (missed.erase(file->Location)) SafeCallback::Fire(OnRestored, file->Location);
  };
  const auto onFail = [this, location](std::exception_ptr failure) {
    // The old transfer must go first, or the next Attempt would take it for a running one and
    // return. The location stays in the list, so tries go on although those who waited are told of
    // this failure once and then forgotten.
    transfers.erase(location);
    retries.Call([this, location] { Attempt(location); });
    for (const auto& callback : std::exchange(downloadCallbacks[location], {}))
      SafeCallback::Call(callback.onFail, failure);
  };
  // The first reference decides which bundle's folder the file is fetched from. There is one,
  // since records without references are dropped.
  const std::string path = UrlInBundle(file->References.front(), location);
  // The handle is stored after Download has returned, so the callbacks have to come later: an
  // onFail from within the call would find nothing to erase.
  transfers[location] =
      Downloader.Download({path, file->ServerHash, file->AbsolutePath, onProgress}, onSuccess, onFail);
}

// Answers with those who waited for it.
std::vector<FileStorageController::DownloadCallback> FileStorageController::StopDownloading(
    const std::string& location) {
  if (std::erase(State.FilesBeingDownloaded, location)) Save();
  // A file that waits for another try has no transfer, and then there is nothing to cancel.
  if (const auto transfer = transfers.extract(location)) Downloader.Cancel(transfer.mapped());
  const auto callbacks = downloadCallbacks.extract(location);
  return callbacks ? std::move(callbacks.mapped()) : std::vector<DownloadCallback>();
}

// The bytes must already lie at the file's path, because HasItsLength compares the size there with
// the TotalSize set here.
void FileStorageController::MarkReady(FileInfo& file, const std::string& bytes) {
  file.ReadySize = file.TotalSize = bytes.size();
  file.LocalHash = hashes.Compute(bytes, file.AbsolutePath);
  file.isKnownSound = true;
  file.Status = DownloadStatus::Ready;
  Save();
}

void FileStorageController::Discard(const std::vector<Record>& files) {
  std::set<Path> stored;
  for (const Record& file : files) {
    for (const DownloadCallback& callback : StopDownloading(file->Location)) {
      // The failure goes through the dispatcher with its own copies of the callback and the
      // location, so it does not depend on the record.
      sdk.dispatcher.Dispatch([callback, location = file->Location] {
        FailWith<FileNotReadyException>(callback.onFail, location, NameOfStatus(DownloadStatus::NotDownloaded));
      });
    }
    stored.insert(file->AbsolutePath);
    // TotalSize is left as it is, since Restore takes a size above zero as the sign that the file
    // was here before.
    file->ReadySize = 0;
    file->Status = DownloadStatus::NotDownloaded;
    Save();
  }
  // Removed in one go, so that the waiting bundles are searched once for files they still need to
  // take along.
  RemoveFromDisk(stored);
}

}  // namespace lumora
