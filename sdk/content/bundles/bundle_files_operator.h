#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "sdk/content/bundles/bundle_folders.h"
#include "sdk/content/files/bundle_persistence_manager.h"

namespace lumora {

class FileStorageController;
struct SpeedManifest;

// Loads bundles from their folders, and applies each atomically: wherever the program is killed, the next start finds
// the old bundle or the new one, whole. Nothing here throws; a bundle that does not load is logged.
class BaseBundleFilesOperator {
 public:
  struct Identity {
    int64_t id;
    uint32_t version;
  };

  // Deletes the bundle and lets go of its files.
  void RemoveCurrentBundle(int64_t id);

 protected:
  using Path = BundleFolders::Path;
  using ReadText = std::function<void(const std::string&)>;  // throws for what is unreadable
  enum class Stage { Preparing, Current };
  // How the owner takes documents in, one at a time.
  struct Reader {
    std::function<Identity(const std::string& text)> read;  // throws for one that is unreadable
    std::function<bool(int64_t id)> accepts;                // asked of a waiting one that was just read
    std::function<void()> keep;                             // the one that was just read is in force
  };

  BaseBundleFilesOperator(SdkRuntime& sdk, FileStorageController& files, FileSource source);

  std::vector<int64_t> ApplyPreparing(const std::vector<int64_t>& ids, const Reader& reader);
  void LoadCurrent(const std::vector<int64_t>& but, const Reader& reader);

  std::optional<SpeedManifest> LoadManifest(const Path& folder) const;
  bool TryToLoadBundle(int64_t id, Stage stage, const SpeedManifest& manifest, const ReadText& read) const;
  bool ApplyPreparingBundle(Identity bundle, const SpeedManifest& manifest);
  void DropOtherFiles(Identity bundle, const SpeedManifest& manifest);  // those of its former versions

  SdkRuntime& sdk;
  FileStorageController& files;
  const BundlePersistenceManager disk;
  const BundleFolders folders;

 private:
  Path FolderOf(int64_t id, Stage stage) const {
    return stage == Stage::Current ? folders.Current(id) : folders.Preparing(id);
  }
  bool Read(const Path& folder, const std::string& name, const ReadText& read) const;
  void FinishInterruptedMove(int64_t id) const;
  std::optional<Identity> Load(int64_t id, Stage stage, const Reader& reader, SpeedManifest& manifest) const;
};

// The bundles of one list, as documents of the owner's type.
template <class Document>
class BundleListFilesOperator : public BaseBundleFilesOperator {
 public:
  using Ids = std::vector<int64_t>;
  using Condition = std::function<bool(const Document&)>;
  struct Loaded {
    std::vector<Document> documents;
    Ids applied;  // those that have just become current; their documents come first, in this order
    Ids refused;  // by the condition: they stay in their preparing folders
  };

  // `read` throws for a text that is no document. One whose id is not that of its folder does not load.
  BundleListFilesOperator(SdkRuntime& sdk, FileStorageController& files, FileSource source,
                          std::function<Document(const std::string& text)> read,
                          std::function<Identity(const Document&)> identify)
      : BaseBundleFilesOperator(sdk, files, source), read(std::move(read)), identify(std::move(identify)) {}

  // Applies the waiting bundles that load, and that the condition, if there is one, accepts.
  Loaded TryToLoadPreparingBundles(const Ids& ids, const Condition& condition = {}) {
    return Collect(ids, condition, false);
  }
  // At a start: the same, and then all other current bundles. One of those that does not load is removed.
  Loaded ApplyPreparingAndLoadCurrentBundles(const Ids& ids, const Condition& condition = {}) {
    return Collect(ids, condition, true);
  }

 private:
  Loaded Collect(const Ids& ids, const Condition& condition, bool withCurrent) {
    Loaded loaded;
    std::optional<Document> last;
    const Reader reader{[&](const std::string& text) { return identify(last.emplace(read(text))); },
                        [&](int64_t id) {
                          if (!condition || condition(*last)) return true;
                          loaded.refused.push_back(id);
                          return false;
                        },
                        [&] { loaded.documents.push_back(std::move(*last)); }};
    loaded.applied = ApplyPreparing(ids, reader);
    if (withCurrent) LoadCurrent(loaded.applied, reader);
    return loaded;
  }

  const std::function<Document(const std::string&)> read;
  const std::function<Identity(const Document&)> identify;
};

}  // namespace lumora
