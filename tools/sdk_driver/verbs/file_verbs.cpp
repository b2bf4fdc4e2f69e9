/*
 * Looks at, fetches and deletes the files that the configuration names, and lists what lies on the
 * disk. Reading a file is answered at once; fetching waits for a callback, but both tell the size
 * in the same words.
 */
#include "sdk/content/config/qv_config.h"
#include "sdk/content/files/bundle_persistence_manager.h"
#include "sdk/content/files/file_records.h"
#include "sdk/content/files/qv_files.h"
#include "tools/sdk_driver/driver.h"
#include "tools/sdk_driver/verb.h"

namespace lumora::driver {
namespace {

std::string SizeText(const std::string& bytes) { return std::to_string(bytes.size()) + " bytes"; }

void TellFileStatus(Order& order) {
  const QVBinaryStatus file = QVConfig::GetBinaryAvailability(order[0]).value();
  // The values fill the places in order: a file of 200 bytes that is half there reads "100 of 200
  // bytes" after its status.
  order.Say(Compose("{0}, {1} of {2} bytes", {NameOfStatus(file.Status()), std::to_string(file.ReadyBytes()),
                                              std::to_string(file.TotalBytes())}));
}

void WatchFiles(Order& order) {
  // The handler is called long after this order is done, so it refers to the driver's news and
  // copies the location into its text.
  const auto tell = [&news = order.driver.news](const QVRemovedFileInfo& file) {
    news.push_back("file " + file.Location + " removed");
  };
  QVFiles::OnFileRemoved().On(tell).Forever();
}

}  // namespace

Verbs FileVerbs() {
  return {
      {"file PATH", "its size, if it is on the device and sound",
       [](Order& order) { order.Say(SizeText(QVConfig::GetBinarySync(order[0]))); }},
      {"fetch-file PATH", "the same, but downloads it if need be",
       [](Order& order) { QVConfig::GetBinaryAsync(order[0], order.Telling(SizeText), order.Failed()); }},
      {"file-status PATH", "how far it has come", TellFileStatus},
      {"delete-file PATH", "until it is fetched again",
       [](Order& order) { order.Say(QVConfig::DeleteBinary(order[0]) ? "yes" : "no"); }},
      {"stored-files", "the names of all that are on the disk",
       [](Order& order) {
         // Goes by the storage folder and not by the configuration, so a file that no PATH names
         // would show up too.
         order.Say(Listed(BundlePersistenceManager::Entries(order.driver.sdk.paths.Bundles.FileStorage),
                          [](const auto& file) { return file.filename().string(); }));
       }},
      {"watch-files", "also before init: from now on it is news when one is removed", WatchFiles},
  };
}

}  // namespace lumora::driver
