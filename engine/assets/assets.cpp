/*
 * Turns the files of zip archives into shared assets, made at the first request and then given
 * again. A request runs from LoadFitting through Get, which looks for a fitting asset among the
 * files of one name, to Make, which hands the file to Assets::Make and keeps the result in its
 * entry. Names inside a document lead back into Get through the functions of SourcesFor, so one
 * load can start others in other bundles. The entries are the shared state: they hold parsed
 * documents and made assets until FreeUnused or Unload lets go of them.
 */
#include "engine/assets/assets.h"

#include <algorithm>
#include <thread>

#include "base/files.h"
#include "base/log.h"
#include "base/thread_pool.h"
#include "base/zip.h"
#include "engine/assets/content_check.h"
#include "engine/assets/unpacking.h"
#include "engine/objects/own_fields.h"
#include "engine/objects/scenes.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

// Describes a bundle itself: {"dependencies": ["other_bundle"]}.
constexpr std::string_view IndexFile = "index.json";

// A dot counts only after the last slash: "art/heart.png" gives ".png", but "v1.2/heart" gives "",
// since the last of the two characters is the slash. The result points into the argument, which
// must outlive it.
std::string_view EndingOf(std::string_view file) {
  const size_t dot = file.find_last_of("./");
  return dot == file.npos || file[dot] == '/' ? "" : file.substr(dot);
}

}  // namespace

// Without an archive the bundle stays empty, as the resources are until they are opened. Throws
// when the index is broken, which MakeBundle catches.
AssetBundle::AssetBundle(Assets& assets, std::string name, std::unique_ptr<ZipReader> opened)
    : assets(assets), name(std::move(name)), archive(std::move(opened)) {
  if (!archive) return;
  for (const std::string& file : archive->Names()) {
    if (file.ends_with('/')) continue;
    // "art/heart.png" and "art/heart.json" both land under "art/heart", in the order of the
    // archive, which is also the order in which Get tries them.
    if (file != IndexFile) entries[file.substr(0, file.size() - EndingOf(file).size())].push_back({file, {}, {}});
  }
  // The index may be absent, but one that is there must have "dependencies": At() throws without
  // it.
  if (const auto index = archive->Read(IndexFile)) {
    FieldReader reader;
    FieldTypeOf<std::vector<std::string>>().read(&dependencies, Json::Parse(*index).At("dependencies"), reader);
  }
}

AssetBundle::~AssetBundle() = default;

std::vector<std::string> AssetBundle::Names(std::string_view folder) const {
  std::vector<std::string> names;
  // The slash keeps the folder "art" from matching "artist/heart".
  const std::string start = folder.empty() ? "" : std::string(folder) + '/';
  for (const auto& [asset, files] : entries)
    if (asset.starts_with(start)) names.push_back(asset);
  std::ranges::sort(names);
  return names;
}

// Nested loads use Get, which throws, so a failure deep inside travels up to here and is logged
// once, under the name that was asked for first. A name without a fitting asset gives null with no
// line in the log.
std::shared_ptr<Asset> AssetBundle::LoadFitting(std::string_view asset, const std::function<bool(Asset&)>& fits) {
  try {
    return Get(asset, fits);
  } catch (const std::exception& error) {
    log::Error("Cannot load \"" + std::string(asset) + "\" of " + name + ": " + error.what());
    return nullptr;
  }
}

// Files are made one after the other until something fits, so asking for a class may also make
// files of the same name that turn out to hold another one.
std::shared_ptr<Asset> AssetBundle::Get(std::string_view asset, const std::function<bool(Asset&)>& fits) {
  std::vector<Entry>* files = entries.Find(asset);
  if (!files) return nullptr;
  for (Entry& entry : *files) {
    const auto find = [&] { return std::ranges::find_if(entry.made, [&](const auto& made) { return fits(*made); }); };
    auto found = find();
    // After FreeUnused an entry can hold some of its assets and still be incomplete. What is left
    // is searched first, and the file is made again only if the wanted one is gone. The search
    // then starts anew because Make replaces the list that `found` points into.
    if (found == entry.made.end() && !entry.complete) {
      Make(std::string(asset), entry);
      found = find();
    }
    if (found != entry.made.end()) return *found;
  }
  return nullptr;
}

