#pragma once
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "sdk/content/files/bundle_persistence_manager.h"
#include "sdk/content/files/file_records.h"
#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/core/runtime/deferred_call.h"

namespace lumora {

class AssetBundle;
class FileDownloader;
class HashController;
class Transfer;

// Keeps the files that live content refers to, each under its location, for as long as a bundle does. A file is shipped
// with the game, came with its bundle, or is delayed: fetched when somebody asks for it, and tried again without end.
// No file goes while a bundle that waits or is being downloaded needs it: that one takes it along into its own folder.
// Failures are those of file_exceptions.h; all callbacks may be empty.
//
// Shipped files stand in the resource "Binaries/PACKAGE", a BinariesPackage whose keys are their locations.
class FileStorageController : public ControllerWithSaveRoutine<FileStorageState> {
 public:
  using Path = std::filesystem::path;
  using OnBytes = std::function<void(std::string)>;
  using OnAssetBundle = std::function<void(std::shared_ptr<AssetBundle>)>;

  FileStorageController(SdkRuntime& sdk, FileDownloader& downloader);
  FileDownloader& Downloader;

  // --- reading. The synchronous reads throw, and never download. A caller is answered once, at the first failure,
  // and ends a wait to retry.
  std::string GetBinaryFileSync(const std::string& location);
  std::shared_ptr<AssetBundle> GetAssetBundleFileSync(const std::string& location);
  void GetBinaryFileAsync(const std::string& location, OnBytes onSuccess, OnFail onFail);
  void GetAssetBundleFileAsync(const std::string& location, OnAssetBundle onSuccess, OnFail onFail);
  void StartDownloading(const std::string& location, OnBytes onSuccess, OnFail onFail) {
    GetBinaryFileAsync(location, std::move(onSuccess), std::move(onFail));
  }
  bool DeleteFile(const std::string& location);  // its record stays
  // After a synchronous read has failed: fetches again the file, if it was deleted, and what is damaged of its bundles.
  void Restore(const std::string& location);
  Event<const std::string& /*location*/> OnRestored;  // what could not be read is there now
  std::optional<QVBinaryStatus> GetFileAvailability(const std::string& location);

  bool IsFileBundled(const std::string& location) const;
  bool IsFileInfoExist(const std::string& location) const;             // shipped, or known
  bool IsFileExistOnDiskOrBundled(const std::string& location) const;  // shipped, or ready by its record
  bool HasBytes(const std::string& location) const;                    // shipped, or ready and on the disk
  // Whether a bundle that waits in this folder can be applied without fetching the file.
  bool IsReadyFor(const Path& waitingBundle, const ReferencedFile& file) const;

  // --- which bundle needs which file. A reference stands for all versions of its bundle.
  // Makes exactly these the bundle's files, taking them out of the folder. On failure it keeps those that it had.
  bool SetReference(const std::vector<ReferencedFile>& files, ReferenceFile reference, const Path& sourceFolder = {});
  // The same for a shipped bundle, with its entry in the settings' DelayedFiles.
  bool SetShippedReference(ReferenceFile reference);
  void RemoveReference(ReferenceFile reference) { KeepOnly({}, reference); }
  // The two halves of SetReference. What they change is on the disk when they return.
  bool AddReference(const std::vector<ReferencedFile>& files, ReferenceFile reference, const Path& sourceFolder);
  void KeepOnly(const std::vector<ReferencedFile>& files, ReferenceFile reference);
  Event<const std::string& /*location*/, const std::string& /*path*/> OnFileRemoved;

  // The texts of the resources "GameEvents/ID" (each a TextScriptableObject) that the settings list.
  std::vector<std::string> GetDefaultGameEvents();
  Path GetAbsolutePathByLocation(const std::string& location) const;

 private:
  using Record = std::shared_ptr<FileInfo>;
  struct DownloadCallback {
    OnBytes onSuccess;
    OnFail onFail;
  };

  const std::string* Shipped(const std::string& location);
  Record Find(const std::string& location) const;
  Record Expect(const std::string& location, const OnFail& onFail = {}) const;  // logs and fails when there is none
  Record RequireOnDisk(const std::string& location) const;
  std::optional<std::string> ReadIntact(FileInfo& file) const;
  bool IsIntact(FileInfo& file) const { return file.HasItsLength() && (file.isKnownSound || ReadIntact(file)); }

  bool IsBeingDownloaded(const std::string& location) const;
  void Download(FileInfo& file, DownloadCallback callback);
  void Attempt(const std::string& location);
  std::vector<DownloadCallback> StopDownloading(const std::string& location);
  void MarkReady(FileInfo& file, const std::string& bytes);
  void Discard(const std::vector<Record>& files);

  // In file_references.cpp
  bool Register(const ReferencedFile& named, ReferenceFile reference, const Path& source);
  bool Place(FileInfo& file, const std::string& bytes, const std::function<bool()>& write);
  void RemoveUnreferenced();
  void RemoveFromDisk(const std::set<Path>& stored);
  void TidyUp();

  const BundlePersistenceManager disk;
  HashController& hashes;
  DeferredCall retries;
  std::map<std::string, std::shared_ptr<BinariesPackage>> packages;
  std::map<std::string, std::vector<DownloadCallback>> downloadCallbacks;
  std::set<std::string> missed;  // by readers who wait to hear that it is restored
  std::map<std::string, std::shared_ptr<Transfer>> transfers;
};

}  // namespace lumora
