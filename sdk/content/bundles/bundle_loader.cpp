#include "sdk/content/bundles/bundle_loader.h"

#include <algorithm>

#include "base/log.h"
#include "sdk/content/bundles/promoted_list_loader.h"
#include "sdk/content/files/file_downloader.h"
#include "sdk/content/files/file_exceptions.h"
#include "sdk/content/files/file_storage_controller.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/util/file_utils.h"
#include "sdk/core/util/hashing.h"

namespace lumora {
namespace {

constexpr int MaxRetryAttempts = 3;

int64_t MaxBytesOf(const ReferencedFile& file) {
  return IsBundlesOwnFile(file.Location) ? MaxDocumentBytes : MaxFileBytes;
}

std::set<std::string> FilesThatFit(const SpeedManifest& manifest, const std::filesystem::path& folder) {
  std::set<std::string> names;
  for (const SpeedManifest::File& file : manifest.Files) {
    const std::string name = LocationToFileName(file.Location);
    const std::optional<std::string> bytes = ReadFile(folder / name);
    if (bytes && SHA256Digest::Get(*bytes) == file.Sha256) names.insert(name);
  }
  return names;
}

std::string UnzipChecked(const ReferencedFile& file, std::string archive) {
  std::string bytes = ZipUtils::Decompress(std::move(archive), MaxBytesOf(file));
  const std::string sha256 = SHA256Digest::Get(bytes);
  if (sha256 != file.Sha256) throw ShaMismatchException(file.Location, sha256, file.Sha256);
  return bytes;
}

}  // namespace

BundleLoader::BundleLoader(SdkRuntime& sdk, FileStorageController& files, ReferenceFile bundle, Path localFolder)
    : sdk(sdk),
      files(files),
      disk(sdk),
      bundle(bundle),
      localFolder(std::move(localFolder)),
      retries(sdk, false, {15, 30, 45}) {}

void BundleLoader::Start(Callbacks given) {
  if (std::exchange(isLoading, true)) {
    QVDebug::Bundles.LogError("BundleLoader:: Can't start loading \"{0}\". Loading already in progress.",
                              {BundleUrlFolder(bundle)});
    return given.onFail(std::make_exception_ptr(std::runtime_error("Loading already in progress.")));
  }
  callbacks = std::move(given);
  currentFileIndex = TheManifest;
  retryAttempts = 0;
  retries.Reset();
  Fetch();
}

void BundleLoader::Fetch() {
  DownloadOrder order{.path = UrlInBundle(bundle, ManifestFileName + ".zip"), .maxBytes = MaxDocumentBytes};
  if (currentFileIndex != TheManifest) {
    const SpeedManifest::File& file = manifest.Files[currentFileIndex];
    const ReferencedFile& sent = file.Zip ? *file.Zip : file;
    order = {.path = UrlInBundle(bundle, sent.Location), .expectedSha256 = sent.Sha256, .maxBytes = MaxBytesOf(file)};
  }
  files.Downloader.Download(order, std::bind_front(&BundleLoader::Unpack, this),
                            std::bind_front(&BundleLoader::Retry, this));
}

// Nothing that the worker reads changes until it has answered.
void BundleLoader::Unpack(std::string bytes) {
  const auto arrival = std::make_shared<Arrival>(Arrival{std::move(bytes)});
  const auto* file = currentFileIndex == TheManifest ? nullptr : &manifest.Files[currentFileIndex];
  if (file && !file->Zip) return Keep(file->Location, arrival->bytes);
  sdk.dispatcher.StartPoolThread([this, arrival, file] {
    try {
      if (file) {
        arrival->bytes = UnzipChecked(*file, std::move(arrival->bytes));
      } else {
        arrival->bytes = ZipUtils::Decompress(std::move(arrival->bytes), MaxDocumentBytes);
        arrival->manifest = SpeedManifest::Read(arrival->bytes);
        arrival->reusable = FilesThatFit(arrival->manifest, localFolder);
      }
    } catch (const std::exception&) {
      arrival->failure = std::current_exception();
    }
    sdk.dispatcher.Dispatch([this, arrival, file] {
      if (arrival->failure) return End(arrival->failure);
      file ? Keep(file->Location, arrival->bytes) : TakeManifest(*arrival);
    });
  });
}

void BundleLoader::TakeManifest(Arrival& arrival) {
  manifest = std::move(arrival.manifest);
  log::Guarded(callbacks.onFilesDownloadingStarted);
  disk.Remove(localFolder / ManifestFileName);  // first, so that it never stands beside the files of another
  for (const Path& entry : disk.Entries(localFolder))
    if (!arrival.reusable.contains(entry.filename())) disk.Remove(entry);
  Keep(ManifestFileName, arrival.bytes);
}

void BundleLoader::Keep(const std::string& location, const std::string& bytes) {
  if (disk.Save(localFolder / LocationToFileName(location), bytes)) return FetchNext();
  Retry(std::make_exception_ptr(IOException("Can't save \"" + location + "\".")));
}

// Goes once round the list: the file store may have found damage in a file that it had when its turn came.
void BundleLoader::FetchNext() {
  retryAttempts = 0;
  retries.Reset();
  for (size_t left = manifest.Files.size(); left > 0; --left) {
    currentFileIndex = (currentFileIndex + 1) % manifest.Files.size();
    if (!files.IsReadyFor(localFolder, manifest.Files[currentFileIndex])) return Fetch();
  }
  End(nullptr);
}

void BundleLoader::Retry(std::exception_ptr failure) {
  if (DownloadErrorException::IsNotFound(failure) || retryAttempts++ >= MaxRetryAttempts) return End(failure);
  retries.Call([this] { Fetch(); });
}

void BundleLoader::End(std::exception_ptr failure) {
  isLoading = false;
  if (failure) LogFailedDownload(BundleUrlFolder(bundle), failure);
  const Callbacks told = std::exchange(callbacks, {});
  log::Guarded([&] { failure ? told.onFail(failure) : told.onSuccess(); });
}

}  // namespace lumora