// Takes the document from the entry, else from another thread that has parsed it, else from the
// archive, which must then be open. The reference holds until FreeUnused resets the document or
// Unload clears the entries.
const Json& AssetBundle::Document(Entry& entry) {
  if (entry.document) return *entry.document;
  if (const auto unpacking = entry.unpacking.lock()) entry.document = unpacking->TakeDocument();
  if (!entry.document) {
    const auto text = archive->Read(entry.file);
    if (!text) throw std::runtime_error("the file " + entry.file + " is damaged");
    entry.document = Json::Parse(*text);
  }
  return *entry.document;
}

// Parses the documents of this name until one fits, and keeps those it parsed in their entries.
// The pointer leads into the entry and lasts as long as the reference from Document does.
const Json* AssetBundle::FindDocument(std::string_view asset, const std::function<bool(const Json&)>& fits) {
  std::vector<Entry>* files = archive ? entries.Find(asset) : nullptr;
  if (!files) return nullptr;
  for (Entry& entry : *files)
    if (entry.file.ends_with(DocumentEnding) && fits(Document(entry))) return &*entry.document;
  return nullptr;
}

void AssetBundle::Make(const std::string& asset, Entry& entry) {
  if (!archive) return;
  // Results of another thread are taken only if nothing of this file is in use. Otherwise the
  // loader has to run with `inUse`, or there would be a second object beside the one that somebody
  // holds.
  if (const auto unpacking = entry.made.empty() ? entry.unpacking.lock() : nullptr)
    if (const auto& made = unpacking->Made(); !made.empty()) return SetMade(asset, entry, made);
  // If "circle" names itself as an icon, reading that field leads through findAsset and Get back
  // to this entry while its flag is still set.
  if (entry.making) throw std::runtime_error("assets need each other in a circle");
  entry.making = true;
  // Resets the flag on a throw as well, so that a failed asset can be tried again.
  const std::unique_ptr<bool, void (*)(bool*)> end(&entry.making, [](bool* making) { *making = false; });

  // AssetFile keeps references to the sources and the name, so these locals must live until the
  // loader returns.
  const TemplateSources sources = assets.SourcesFor(*this);
  const bool isDocument = entry.file.ends_with(DocumentEnding);
  const std::string ending(EndingOf(entry.file));
  const Json* const document = isDocument ? &Document(entry) : nullptr;
  AssetFile file{asset, document, sources, assets.world};
  file.inUse = entry.made;
  SetMade(asset, entry, assets.Make(FileOf(archive, entry.file, std::move(file)), ending));
}

// The read function shares ownership of the archive, so a loader may keep it and call it after the
// bundle was unloaded. The head has to be read first, because the archive is then moved into that
// function.
AssetFile AssetBundle::FileOf(std::shared_ptr<const ZipReader> archive, const std::string& name, AssetFile file) {
  constexpr size_t Head = 64;
  if (!file.document) file.head = archive->ReadHead(name, Head);
  file.read = [archive = std::move(archive), name] { return archive->Read(name).value_or(""); };
  return file;
}

// Marks the entry complete even when the list is empty, so Get does not run the loader again for a
// file that gave nothing.
void AssetBundle::SetMade(const std::string& asset, Entry& entry, std::vector<std::shared_ptr<Asset>> made) {
  for (const auto& part : made) part->name = asset;
  entry.made = std::move(made);
  entry.complete = true;
}

// A failing file adds its mistake and the loop goes on with the next. Complete() is called so that
// errors show which would otherwise wait for the first use.
std::vector<AssetBundle::Mistake> AssetBundle::Check() {
  std::vector<Mistake> mistakes;
  for (auto& [asset, files] : entries) {
    for (Entry& entry : files) {
      try {
        if (!entry.complete) Make(asset, entry);
        for (const auto& made : entry.made) made->Complete();
        CheckUse(entry, mistakes);
      } catch (const JsonError& error) {
        // Caught before the general kind, because only this one knows its line and column.
        mistakes.push_back({entry.file, error.line, error.column, error.reason});
      } catch (const std::exception& error) {
        mistakes.push_back({entry.file, 0, 0, error.what()});
      }
    }
  }
  return mistakes;
}

