#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "base/ordered_map.h"
#include "engine/assets/asset.h"
#include "engine/objects/template.h"
#include "engine/time/routine.h"

// Where the game's content comes from: built-in resources, which are always there, and asset bundles, which come and
// go. Both are single files made by tools/pack from the folders of content/. An asset is named by its path in there
// without the ending: "art/heart". Several files may share a name; the class that is asked for chooses.
//
// Names in documents lead to the bundle that is loaded from first, then to the bundles that this one depends on (as far
// as they are open), then to the built-in resources. "icons:heart" is the asset "heart" within the atlas "icons".
namespace lumora {

class Assets;
struct AssetFile;
class ThreadPool;
class ZipReader;

// Something that ends in a later frame. Ask it now and then, or wait for it: co_await Done(loading).
template <class T>
struct Loading {
  bool isDone = false;
  std::shared_ptr<T> result;  // null when it failed
  std::string error;          // why
};
template <class T>
Wait Done(std::shared_ptr<Loading<T>> loading) {
  return Done([loading] { return loading->isDone; });
}

class AssetBundle : public std::enable_shared_from_this<AssetBundle> {
 public:
  ~AssetBundle();
  const std::string& Name() const { return name; }
  const std::vector<std::string>& Dependencies() const { return dependencies; }  // names of bundles
  bool IsAlive() const { return archive != nullptr; }                            // false once it was unloaded

  bool Has(std::string_view asset) const { return entries.Contains(asset); }
  std::vector<std::string> Names(std::string_view folder = "") const;  // all below a folder, in alphabetical order

  // Null when there is none of this name and class, which Has() tells apart; a broken one is logged. Every call gives
  // the same object.
  template <class T = Asset>
  std::shared_ptr<T> Load(std::string_view asset) {
    return std::dynamic_pointer_cast<T>(LoadFitting(asset, Is<T>));
  }
  template <class T = Asset>
  std::shared_ptr<Loading<T>> LoadAsync(std::string_view asset) {
    auto loading = std::make_shared<Loading<T>>();
    Later(asset, Is<T>, [loading](std::shared_ptr<Asset> found, std::string error) {
      loading->result = std::dynamic_pointer_cast<T>(std::move(found));
      loading->error = std::move(error);
      loading->isDone = true;
    });
    return loading;
  }
  std::shared_ptr<Asset> LoadFitting(std::string_view asset, const std::function<bool(Asset&)>& fits);
  // What is made ready ahead. Documents: pictures stay in their files.
  enum class Ahead { Everything, Documents };
  // Has other threads read and unpack what this asset will need, so that loading it takes next to no time. `done` is
  // called in a later frame; null: it lets others go first. What nobody has used half a minute later goes again.
  void Prepare(std::string_view asset, std::function<void()> done, Ahead what = Ahead::Everything);

  // Loads everything and tells what is wrong with it, file by file.
  struct Mistake {
    std::string file;
    int line = 0, column = 0;  // 0: the file as a whole
    std::string reason;
  };
  std::vector<Mistake> Check();

  // Closes the bundle. Objects loaded from it live on as long as somebody holds them, or end here and now: they then
  // show and sound like nothing.
  void Unload(bool destroyLoadedObjects);

 private:
  friend class Assets;
  struct Unpacking;
  // One file, and what was made of it.
  struct Entry {
    std::string file;
    std::optional<Json> document;
    std::vector<std::shared_ptr<Asset>> made;
    bool complete = false;  // all of them are there
    bool making = false;
    std::weak_ptr<Unpacking> unpacking{};  // on another thread
    bool IsReady() const;                  // nothing of it waits for its first use
  };
  AssetBundle(Assets& assets, std::string name, std::unique_ptr<ZipReader> archive);
  template <class T>
  static bool Is(Asset& asset) {
    if constexpr (std::is_same_v<T, Asset>)
      return true;
    else
      return dynamic_cast<T*>(&asset) != nullptr;
  }
  std::shared_ptr<Asset> Get(std::string_view asset, const std::function<bool(Asset&)>& fits);  // throws
  void Make(const std::string& asset, Entry& entry);
  // Completes it with what the archive holds under this name.
  static AssetFile FileOf(std::shared_ptr<const ZipReader> archive, const std::string& name, AssetFile file);
  const Json& Document(Entry& entry);
  const Json* FindDocument(std::string_view asset, const std::function<bool(const Json&)>& fits);
  void CheckUse(Entry& entry, std::vector<Mistake>& mistakes);
  void Later(std::string_view asset, std::function<bool(Asset&)> fits,
             std::function<void(std::shared_ptr<Asset>, std::string error)> done);
  std::vector<std::shared_ptr<Unpacking>> FindPacked(std::string_view asset);
  void SetMade(const std::string& asset, Entry& entry, std::vector<std::shared_ptr<Asset>> made);

