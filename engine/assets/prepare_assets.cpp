#include <string>
#include <unordered_map>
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

template <class Visit>
void ForEachText(const Json& json, const Visit& visit) {
  if (json.IsText()) {
    visit(json.Text());
  } else if (json.IsList()) {
    for (const Json& item : json.Items()) ForEachText(item, visit);
  } else if (json.IsObject()) {
    for (const Json::Member& member : json.Members()) ForEachText(member.value, visit);
  }
}

}  // namespace

void AssetBundle::Unpacking::Finish() {
  if (bundle->IsAlive() && !entry->complete && !made.empty()) bundle->SetMade(asset, *entry, made);
  for (const auto& preparation : std::exchange(waiting, {})) {
    preparation->kept.insert(preparation->kept.end(), made.begin(), made.end());
    if (--preparation->left == 0) log::Guarded(preparation->done);
  }
}

// Everything that the asset and what it names will unpack. Any text of a document may be a name.
std::vector<std::shared_ptr<AssetBundle::Unpacking>> AssetBundle::FindPacked(std::string_view first) {
  struct Place {
    AssetBundle* bundle;
    std::string asset;
    Entry* entry;
  };
  std::vector<Place> left;
  std::unordered_set<const Entry*> seen;
  std::unordered_map<AssetBundle*, std::vector<AssetBundle*>> reachable;
  const auto look = [&](AssetBundle& from, std::string_view asset) {
    const auto [places, isNew] = reachable.try_emplace(&from);
    if (isNew) places->second = assets.Reachable(from);
    for (AssetBundle* place : places->second) {
      std::vector<Entry>* files = place->entries.Find(asset);
      if (!files) continue;
      for (Entry& entry : *files)
        if (!entry.complete && seen.insert(&entry).second) left.push_back({place, std::string(asset), &entry});
      return;
    }
  };
  look(*this, first);
  std::vector<std::shared_ptr<Unpacking>> found;
  while (!left.empty()) {
    const Place next = std::move(left.back());
    left.pop_back();
    Entry& entry = *next.entry;
    const std::string ending = std::filesystem::path(entry.file).extension();
    if (ending == ".json") {
      ForEachText(next.bundle->Document(entry), [&](const std::string& text) { look(*next.bundle, text); });
    } else if (const Assets::Loader* loader = assets.loaders.Find(ending);
               loader && loader->uses == LoaderUses::BytesOnly) {
      auto unpacking = entry.unpacking.lock();
      if (!unpacking) {
        unpacking = std::make_shared<Unpacking>(next.bundle->shared_from_this(), next.bundle->archive, entry,
                                                next.asset, loader->load);
        entry.unpacking = unpacking;
      }
      found.push_back(std::move(unpacking));
    }
  }
  return found;
}

void AssetBundle::Prepare(std::string_view asset, std::function<void()> done) {
  std::vector<std::shared_ptr<Unpacking>> work;
  try {
    if (assets.usesThreads && archive) work = FindPacked(asset);
  } catch (const std::exception&) {
    // Loading it will tell what is wrong.
  }
  if (work.empty()) return assets.world.Post(std::move(done));

  World& world = assets.world;
  const auto preparation = std::make_shared<Unpacking::Preparation>(work.size(), std::move(done));
  for (std::shared_ptr<Unpacking>& part : work) {
    part->waiting.push_back(preparation);
    if (part->waiting.size() > 1) continue;  // it is on its way already
    assets.pool->Run([part = std::move(part), &world]() mutable {
      part->Made();
      // Everything goes back to the main thread, which alone may let go of bundles and of what waits for them.
      world.Post([part = std::move(part)] { part->Finish(); });
    });
  }
}

}  // namespace lumora