void AssetBundle::CheckUse(Entry& entry, std::vector<Mistake>& mistakes) {
  for (const auto& made : entry.made) {
    const auto* pattern = dynamic_cast<const Template*>(made.get());
    if (!pattern) continue;
    // Looks through the same places as a load would, but accepts documents with a class too,
    // unlike the template search in SourcesFor.
    ContentCheck check(Document(entry), [this](const std::string& name) -> const Json* {
      for (AssetBundle* place : assets.Reachable(*this))
        if (const Json* found = place->FindDocument(name, [](const Json&) { return true; })) return found;
      return nullptr;
    });
    for (const Component* component : pattern->Top().All<Component>(Include::Inactive)) component->CheckContent(check);
    for (const JsonError& error : check.Mistakes())
      mistakes.push_back({entry.file, error.line, error.column, error.reason});
  }
}

void AssetBundle::Later(std::string_view asset, std::function<bool(Asset&)> fits,
                        std::function<void(std::shared_ptr<Asset>, std::string error)> done) {
  // The callback owns the bundle and a copy of the name, since both may be gone from the caller's
  // side when it runs. If the bundle was unloaded in between, nothing is found and `done` gets
  // null with an error.
  Prepare(asset,
          [self = shared_from_this(), asset = std::string(asset), fits = std::move(fits), done = std::move(done)] {
            const auto found = self->LoadFitting(asset, fits);
            done(found, found ? "" : '"' + asset + "\" cannot be loaded from " + self->name);
          });
}

void AssetBundle::Unload(bool destroyLoadedObjects) {
  if (!archive) return;
  // An empty archive marks the bundle as unloaded: a second call returns at once, and Make does
  // nothing any more.
  archive = nullptr;
  // The list of open bundles may hold the last reference, and erasing that would destroy this
  // object in the middle of the function.
  const std::shared_ptr<AssetBundle> self = shared_from_this();
  std::erase(assets.bundles, self);
  if (destroyLoadedObjects)
    for (auto& [asset, files] : entries)
      for (const Entry& entry : files)
        for (const auto& made : entry.made) made->Unload();
  entries.Clear();
}

// --- all bundles

Assets::Assets(World& world)
    : world(world),
      resources(new AssetBundle(*this, "the built-in resources", nullptr)),
      pool(new ThreadPool(std::clamp(std::thread::hardware_concurrency() / 2, 2u, 4u))) {}
// Stands here because the header only declares ThreadPool, and the unique_ptr needs the whole type
// to delete it.
Assets::~Assets() = default;

// A later loader for the same kind replaces the earlier one.
void Assets::RegisterLoader(std::string kind, AssetLoader loader, LoaderUses uses) {
  loaders[kind] = {std::move(loader), uses};
}

// Chooses in a fixed order: a document in the scene folder is a scene, then a loader for the class
// or ending is asked, then a document without a class is a template, and what remains is made from
// the class table. So "heart.png" looks for the loader ".png", and {"class": "Clip"} for "Clip".
std::vector<std::shared_ptr<Asset>> Assets::Make(const AssetFile& file, const std::string& ending) const {
  if (file.document && file.name.starts_with(SceneFolder)) return {ReadScene(world, *file.document, file.sources)};
  const Json* className = file.document ? file.document->Find("class") : nullptr;
  const std::string& kind = className ? className->Text() : ending;
  if (const Loader* loader = loaders.Find(kind)) return loader->load(file);
  if (!file.document) throw std::runtime_error("nothing here reads files like *" + kind);
  if (!className) return {ReadTemplate(world, *file.document, file.sources)};

  const ClassInfo* info = classes.Find(kind);
  std::shared_ptr<Described> made = info ? info->make() : nullptr;
  // The table lists components as well, so a known class can still fail to be an asset.
  const auto asset = std::dynamic_pointer_cast<Asset>(made);
  if (!asset)
    className->Fail(info ? kind + " is not a class of assets"
                         : "there is no class \"" + kind + "\", or nobody lists it");
  // Names in the fields are looked up through the sources of the bundle, which may load further
  // assets before this one is finished.
  AssetFieldReader reader(file.sources);
  ReadOwnFields(info->layout(), made.get(), *file.document, reader, {"class"});
  asset->Check(*file.document);
  return {asset};
}

