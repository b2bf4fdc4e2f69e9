/*
 * Turns locations into file names and URL paths, and keeps and stores the record of a file. A
 * location is checked, flattened into a name for the disk, and escaped under its bundle's folder
 * for a download. A record collects the bundles that need the file and goes to JSON and back
 * without its absolute path, which has to be worked out again after loading.
 */
#include "sdk/content/files/file_records.h"

#include <algorithm>
#include <filesystem>

#include "base/text.h"
#include "sdk/core/json/json_serializer.h"
#include "sdk/core/util/text_utils.h"

namespace lumora {

// This cannot be reversed: "a/b.png" and "a-b.png" both give "a-b.png", so registration must
// refuse a second location with the same name.
std::string LocationToFileName(std::string_view location) { return Replace(location, "/", "-"); }

// Whole segments are compared, so "a/../b" is refused while "a..b" passes.
bool IsSoundLocation(std::string_view location) {
  const auto isControl = [](unsigned char letter) { return letter < ' ' || letter == 0x7f; };
  const auto isDots = [](const std::string& segment) { return segment == "." || segment == ".."; };
  return !location.empty() && std::ranges::none_of(location, isControl) &&
         std::ranges::none_of(Split(location, '/'), isDots);
}

std::string_view UrlWordOf(FileSource source) {
  return source == FileSource::Experiment ? "experiments"
         : source == FileSource::Event    ? "gameevents"
         : source == FileSource::Flow     ? "flows"
                                          : "config";
}

std::string BundleUrlFolder(ReferenceFile bundle) {
  const std::string id = bundle.Source == FileSource::Config ? "" : std::to_string(bundle.Id) + '/';
  return std::string(UrlWordOf(bundle.Source)) + '/' + id + std::to_string(bundle.Version);
}

// Slashes stay, so folders survive; "a b%.png" becomes "a%20b%25.png". The letter must be
// unsigned, or bytes from 0x80 up would give a negative index into the hex digits.
std::string UrlInBundle(ReferenceFile bundle, std::string_view location) {
  std::string path;
  for (const unsigned char letter : location) {
    const bool isSpecial = letter <= ' ' || letter >= 0x7f || std::string_view("%?#\\").find(letter) != path.npos;
    if (isSpecial)
      path += {'%', "0123456789ABCDEF"[letter >> 4], "0123456789ABCDEF"[letter & 15]};
    else
      path += letter;
  }
  return Tools::StringUtils::CombineUrl({BundleUrlFolder(bundle), path});
}

// The array follows the numeric order of the enum, so a new status needs its name at the same
// position.
std::string NameOfStatus(DownloadStatus status) {
  constexpr const char* names[] = {"NotDownloaded", "DownloadInProgress", "Ready"};
  return names[static_cast<int>(status)];
}

// For a missing file file_size gives the largest unsigned value instead of throwing. cmp_equal
// keeps the signs apart, so even a TotalSize of -1 would not match it.
bool FileInfo::HasItsLength() const {
  std::error_code noFile;
  return std::cmp_equal(std::filesystem::file_size(AbsolutePath, noFile), TotalSize.load());
}

// A known bundle has its entry replaced: version 4 over version 3 returns true, version 4 once
// more returns false.
bool FileInfo::AddReference(ReferenceFile reference) {
  const auto known = std::ranges::find_if(References, [&](auto& one) { return IsSameBundle(one, reference); });
  if (known != References.end()) return std::exchange(*known, reference) != reference;
  References.push_back(reference);
  return true;
}

bool FileInfo::RemoveReference(ReferenceFile reference) {
  return std::erase_if(References, [&](auto& one) { return IsSameBundle(one, reference); }) > 0;
}

void FieldTraits<std::shared_ptr<FileInfo>>::Read(std::shared_ptr<FileInfo>& field, const Json& json, FieldReader&) {
  const auto member = [&](const char* key) {
    return json.Find(key) && !json.At(key).IsNull() ? json.Find(key) : nullptr;
  };
  field = std::make_shared<FileInfo>();
  if (const Json* text = member("Location")) field->Location = text->Text();
  if (const Json* text = member("LocalHash")) field->LocalHash = text->Text();
  if (const Json* text = member("ServerHash")) field->ServerHash = text->Text();
  if (const Json* size = member("TotalSize")) field->TotalSize = size->Int64();
  if (const Json* size = member("ReadySize")) field->ReadySize = size->Int64();
  if (const Json* list = member("References")) JsonDotNetSerializer.DeserializeTo(*list, field->References);
  // Checked before the cast, because NameOfStatus uses the value as an array index.
  const int status = json.At("Status").Int();
  if (status < 0 || status > static_cast<int>(DownloadStatus::Ready)) json.At("Status").Fail("no such status");
  field->Status = static_cast<DownloadStatus>(status);
}

// Unset hashes, sizes of zero and an empty reference list are left out; Read then keeps the
// defaults for them.
void FieldTraits<std::shared_ptr<FileInfo>>::Write(const std::shared_ptr<FileInfo>& field, JsonWriter& out) {
  Json record = Json::Object({{"Location", field->Location}});
  if (field->LocalHash) record["LocalHash"] = *field->LocalHash;
  if (field->ServerHash) record["ServerHash"] = *field->ServerHash;
  if (const int64_t size = field->TotalSize; size > 0) record["TotalSize"] = size;
  if (const int64_t size = field->ReadySize; size > 0) record["ReadySize"] = size;
  record["Status"] = static_cast<int>(field->Status);
  if (!field->References.empty()) record["References"] = JsonDotNetSerializer.SerializeToJsonToken(field->References);
  out.Value(record);
}

void FileStorageState::Describe(Fields& fields) {
  fields("Files", Files);
  fields("FilesBeingDownloaded", FilesBeingDownloaded);
  fields("Version", Version);
}

}  // namespace lumora
