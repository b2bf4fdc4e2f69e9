#include "backend/local/content_store.h"

#include <openssl/sha.h>

#include <algorithm>
#include <map>
#include <stdexcept>

#include "backend/wire/codec.h"
#include "base/date_time.h"
#include "base/files.h"
#include "base/json_source.h"
#include "base/zip.h"

namespace lumora {

constexpr std::string_view problemsFile = "problems.json";
constexpr const char* ManifestFile = "manifest.json.zip";

namespace {

void Discard(const std::filesystem::path& path) {
  std::error_code staysThere;  // which does no harm
  std::filesystem::remove_all(path, staysThere);
}

Json ParseIfSound(const std::optional<std::string>& text) {
  try {
    return Json::Parse(text.value_or("{}"));
  } catch (const JsonError&) {
    return Json::Object();
  }
}

// What a bundle's manifest names: the hash of each file.
std::map<std::filesystem::path, std::string> FilesOf(const std::filesystem::path& bundle, bool onlyDelayed) {
  std::string error;
  const auto zip = ZipReader::Open(bundle / ManifestFile, error);
  const Json manifest = ParseIfSound(zip ? zip->Read("manifest.json") : std::nullopt);
  std::map<std::filesystem::path, std::string> files;
  for (const Json& file : ItemsAt(manifest, "files"))
    for (const char* form : {"file", "zip"})
      if (const Json* const stored = file.Find(form); stored && (!onlyDelayed || FlagAt(file, "delayedDownload")))
        files[bundle / stored->At("location").Text()] = stored->At("sha256").Text();
  return files;
}

}  // namespace

void ContentStore::PutConfig(uint32_t version, const Bundle& bundle) const {
  PutBundleAt("config/" + std::to_string(version) + '/', version, bundle);
}

void ContentStore::PromoteConfig(uint32_t version) const {
  Put("config/promoted.json", Json::Object({{"version", version}}).Write());
}

void ContentStore::PutBundle(std::string_view kind, int64_t id, uint32_t version, const Bundle& bundle) const {
  PutBundleAt(std::string(kind) + '/' + std::to_string(id) + '/' + std::to_string(version) + '/', version, bundle);
}

void ContentStore::Promote(std::string_view kind, std::vector<Json> entries) const {
  const std::string word(kind);
  Put(word + "/promoted.json", Json::Object({{word, Json::List(std::move(entries))}}).Write());
}

std::vector<Json> ContentStore::Promoted(std::string_view kind) const {
  return ItemsAt(ParseIfSound(ReadFile(folder / kind / "promoted.json")), kind);
}

void ContentStore::RemoveOutdated(const std::set<int64_t>& mayComeBack) const {
  if (const Json config = ParseIfSound(ReadFile(folder / "config/promoted.json")); config.Find("version"))
    RemoveVersionsBefore(config.At("version").Int64(), folder / "config");
  for (const std::string_view kind : {Experiments, GameEvents, Flows}) {
    std::map<std::string, int64_t> promoted;
    for (const Json& entry : Promoted(kind)) {
      const std::string id = entry.At("id").IsText() ? entry.At("id").Text() : entry.At("id").Number();
      promoted[id.substr(id.rfind(':') + 1)] = entry.At("version").Int64();
    }
    for (const auto& versions : EntriesOf(folder / kind)) {
      if (!std::filesystem::is_directory(versions)) continue;
      if (const auto found = promoted.find(versions.filename()); found != promoted.end())
        RemoveVersionsBefore(found->second, versions);
      else if (!mayComeBack.contains(std::atoll(versions.filename().c_str())))
        Discard(versions);
    }
  }
}

void ContentStore::RemoveVersionsBefore(int64_t promoted, const std::filesystem::path& versions) {
  for (const auto& version : EntriesOf(versions)) {
    if (!std::filesystem::is_directory(version) || std::atoll(version.filename().c_str()) >= promoted) continue;
    auto wanted = FilesOf(version, true);
    if (wanted.empty()) {
      Discard(version);
      continue;
    }
    wanted[version / ManifestFile];
    std::vector<std::filesystem::path> others;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(version))
      if (entry.is_regular_file() && !wanted.contains(entry.path())) others.push_back(entry.path());
    for (const auto& file : others) Discard(file);
  }
}