bool Assets::OpenResources(const std::filesystem::path& file) {
  std::string error;
  auto archive = ZipReader::Open(file, error);
  return SetResources(std::move(archive), file.string() + ": " + error);
}
bool Assets::OpenResourceBytes(std::string bytes) {
  std::string error;
  auto archive = ZipReader::FromBytes(std::move(bytes), error);
  return SetResources(std::move(archive), error);
}
// On failure the earlier resources are not kept: an empty bundle of the same name takes their
// place, so `resources` is not null. References from Resources() to the replaced bundle do not
// keep it alive.
bool Assets::SetResources(std::unique_ptr<ZipReader> archive, std::string error) {
  const auto opened = MakeBundle(resources->Name(), std::move(archive), error);
  if (!opened) log::Error("There are no built-in resources: " + error);
  resources = opened ? opened : std::shared_ptr<AssetBundle>(new AssetBundle(*this, resources->Name(), nullptr));
  return opened != nullptr;
}

// Null when there is no archive or its index is broken; `error` tells why.
std::shared_ptr<AssetBundle> Assets::MakeBundle(const std::string& name, std::unique_ptr<ZipReader> archive,
                                                std::string& error) {
  if (!archive) return nullptr;
  try {
    // The constructor is private, so std::make_shared cannot call it.
    return std::shared_ptr<AssetBundle>(new AssetBundle(*this, name, std::move(archive)));
  } catch (const std::exception& problem) {
    // Appended, so that the path which OpenResources put in front stays in the message.
    error += problem.what();
    return nullptr;
  }
}

std::shared_ptr<AssetBundle> Assets::OpenBundle(const std::filesystem::path& file) {
  // The folder is dropped and the ending kept: "packs/art.zip" opens as "art.zip", and a file of
  // that name in another folder gives the bundle that is already open.
  const std::string name = file.filename();
  if (auto open = FindBundle(name)) return open;
  std::string error;
  auto archive = ZipReader::Open(file, error);
  return Add(name, std::move(archive), error);
}
std::shared_ptr<AssetBundle> Assets::OpenBundle(const std::string& name, std::string bytes) {
  if (auto open = FindBundle(name)) return open;
  std::string error;
  auto archive = ZipReader::FromBytes(std::move(bytes), error);
  return Add(name, std::move(archive), error);
}

std::shared_ptr<Loading<AssetBundle>> Assets::OpenBundleAsync(const std::filesystem::path& file) {
  auto loading = std::make_shared<Loading<AssetBundle>>();
  // The path and the result are copied into the task, so the caller may drop both. isDone comes
  // last, when the result or the error is in place.
  world.Post([this, loading, file] {
    loading->result = OpenBundle(file);
    if (!loading->result) loading->error = "the bundle " + file.string() + " cannot be read";
    loading->isDone = true;
  });
  return loading;
}

std::shared_ptr<AssetBundle> Assets::Add(const std::string& name, std::unique_ptr<ZipReader> archive,
                                         std::string error) {
  if (auto opened = MakeBundle(name, std::move(archive), error)) return bundles.emplace_back(std::move(opened));
  log::Error("Cannot open the bundle " + name + ": " + error);
  return nullptr;
}

std::shared_ptr<AssetBundle> Assets::FindBundle(std::string_view name) const {
  const auto found = std::ranges::find_if(bundles, [&](const auto& bundle) { return bundle->Name() == name; });
  return found == bundles.end() ? nullptr : *found;
}

void Assets::UnloadAllBundles(bool destroyLoadedObjects) {
  // Unload erases its bundle from `bundles`, which would upset a loop over that list, so the list
  // is emptied first.
  for (const auto& bundle : std::exchange(bundles, {})) bundle->Unload(destroyLoadedObjects);
}

AssetBundle* Assets::FindHolder(std::string_view asset) const {
  if (resources->Has(asset)) return resources.get();
  const auto found = std::ranges::find_if(bundles, [&](const auto& bundle) { return bundle->Has(asset); });
  return found == bundles.end() ? nullptr : found->get();
}

