#include "base/zip.h"

#include <zip.h>

#include <mutex>

namespace lumora {
namespace {

constexpr time_t SomeTime = 315619200;  // 1980: archives know nothing earlier
// The library converts the times of entries with functions that share the state of the time zone.
std::mutex zipTimes;

std::string TextOfError(int code) {
  zip_error_t error;
  zip_error_init_with_code(&error, code);
  const std::string text = zip_error_strerror(&error);
  zip_error_fini(&error);
  return text;
}

}  // namespace

std::unique_ptr<ZipReader> ZipReader::Open(const std::filesystem::path& file, std::string& error) {
  const std::lock_guard lock(zipTimes);
  int code = 0;
  zip_t* opened = zip_open(file.c_str(), ZIP_RDONLY, &code);
  if (!opened) {
    error = TextOfError(code);
    return nullptr;
  }
  std::unique_ptr<ZipReader> reader(new ZipReader);
  reader->archive = opened;
  return reader;
}

std::unique_ptr<ZipReader> ZipReader::FromBytes(std::string bytes, std::string& error) {
  const std::lock_guard lock(zipTimes);
  std::unique_ptr<ZipReader> reader(new ZipReader);
  reader->bytes = std::move(bytes);
  zip_error_t problem;
  zip_error_init(&problem);
  zip_source_t* source = zip_source_buffer_create(reader->bytes.data(), reader->bytes.size(), 0, &problem);
  if (source) reader->archive = zip_open_from_source(source, ZIP_RDONLY, &problem);
  if (!reader->archive) {
    error = zip_error_strerror(&problem);
    if (source) zip_source_free(source);
    reader = nullptr;
  }
  zip_error_fini(&problem);
  return reader;
}

ZipReader::~ZipReader() {
  if (archive) zip_discard(static_cast<zip_t*>(archive));
}

std::vector<std::string> ZipReader::Names() const {
  auto* zip = static_cast<zip_t*>(archive);
  std::vector<std::string> names;
  for (zip_int64_t i = 0, count = zip_get_num_entries(zip, 0); i < count; ++i)
    if (const char* name = zip_get_name(zip, i, 0)) names.emplace_back(name);
  return names;
}

std::optional<std::string> ZipReader::Read(std::string_view name, size_t maxSize) const {
  auto* zip = static_cast<zip_t*>(archive);
  zip_stat_t facts;
  if (zip_stat(zip, std::string(name).c_str(), 0, &facts) != 0 || facts.size > maxSize) return std::nullopt;
  zip_file_t* file = zip_fopen_index(zip, facts.index, 0);
  if (!file) return std::nullopt;
  // Holds what really comes: the announced size is the archive's word only, and room that is not used costs nothing.
  std::string content;
  content.reserve(facts.size);
  char part[64 * 1024];
  zip_int64_t count;
  while ((count = zip_fread(file, part, sizeof part)) > 0 && content.size() + count <= maxSize)
    content.append(part, static_cast<size_t>(count));
  const bool good = zip_fclose(file) == 0 && count == 0;
  return good ? std::optional(std::move(content)) : std::nullopt;
}

std::string WriteZip(const std::vector<ZipFile>& files) {
  if (files.empty()) return "PK\5\6" + std::string(18, '\0');  // the library deletes an archive without entries
  const std::lock_guard lock(zipTimes);
  zip_error_t problem;
  zip_error_init(&problem);
  zip_source_t* target = zip_source_buffer_create(nullptr, 0, 0, &problem);
  if (!target) return "";
  zip_source_keep(target);
  std::string bytes;
  if (zip_t* zip = zip_open_from_source(target, ZIP_TRUNCATE, &problem)) {
    bool good = true;
    for (const ZipFile& file : files) {
      zip_source_t* source = zip_source_buffer(zip, file.content.data(), file.content.size(), 0);
      const zip_int64_t index = source ? zip_file_add(zip, file.name.c_str(), source, ZIP_FL_ENC_UTF_8) : -1;
      if (index < 0) {
        if (source) zip_source_free(source);
        good = false;
        break;
      }
      zip_set_file_compression(zip, index, file.compressed ? ZIP_CM_DEFLATE : ZIP_CM_STORE, 0);
      zip_file_set_mtime(zip, index, SomeTime, 0);
    }
    if (good && zip_close(zip) == 0) {
      zip_stat_t facts;
      zip_source_stat(target, &facts);
      bytes.resize(facts.size);
      zip_source_open(target);
      if (zip_source_read(target, bytes.data(), bytes.size()) != static_cast<zip_int64_t>(bytes.size())) bytes.clear();
      zip_source_close(target);
    } else {
      zip_discard(zip);
    }
  }
  zip_source_free(target);
  zip_error_fini(&problem);
  return bytes;
}

}  // namespace lumora
