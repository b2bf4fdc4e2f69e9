/*
 * Unpacks an asset and what it needs ahead of time, with the slow part on a thread pool. Prepare
 * starts a Preparation, which finds the files of a name and has each file's Unpacking Tell it when
 * that file is there. Work reads and decodes; Finish, back on the main thread, puts the results
 * into the bundle's entry and lets every waiting Preparation follow the document's texts to more
 * files. Entries, waiting lists and counts belong to the main thread.
 */
#include <algorithm>
#include <array>
#include <filesystem>
#include <string>
#include <string_view>
#include <unordered_set>
#include <utility>

#include "base/log.h"
#include "base/thread_pool.h"
#include "base/zip.h"
#include "engine/assets/assets.h"
#include "engine/assets/unpacking.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

constexpr size_t ShortDocument = 8 << 10;  // bytes

// Each text within a document once.
using TextSet = std::unordered_set<std::string_view>;
// Gathers values only, not the keys of objects. The views point into the document's own strings
// and are good only while it lives.
void CollectTexts(const Json& json, TextSet& texts) {
  if (json.IsText()) {
    texts.insert(json.Text());
  } else if (json.IsList()) {
    for (const Json& item : json.Items()) CollectTexts(item, texts);
  } else if (json.IsObject()) {
    for (const Json::Member& member : json.Members()) CollectTexts(member.value, texts);
  }
}
TextSet TextsOf(const Json& document) {
  TextSet texts;
  CollectTexts(document, texts);
  return texts;
}

}  // namespace

// Follows an asset to all that it needs. Any text of a document may be the name of another asset.
class AssetBundle::Unpacking::Preparation : public std::enable_shared_from_this<Preparation> {
 public:
  Preparation(World& world, std::function<void()> done, Ahead what) : world(world), done(std::move(done)), what(what) {}

  bool IsAwaited() const { return done != nullptr; }
  bool WantsWhole() const { return what == Ahead::Everything; }
  // Who waits for a few short documents is served faster here than by the way to another thread and back.
  bool ReadsHere() { return IsAwaited() && readHere++ < MostReadHere; }

  // Takes each name from the first reachable bundle that has it; a name found nowhere was just a
  // text. Each file counted here must lead to exactly one Got. The count rises before Tell, which
  // may call Got at once.
  template <class Names>
  void Need(AssetBundle& from, const Names& names) {
    const std::vector<AssetBundle*> places = from.assets.Reachable(from);
    for (const auto& name : names) {
      const auto place = std::ranges::find_if(places, [&](const AssetBundle* place) { return place->Has(name); });
      if (place == places.end()) continue;
      for (const auto& file : (*place)->FindPacked(name)) {
        // A file met before is not counted again, which also ends the circle when documents name
        // each other.
        if (!seen.insert(file->entry).second) continue;
        ++left;
        file->Tell(*this);
      }
    }
  }

  void Got(const std::vector<std::shared_ptr<Asset>>& made) {
    kept.insert(kept.end(), made.begin(), made.end());
    // For a document with two pictures, left goes from 1 to 2 for the document, back to 1 with
    // Prepare's own Got, to 3 when the document names the pictures, to 2 when it is done itself,
    // and to 0 after both pictures.
    if (--left > 0) return;
    if (done) log::Guarded(done);
    if (kept.empty()) return;
    // Holds on to the assets for 30 seconds, so that they are still there when somebody soon asks
    // for them.
    world.routines.Run([kept = std::move(kept)]() -> Routine {
      co_await Seconds(30);
      for (const auto& asset : kept) asset->Rest();
    });
  }

 private:
  // Each asking counts, even when the document then turns out too long to be read here.
  static constexpr int MostReadHere = 16;

  World& world;
  size_t left = 1;  // the first name itself
  int readHere = 0;
  std::function<void()> done;
  const Ahead what;
  std::unordered_set<const Entry*> seen;
  std::vector<std::shared_ptr<Asset>> kept;  // each is there at once for who cannot wait for the others
};

// The shared pointer keeps the bundle, and the entry within it, in being while another thread
// works.
AssetBundle::Unpacking::Unpacking(AssetBundle& bundle, Entry& entry, std::string asset)
    : bundle(bundle.shared_from_this()),
      entry(&entry),
      asset(std::move(asset)),
      file(entry.file),
      archive(bundle.archive) {}

// The same file may be worked on here and in the pool, or be queued twice. Whoever comes second
// waits for the first and then finds the results ready.
void AssetBundle::Unpacking::Work(std::optional<std::string> bytes) {
  std::call_once(worked, [&] {
    Assets& assets = bundle->assets;
    const TemplateSources none{assets.classes, {}, {}};  // nobody looks beyond the file
    try {
      std::string kind = std::filesystem::path(file).extension();
      // A document goes by its class instead of its ending, so one of class "Mesh" reaches the
      // loader of that name. Without a FileOnly loader, its texts are gathered for Finish to
      // follow.
      if (kind == DocumentEnding) {
        if (!bytes) bytes = archive->Read(file);
        if (!bytes) return;
        document = Json::Parse(*bytes);
        const Json* const className = document->Find("class");
        if (className) kind = className->Text();
      }
      if (const Assets::Loader* loader = assets.loaders.Find(kind); loader && loader->uses == LoaderUses::FileOnly) {
        const Json* const read = document ? &*document : nullptr;
        made = loader->load(FileOf(archive, file, {asset, read, none, assets.world, {}, {}, !isWantedWhole}));
        document.reset();
      } else if (document) {
        const TextSet found = TextsOf(*document);
        texts.assign(found.begin(), found.end());
      }
    } catch (const std::exception&) {
      // A file that fails leaves nothing made, yet Finish still counts it off, so nobody waits for
      // it in vain.
      document.reset();
    }
  });
}

