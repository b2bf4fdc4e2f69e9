#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/ordered_map.h"
#include "sdk/content/files/qv_binary_status.h"
#include "sdk/core/settings/content_settings.h"

// What the file store knows of its files, and how locations become names and addresses.
namespace lumora {

// Every bundle has these two, which stay in its own folder.
inline const std::string ManifestFileName = "manifest.json", DocumentFileName = "config.json";
inline bool IsBundlesOwnFile(std::string_view name) { return name == ManifestFileName || name == DocumentFileName; }

std::string LocationToFileName(std::string_view location);
bool IsSoundLocation(std::string_view location);  // not empty, and without control characters, "." and ".."
// "config/7", "experiments/12/3": where a bundle lies in the content store.
std::string BundleUrlFolder(ReferenceFile bundle);
std::string_view UrlWordOf(FileSource source);
std::string UrlInBundle(ReferenceFile bundle, std::string_view location);
inline bool IsSameBundle(ReferenceFile a, ReferenceFile b) { return a.Source == b.Source && a.Id == b.Id; }
std::string NameOfStatus(DownloadStatus status);

// A file as its bundle names it.
struct ReferencedFile {
  std::string Location, Sha256;
  bool DelayedDownload = false;
};

struct FileInfo : FileStatus {
  std::string Location;
  std::optional<std::string> LocalHash, ServerHash;
  std::vector<ReferenceFile> References;  // one for each bundle, whatever its version
  bool isKnownSound = false;              // since the bytes were looked at in this run

  bool HasItsLength() const;  // on the disk

  bool AddReference(ReferenceFile reference);  // both tell whether they changed anything
  bool RemoveReference(ReferenceFile reference);
};

template <>
struct FieldTraits<std::shared_ptr<FileInfo>> {
  static void Read(std::shared_ptr<FileInfo>& field, const Json& json, FieldReader&);
  static void Write(const std::shared_ptr<FileInfo>& field, JsonWriter& out);
};

struct FileStorageState {
  OrderedMap<std::string, std::shared_ptr<FileInfo>> Files;
  std::vector<std::string> FilesBeingDownloaded;  // or waiting for another try
  int Version = 0;
  void Describe(Fields& fields);
};

}  // namespace lumora