  Assets& assets;
  const std::string name;
  std::vector<std::string> dependencies;
  std::shared_ptr<const ZipReader> archive;
  OrderedMap<std::string, std::vector<Entry>> entries;
};

// One file that a loader makes assets of.
struct AssetFile {
  const std::string& name;         // of the asset
  const Json* document;            // of a .json file, else null
  const TemplateSources& sources;  // where names in the document lead
  World& world;
  std::string head;                             // the first bytes, if the archive holds the file as it is
  std::function<std::string()> read;            // all bytes, now or at any later time; none when they are damaged
  bool mayWait = false;                         // perhaps nobody will look at what is in it: unpack that later
  std::vector<std::shared_ptr<Asset>> inUse{};  // of those made earlier: give them again, beside new ones for the rest
};
// Gives one asset, or several that share the name, as a picture's sprite and texture do. Throws what is wrong: a
// JsonError names the place in the document by itself.
using AssetLoader = std::function<std::vector<std::shared_ptr<Asset>>(const AssetFile&)>;
enum class LoaderUses {
  World,
  FileOnly,  // looks at nothing but the name and the file, on any thread
};

//   GetWorld().Use<Assets>().Load<Template>("ui/button")
class Assets {
 public:
  explicit Assets(World& world);
  ~Assets();

  // The classes that documents may name: every library adds its own before content is loaded.
  ClassTable classes;

  // For a kind of file by its ending (".png"), or for documents of one class by its short name ("Clip": those that
  // begin with {"class": "Clip"}). Documents without a class are templates; those of other classes need no loader: an
  // asset of the class is made and its described fields are read.
  void RegisterLoader(std::string kind, AssetLoader loader, LoaderUses uses = LoaderUses::World);

  // Asynchronous loading then takes as many frames as other threads need to unpack. Off, everything takes one frame,
  // which keeps tests and replays the same anywhere.
  bool usesThreads = false;

  // --- built-in resources. Until they are opened there are none.
  bool OpenResources(const std::filesystem::path& file);
  bool OpenResourceBytes(std::string bytes);
  AssetBundle& Resources() { return *resources; }
  template <class T = Asset>
  std::shared_ptr<T> Load(std::string_view path) {
    return resources->Load<T>(path);
  }
  template <class T = Asset>
  std::shared_ptr<Loading<T>> LoadAsync(std::string_view path) {
    return resources->LoadAsync<T>(path);
  }
  template <class T = Asset>
  std::vector<std::shared_ptr<T>> LoadAll(std::string_view folder) {
    std::vector<std::shared_ptr<T>> all;
    for (const std::string& path : resources->Names(folder))
      if (auto asset = Load<T>(path)) all.push_back(std::move(asset));
    return all;
  }

  // --- bundles. One that is open already is given again; null and a line in the log when it cannot be read.
  // Those from elsewhere carry their source in the name, "Remote/icons", and so stand beside the game's own. What they
  // depend on is looked for in the same source first.
  std::shared_ptr<AssetBundle> OpenBundle(const std::filesystem::path& file);
  std::shared_ptr<AssetBundle> OpenBundle(const std::string& name, std::string bytes);
  std::shared_ptr<Loading<AssetBundle>> OpenBundleAsync(const std::filesystem::path& file);
  std::shared_ptr<AssetBundle> FindBundle(std::string_view name) const;  // among the open ones
  void UnloadAllBundles(bool destroyLoadedObjects);
  AssetBundle* FindHolder(
      std::string_view asset) const;  // the resources, else the first open bundle that has it; or null

  // Asked when a document names a sprite of an atlas that is not loaded: the handler may answer with the atlas.
  Event<const std::string& /*tag*/, const std::function<void(std::shared_ptr<Asset>)>& /*answer*/> atlasRequested;

  // Lets go of every loaded asset that nobody else holds.
  void FreeUnused();

  // Where the names of a document lead that stands in this bundle.
  TemplateSources SourcesFor(AssetBundle& bundle);
  TemplateSources Sources() { return SourcesFor(*resources); }

 private:
  friend class AssetBundle;
  struct Loader {
    AssetLoader load;
    LoaderUses uses = LoaderUses::World;
  };
  std::vector<std::shared_ptr<Asset>> Make(const AssetFile& file, const std::string& ending) const;
  bool SetResources(std::unique_ptr<ZipReader> archive, std::string error);
  std::shared_ptr<AssetBundle> Add(const std::string& name, std::unique_ptr<ZipReader> archive, std::string error);
  std::shared_ptr<AssetBundle> MakeBundle(const std::string& name, std::unique_ptr<ZipReader> archive,
                                          std::string& error);
  std::vector<AssetBundle*> Reachable(AssetBundle& from) const;
  std::shared_ptr<Asset> FindPart(AssetBundle& from, std::string_view atlas, std::string_view part);

  World& world;
  OrderedMap<std::string, Loader> loaders;
  std::shared_ptr<AssetBundle> resources;
  std::vector<std::shared_ptr<AssetBundle>> bundles;
  std::unique_ptr<ThreadPool> pool;  // ends first: what it does refers to the others
};

}  // namespace lumora
