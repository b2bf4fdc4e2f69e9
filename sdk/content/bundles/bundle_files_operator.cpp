#include "sdk/content/bundles/bundle_files_operator.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "sdk/content/bundles/speed_manifest.h"
#include "sdk/content/files/file_exceptions.h"
#include "sdk/content/files/file_storage_controller.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/settings/settings.h"
#include "sdk/core/util/hashing.h"

namespace lumora {
namespace {

// Where a current bundle stands while a newer one moves into its place.
std::filesystem::path SetAside(const std::filesystem::path& current) { return current.string() + ".old"; }

void TellWhyNotLoaded(const std::filesystem::path& folder, Logging::Channel channel, const std::string& reason) {
  const std::string name = folder.parent_path().filename() / folder.filename();
  QVDebug::Bundles.Write(channel, "BundleFilesOperator:: Can't load bundle \"" + name + "\". " + reason, {});
}

}  // namespace

BaseBundleFilesOperator::BaseBundleFilesOperator(SdkRuntime& sdk, FileStorageController& files, FileSource source)
    : sdk(sdk), files(files), disk(sdk), folders(sdk, source) {
  if (source == FileSource::Config) {
    FinishInterruptedMove(0);
    return;
  }
  for (const Path& folder : disk.Entries(folders.current))
    if (const auto id = BundleFolders::IdOf(folder.stem())) FinishInterruptedMove(*id);
}

// ---- Loading

bool BaseBundleFilesOperator::Read(const Path& folder, const std::string& name, const ReadText& read) const {
  const std::string failed = name == ManifestFileName ? "Loading manifest is failed. " : "Loading config is failed. ";
  const auto isUnreadable = [&](Logging::Channel channel, const std::exception& error) {
    TellWhyNotLoaded(folder, channel, failed + Compose("Parsing entity \"{0}\" is failed. {1}", {name, error.what()}));
    return false;
  };
  std::string text;
  try {
    const FileLoadingResult loaded = disk.Load(folder / name, text, sdk.Settings().General.AppIdString);
    if (loaded.Result == FileLoadingResultEnum::FileNotExists) {
      TellWhyNotLoaded(folder, Logging::Channel::Warning, failed + Compose("Entity \"{0}\" is not exists.", {name}));
      return false;
    }
    loaded ? read(text) : throw std::runtime_error(loaded.ErrorMessage);
    return true;
  } catch (const FileCorruptedException& damage) {
    return isUnreadable(Logging::Channel::Warning, damage);  // it comes again
  } catch (const std::exception& mistake) {
    return isUnreadable(Logging::Channel::Error, mistake);
  }
}

std::optional<SpeedManifest> BaseBundleFilesOperator::LoadManifest(const Path& folder) const {
  std::optional<SpeedManifest> manifest;
  if (disk.Exists(folder))
    Read(folder, ManifestFileName, [&](const std::string& text) { manifest = SpeedManifest::Read(text); });
  return manifest;
}

bool BaseBundleFilesOperator::TryToLoadBundle(int64_t id, Stage stage, const SpeedManifest& manifest,
                                              const ReadText& read) const {
  const Path folder = FolderOf(id, stage);
  const auto isAvailable = [&](const ReferencedFile& file) {
    if (IsBundlesOwnFile(file.Location)) return true;
    if (stage == Stage::Current) return files.IsFileInfoExist(file.Location);  // if it is damaged, it comes again
    return files.IsReadyFor(folder, file);
  };
  const auto readSound = [&](const std::string& text) {
    const auto entry = std::ranges::find(manifest.Files, DocumentFileName, &ReferencedFile::Location);
    if (entry == manifest.Files.end() || SHA256Digest::Get(text) != entry->Sha256)
      throw FileCorruptedException(DocumentFileName);
    read(text);
  };
  const auto missing = std::ranges::find_if_not(manifest.Files, isAvailable);
  if (missing == manifest.Files.end()) return Read(folder, DocumentFileName, readSound);
  TellWhyNotLoaded(folder, Logging::Channel::Error, Compose("File \"{0}\" is not exists.", {missing->Location}));
  return false;
}

std::optional<BaseBundleFilesOperator::Identity> BaseBundleFilesOperator::Load(int64_t id, Stage stage,
                                                                               const Reader& reader,
                                                                               SpeedManifest& manifest) const {
  std::optional<SpeedManifest> found = LoadManifest(FolderOf(id, stage));
  if (!found) return {};
  manifest = std::move(*found);
  Identity identity{};
  const auto read = [&](const std::string& text) {
    identity = reader.read(text);
    if (identity.id != id) throw std::runtime_error("Its id is " + std::to_string(identity.id) + '.');
  };
  return TryToLoadBundle(id, stage, manifest, read) ? std::optional(identity) : std::nullopt;
}

void BaseBundleFilesOperator::LoadCurrent(const std::vector<int64_t>& but, const Reader& reader) {
  for (const Path& folder : disk.Entries(folders.current)) {
    const std::optional<int64_t> id = BundleFolders::IdOf(folder);
    if (id && std::ranges::count(but, *id)) continue;
    SpeedManifest manifest;
    if (!id) {
      disk.Remove(folder);
    } else if (const auto identity = Load(*id, Stage::Current, reader, manifest)) {
      DropOtherFiles(*identity, manifest);
      reader.keep();
    } else {
      RemoveCurrentBundle(*id);
    }
  }
}

// ---- Applying

std::vector<int64_t> BaseBundleFilesOperator::ApplyPreparing(const std::vector<int64_t>& ids, const Reader& reader) {
  std::vector<int64_t> applied;
  for (const int64_t id : ids) {
    SpeedManifest manifest;
    const auto identity = Load(id, Stage::Preparing, reader, manifest);
    if (!identity || !reader.accepts(id) || !ApplyPreparingBundle(*identity, manifest)) continue;
    reader.keep();
    applied.push_back(id);
  }
  return applied;
}

// For a while the file store holds the files of both versions. The second move is the moment of the change.
bool BaseBundleFilesOperator::ApplyPreparingBundle(Identity bundle, const SpeedManifest& manifest) {
  const Path preparing = folders.Preparing(bundle.id), current = folders.Current(bundle.id);
  if (!files.AddReference(manifest.Referenced(), {folders.source, bundle.id, bundle.version}, preparing)) return false;
  const bool isMoved =
      (!disk.Exists(current) || disk.Move(current, SetAside(current))) && disk.Move(preparing, current);
  FinishInterruptedMove(bundle.id);
  if (isMoved) DropOtherFiles(bundle, manifest);
  return isMoved;
}

void BaseBundleFilesOperator::FinishInterruptedMove(int64_t id) const {
  const Path current = folders.Current(id), old = SetAside(current);
  if (current.empty() || !disk.Exists(old)) return;
  if (disk.Exists(current)) {
    disk.Remove(old);
  } else {
    disk.Move(old, current);
  }
}

void BaseBundleFilesOperator::DropOtherFiles(Identity bundle, const SpeedManifest& manifest) {
  files.KeepOnly(manifest.Referenced(), {folders.source, bundle.id, bundle.version});
}

// A folder without its manifest does not load, so that the next start ends what a kill has interrupted.
void BaseBundleFilesOperator::RemoveCurrentBundle(int64_t id) {
  const Path folder = folders.Current(id);
  for (const Path& entry : disk.Entries(folder))
    if (entry.filename().string().starts_with(ManifestFileName)) disk.Remove(entry);
  files.RemoveReference({folders.source, id});
  disk.Remove(folder);
}

}  // namespace lumora