// The bundle itself, then everything it depends on, then the built-in resources.
std::vector<AssetBundle*> Assets::Reachable(AssetBundle& from) const {
  // The list grows while it is walked, hence the index instead of an iterator. Bundles already in
  // it are not added again, which also ends circles of dependencies.
  std::vector<AssetBundle*> reached{&from};
  for (size_t i = 0; i < reached.size(); ++i) {
    // For "Remote/icons" with the dependency "shared" this is "Remote/", so "Remote/shared" is
    // tried before "shared". Dependencies that are not open are passed over.
    const std::string source = reached[i]->name.substr(0, reached[i]->name.rfind('/') + 1);  // npos + 1 == 0
    for (const std::string& name : reached[i]->dependencies) {
      auto bundle = FindBundle(source + name);
      if (!bundle) bundle = FindBundle(name);
      if (bundle && !std::ranges::count(reached, bundle.get())) reached.push_back(bundle.get());
    }
  }
  if (&from != resources.get()) reached.push_back(resources.get());
  return reached;
}

// The functions refer to the bundle, so it must outlive them. They ask Reachable at each call and
// thus see bundles that were opened later.
TemplateSources Assets::SourcesFor(AssetBundle& bundle) {
  const auto findTemplate = [this, &bundle](std::string_view name) -> const Json* {
    const auto isTemplate = [](const Json& document) { return !document.Find("class"); };
    for (AssetBundle* place : Reachable(bundle))
      if (const Json* found = place->FindDocument(name, isTemplate)) return found;
    return nullptr;
  };
  const auto findAsset = [this, &bundle](std::string_view name, const std::function<bool(Asset&)>& fits) {
    const size_t colon = name.find(':');
    if (colon != name.npos) return FindPart(bundle, name.substr(0, colon), name.substr(colon + 1));
    std::shared_ptr<Asset> other;
    for (AssetBundle* place : Reachable(bundle)) {
      if (auto found = place->Get(name, fits)) return found;
      // Remembers the first asset of this name that has another class. A fitting one in a later
      // bundle still wins; without any, the caller gets this one and has to check its class.
      if (!other) other = place->Get(name, [](Asset&) { return true; });
    }
    return other;
  };
  return {classes, findTemplate, findAsset};
}

std::shared_ptr<Asset> Assets::FindPart(AssetBundle& from, std::string_view atlas, std::string_view part) {
  for (AssetBundle* place : Reachable(from)) {
    std::shared_ptr<Asset> found;
    // The test doubles as the way out: it stores the part in `found`, and a null part makes Get
    // try the next asset of that name.
    place->Get(atlas, [&](Asset& whole) { return (found = whole.Part(part)) != nullptr; });
    if (found) return found;
  }
  std::shared_ptr<Asset> answer;
  // The answer must come while Fire runs, because it is used right afterwards. The atlas is not
  // stored here, so the next name asks again.
  atlasRequested.Fire(std::string(atlas), [&](std::shared_ptr<Asset> whole) { answer = std::move(whole); });
  return answer ? answer->Part(part) : nullptr;
}

// Weak pointers remember what each entry held while the strong ones are dropped, and those that
// can still be locked go back into the entry.
void Assets::FreeUnused() {
  // What only other unused assets hold goes as well: let go of all, then take back what lives.
  struct File {
    AssetBundle& bundle;
    const std::string& asset;
    AssetBundle::Entry& entry;
    std::vector<std::weak_ptr<Asset>> made;
  };
  std::vector<AssetBundle*> all{resources.get()};
  for (const auto& bundle : bundles) all.push_back(bundle.get());
  std::vector<File> files;
  for (AssetBundle* bundle : all) {
    for (auto& [asset, entries] : bundle->entries) {
      for (AssetBundle::Entry& entry : entries) {
        // Documents go in any case and are parsed again on demand, so pointers from FindDocument
        // must not be kept across this call.
        entry.document.reset();
        if (!entry.made.empty()) files.push_back({*bundle, asset, entry, {entry.made.begin(), entry.made.end()}});
      }
    }
  }
  for (const File& file : files) file.entry.made.clear();
  for (const File& file : files) {
    for (const auto& weak : file.made)
      if (auto asset = weak.lock()) file.entry.made.push_back(std::move(asset));
    // If a picture and its sprite were made and only the picture lives, 1 of 2 is left and the
    // entry becomes incomplete. With 0 of 2 it does too, and the next Get makes the file anew.
    file.entry.complete &= file.entry.made.size() == file.made.size();
  }
  // A picture may be in use that nobody shows whole: its sprite comes back to it, or both would be made once more.
  for (const File& file : files)
    if (!file.entry.complete && !file.entry.made.empty())
      log::Guarded([&] { file.bundle.Make(file.asset, file.entry); });
}

}  // namespace lumora