bool AssetBundle::Entry::IsReady() const { return complete && std::ranges::all_of(made, &Asset::IsComplete); }

void AssetBundle::Unpacking::Tell(Preparation& whenFinished) {
  const bool isDocument = file.ends_with(DocumentEnding);
  if (isDocument && !entry->document && whenFinished.ReadsHere())
    if (auto bytes = archive->Read(file, ShortDocument)) Work(std::move(bytes)), Adopt();
  // Assets that are complete but not yet unpacked are enough, unless everything is wanted.
  if (entry->IsReady() || (entry->complete && !whenFinished.WantsWhole())) return whenFinished.Got(entry->made);
  if (whenFinished.WantsWhole()) isWantedWhole = true;
  if (entry->document) {
    whenFinished.Need(*bundle, TextsOf(*entry->document));
    return whenFinished.Got({});
  }
  waiting.push_back(whenFinished.shared_from_this());
  // Documents lead to more work, so they overtake pictures, too.
  const bool hurries = isDocument || whenFinished.IsAwaited();
  // A later preparation normally just joins the waiting ones. If the file was queued without hurry
  // and somebody now awaits it, it is queued again at the front; the slower job then finds the
  // work done and nobody waiting.
  if (waiting.size() > 1 && (isHurried || !hurries)) return;  // it is on its way already
  isHurried = hurries;
  // Everything comes back to the main thread, which alone may let go of bundles and of what waits for them.
  const auto work = [self = shared_from_this()]() mutable {
    self->Work();
    World& world = self->bundle->assets.world;
    world.Post([self = std::move(self)] { self->Finish(); });
  };
  ThreadPool& pool = *bundle->assets.pool;
  hurries ? pool.RunNext(work) : pool.Run(work);
}

void AssetBundle::Unpacking::Adopt() {
  if (!bundle->IsAlive()) return;
  if (entry->complete) {  // loaded meanwhile, or before
    // Others may already hold the entry's assets, so these take over the unpacked contents in
    // place, pair by pair, instead of being replaced.
    if (!entry->IsReady() && made.size() == entry->made.size())
      for (size_t i = 0; i < made.size(); ++i) entry->made[i]->TakeFrom(*made[i]);
    made = entry->made;
    return;
  }
  if (!made.empty()) bundle->SetMade(asset, *entry, made);
  if (!entry->document) entry->document = TakeDocument();
}

void AssetBundle::Unpacking::Finish() {
  Adopt();
  // The list is emptied first, since Need can lead back to Tell on this file. Need also comes
  // before Got, or the count could reach zero before the document's own needs are added.
  for (const auto& preparation : std::exchange(waiting, {})) {
    if (bundle->IsAlive()) preparation->Need(*bundle, texts);
    preparation->Got(made);
  }
}

// The files of this name that nobody has loaded yet and other threads can unpack.
std::vector<std::shared_ptr<AssetBundle::Unpacking>> AssetBundle::FindPacked(std::string_view asset) {
  std::vector<std::shared_ptr<Unpacking>> found;
  // The name must be in this bundle, as the result of Find is used unchecked; Need asks Has first.
  for (Entry& entry : *entries.Find(asset)) {
    const std::string ending = std::filesystem::path(entry.file).extension();
    const Assets::Loader* const loader = assets.loaders.Find(ending);
    if (entry.IsReady() || (ending != DocumentEnding && !(loader && loader->uses == LoaderUses::FileOnly))) continue;
    // The entry holds its Unpacking only weakly, so preparations share one while it is under way,
    // and it goes when the last of them is done.
    auto unpacking = entry.unpacking.lock();
    if (!unpacking) {
      unpacking = std::make_shared<Unpacking>(*this, entry, std::string(asset));
      entry.unpacking = unpacking;
    }
    found.push_back(std::move(unpacking));
  }
  return found;
}

void AssetBundle::Prepare(std::string_view asset, std::function<void()> done, Ahead what) {
  if (!assets.usesThreads || !archive) {
    if (done) assets.world.Post(std::move(done));
    return;
  }
  const auto preparation = std::make_shared<Unpacking::Preparation>(assets.world, std::move(done), what);
  preparation->Need(*this, std::array{asset});
  // Gives back the count that left began with. Because this is posted, done never runs inside
  // Prepare, even when all is ready or the name is unknown.
  assets.world.Post([preparation] { preparation->Got({}); });
}

}  // namespace lumora