bool ContentStore::Holds(std::string_view place, bool onlyDelayed) const {
  const auto files = FilesOf(folder / place, onlyDelayed);
  return !files.empty() && std::ranges::all_of(files, [](const auto& named) {
    const auto& [file, hash] = named;
    return Sha256(ReadFile(file).value_or("")) == hash;
  });
}

void ContentStore::PromoteProblems(std::vector<Json> problems) const {
  Json list = Problems();
  Json all = Json::List(std::move(problems));
  if (list.At("all") == all) return;
  const DateTime before = DateTime::ParseWire(list.At("updatedAt").Text()).value();
  list["updatedAt"] = std::max(DateTime::UtcNow(), before + std::chrono::seconds(1)).WireText();
  list["all"] = std::move(all);
  Put(problemsFile, list.Write());
}

Json ContentStore::Problems() const {
  return Json::Parse(ReadFile(folder / problemsFile).value_or(R"({"updatedAt":"2000-01-01T00:00:00.000Z","all":[]})"));
}

void ContentStore::PutBundleAt(const std::string& place, uint32_t version, const Bundle& bundle) const {
  Json files = Json::List();
  files.Add(
      PutFile(place, {.location = "config.json", .bytes = bundle.document, .travelsZipped = true, .version = version}));
  for (const File& file : bundle.files) files.Add(PutFile(place, file));
  const Json now = Json::Parse(backend::ToJson(DateTime::UtcNow()));
  Json manifest = Json::Object({{"files", files}, {"createdAt", now}, {"version", version}});
  if (bundle.configVersion > 0) manifest["configVersion"] = bundle.configVersion;
  Put(place + ManifestFile, WriteZip({{"manifest.json", manifest.Write()}}));
}

// Answers with the file's entry in the manifest.
Json ContentStore::PutFile(const std::string& place, const File& file) const {
  const auto put = [&](const std::string& location, std::string_view bytes) {
    Put(place + location, bytes);
    return Json::Object({{"location", location}, {"size", bytes.size()}, {"sha256", Sha256(bytes)}});
  };
  const std::string& name = file.name.empty() ? file.location : file.name;
  Json entry = Json::Object({{"fileID", file.id}, {"name", name}, {"version", file.version}});
  entry["file"] = put(file.location, file.bytes);
  if (file.travelsZipped) entry["zip"] = put(file.location + ".zip", WriteZip({{name, file.bytes}}));
  if (file.isDelayed) entry["delayedDownload"] = true;
  return entry;
}

void ContentStore::Put(std::string_view path, std::string_view bytes) const {
  if (folder.empty() || (ReadFile(folder / path) != bytes && !WriteSyncedFile(folder / path, bytes)))
    throw std::runtime_error("Cannot write " + (folder / path).string());
}

std::optional<std::string> ContentStore::Read(std::string_view path) const {
  if (path.find('\0') != path.npos) return {};
  std::error_code noFolder, noFile;
  const auto top = std::filesystem::canonical(folder, noFolder);
  const auto file = std::filesystem::canonical(folder / path, noFile);
  if (noFolder || noFile || std::ranges::mismatch(top, file).in1 != top.end()) return {};
  return file == top / problemsFile ? std::nullopt : ReadFile(file);
}

std::string ContentStore::Sha256(std::string_view bytes) {
  unsigned char digest[SHA256_DIGEST_LENGTH];
  SHA256(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), digest);
  std::string text;
  for (const unsigned char byte : digest) text += {"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]};
  return text;
}

}  // namespace lumora
