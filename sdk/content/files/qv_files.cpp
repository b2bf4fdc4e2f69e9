/*
 * Passes events of the file store, the downloader and the persistence code on to the game, and
 * keeps the game's own hash algorithm. The listeners and the algorithm live in one FilesHooks per
 * SDK runtime, which the public functions reach through the current runtime. Inject connects the
 * inner events to these hooks. What they report goes through SafeCallbackAfterInit, so the game
 * hears of early events once the SDK is initialised.
 */
#include "sdk/content/files/qv_files.h"

#include "sdk/content/files/file_downloader.h"
#include "sdk/content/files/file_storage_controller.h"
#include "sdk/core/sdk_state_checker.h"

namespace lumora {
namespace {

struct FilesHooks {
  Event<std::exception_ptr> bundleFileFailed, stateFileFailed;
  Event<const QVRemovedFileInfo&> fileRemoved;
  Event<const std::string&> fileRestored;
  std::shared_ptr<QVBaseHashAlgorithm> hashAlgorithm;
};

FilesHooks& CurrentFilesHooks() { return SdkRuntime::Required().Use<FilesHooks>(); }

// The value is taken and captured as a copy because the call may run later, when the caller's
// string is gone. The event is captured by reference, so it must outlive the delay.
template <class Heard, class Value>
void TellOfFile(Event<Heard>& event, Value value) {
  SafeCallbackAfterInit::Call(std::function([&event, value] { event.Fire(value); }));
}

}  // namespace

Event<std::exception_ptr>& QVFiles::OnWriteBundleFileOnDiskFailed() { return CurrentFilesHooks().bundleFileFailed; }
Event<std::exception_ptr>& QVFiles::OnWriteSdkStateFileOnDiskFailed() { return CurrentFilesHooks().stateFileFailed; }
Event<const QVRemovedFileInfo&>& QVFiles::OnFileRemoved() { return CurrentFilesHooks().fileRemoved; }
Event<const std::string&>& QVFiles::OnFileRestored() { return CurrentFilesHooks().fileRestored; }

std::shared_ptr<QVBaseHashAlgorithm> QVFiles::CustomLocalFilesHashAlgorithm() {
  return CurrentFilesHooks().hashAlgorithm;
}

void QVFiles::SetCustomLocalFilesHashAlgorithm(std::shared_ptr<QVBaseHashAlgorithm> algorithm) {
  // Once the SDK is initialised the call changes nothing and the earlier algorithm stays, even if
  // the new one is null.
  if (SdkStateChecker::CheckNotInit("custom hash algorithm")) CurrentFilesHooks().hashAlgorithm = std::move(algorithm);
}

std::shared_ptr<QVBaseHashAlgorithm> QVFiles::HashAlgorithmOf(SdkRuntime& sdk) {
  return sdk.Use<FilesHooks>().hashAlgorithm;
}

// Call this once for a runtime: the subscriptions last forever, and a second call would tell the
// game everything twice.
void QVFiles::Inject(SdkRuntime& sdk, FileStorageController& files) {
  FilesHooks& hooks = sdk.Use<FilesHooks>();
  const auto forward = [](Event<std::exception_ptr>& from, Event<std::exception_ptr>& to) {
    from.On([&to](std::exception_ptr failure) { TellOfFile(to, failure); }).Forever();
  };
  forward(BundlePersistenceManager::WriteOnDiskFailed(sdk), hooks.bundleFileFailed);
  // Failed writes of bundles and of downloads share one event, while those of the SDK's state have
  // their own.
  forward(files.Downloader.WriteOnDiskFailed, hooks.bundleFileFailed);
  forward(PersistenceManager::WriteOnDiskFailed(sdk), hooks.stateFileFailed);
  const auto onRemoved = [&hooks](const std::string& location, const std::string& path) {
    TellOfFile(hooks.fileRemoved, QVRemovedFileInfo{location, path});
  };
  files.OnFileRemoved.On(onRemoved).Forever();
  files.OnRestored.On([&hooks](const std::string& location) { TellOfFile(hooks.fileRestored, location); }).Forever();
}

}  // namespace lumora
