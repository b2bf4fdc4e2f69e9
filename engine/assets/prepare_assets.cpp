#include <algorithm>

#include "base/thread_pool.h"
#include "base/zip.h"
#include "engine/assets/assets.h"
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

// One file on its way through another thread.
struct AssetBundle::Unpacking {
  std::shared_ptr<AssetBundle> bundle;
  Entry* entry;  // holds as long as the bundle is alive
  std::string asset, bytes;
  AssetLoader load;
  std::vector<std::shared_ptr<Asset>> made{};
};

// Everything that the asset and what it names will unpack. Any text of a document may be a name.
std::vector<AssetBundle::Unpacking> AssetBundle::FindPacked(std::string_view first) {
  std::vector<Unpacking> found;
  std::vector<std::pair<AssetBundle*, std::string>> names{{this, std::string(first)}};
  std::vector<Entry*> seen;
  while (!names.empty()) {
    const auto [from, asset] = std::move(names.back());
    names.pop_back();
    for (AssetBundle* place : assets.Reachable(*from)) {
      std::vector<Entry>* files = place->entries.Find(asset);
      if (!files) continue;
      for (Entry& entry : *files) {
        if (entry.complete || std::ranges::count(seen, &entry)) continue;
        seen.push_back(&entry);
        const std::string ending = std::filesystem::path(entry.file).extension();
        if (ending == ".json") {
          ForEachText(place->Document(entry), [&](const std::string& text) { names.emplace_back(place, text); });
        } else if (const Assets::Loader* loader = assets.loaders.Find(ending);
                   loader && loader->uses == LoaderUses::BytesOnly) {
          auto bytes = place->archive->Read(entry.file);
          if (bytes) found.push_back({place->shared_from_this(), &entry, asset, std::move(*bytes), loader->load});
        }
      }
      break;
    }
  }
  return found;
}

void AssetBundle::Prepare(std::string_view asset, std::function<void()> done) {
  auto work = std::make_shared<std::vector<Unpacking>>();
  try {
    if (assets.usesThreads && archive) *work = FindPacked(asset);
  } catch (const std::exception&) {
    // Loading it will tell what is wrong.
  }
  if (work->empty()) return assets.world.Post(std::move(done));

  World& world = assets.world;
  const auto sources = std::make_shared<TemplateSources>(assets.Sources());
  const auto left = std::make_shared<size_t>(work->size());
  // Each is there at once for whoever cannot wait for the others, and is kept until all are.
  auto finish = [work, left, done = std::move(done)](Unpacking& part) {
    if (part.bundle->IsAlive() && !part.entry->complete && !part.made.empty())
      part.bundle->SetMade(part.asset, *part.entry, part.made);
    if (--*left == 0) done();
  };
  for (Unpacking& part : *work) {
    assets.pool->Run([&part, &world, sources, finish]() mutable {
      try {
        part.made = part.load({part.asset, part.bytes, nullptr, *sources, world});
      } catch (const std::exception&) {
      }
      part.bytes.clear();
      // Everything goes back to the main thread, which alone may let go of bundles and of what waits for them.
      world.Post([&part, finish = std::move(finish)] { finish(part); });
    });
  }
}

}  // namespace lumora
