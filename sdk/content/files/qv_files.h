#pragma once
#include <exception>
#include <memory>
#include <string>

#include "base/event.h"

namespace lumora {

class FileStorageController;
class QVBaseHashAlgorithm;
class SdkRuntime;

struct QVRemovedFileInfo {
  std::string Location, LocalPath;
};

// What the game hears of the SDK's files. What happens before the SDK is initialised is told afterwards.
struct QVFiles {
  static Event<std::exception_ptr>& OnWriteBundleFileOnDiskFailed();
  static Event<std::exception_ptr>& OnWriteSdkStateFileOnDiskFailed();
  static Event<const QVRemovedFileInfo&>& OnFileRemoved();          // no bundle needs it any more
  static Event<const std::string& /*location*/>& OnFileRestored();  // a file that could not be read can be, now

  // Used when the settings choose "Custom". It can be set only before the SDK is initialised.
  static std::shared_ptr<QVBaseHashAlgorithm> CustomLocalFilesHashAlgorithm();
  static void SetCustomLocalFilesHashAlgorithm(std::shared_ptr<QVBaseHashAlgorithm> algorithm);

 private:
  friend class FileStorageController;
  static std::shared_ptr<QVBaseHashAlgorithm> HashAlgorithmOf(SdkRuntime& sdk);
  static void Inject(SdkRuntime& sdk, FileStorageController& files);
};

}  // namespace lumora
