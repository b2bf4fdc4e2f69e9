#include <algorithm>

#include "tools/live/editions.h"
#include "tools/live/sources/reading.h"

namespace lumora::live {
namespace {

constexpr std::string_view Problems = "problems";

class Publication {
 public:
  Publication(const Places& places, const ContentStore& store, DateTime now)
      : store(store), now(now), edition(places, now), ledger(store.folder.string() + ".ledger.json") {}

  std::vector<std::string> Make(const std::filesystem::path& folder, const MakeReader& makeReader) {
    const Sources& sources = edition.sources;
    const Document shippedConfig = sources.Config();
    const auto shippedEvents = sources.events;
    edition.values.versionOf = std::bind_front(&Publication::VersionOfFile, this);
    edition.sources.Add(folder);
    if (makeReader) Try(edition.sources, edition.values, folder, makeReader);

    // Players who still have what was shipped fetch its delayed files from its own bundle.
    PutShipped("", shippedConfig);
    for (const auto& [name, event] : shippedEvents) PutShipped(ContentStore::GameEvents, event);

    const uint32_t configVersion = Put("", sources.Config()).version;
    const auto events = PutAll(ContentStore::GameEvents, sources.events);
    const auto experiments = PutAll(ContentStore::Experiments, sources.experiments);
    const auto flows = PutAll(ContentStore::Flows, sources.flows);
    std::vector<Json> problems;
    for (const auto& [name, problem] : sources.problems)
      problems.push_back(WithVersion(problem.content, EntryFor(Problems, problem)));
    ledger.Save();

    store.PromoteConfig(configVersion);
    store.Promote(ContentStore::GameEvents, events);
    store.Promote(ContentStore::Experiments, experiments);
    store.Promote(ContentStore::Flows, flows);
    store.PromoteProblems(problems);
    return news;
  }

 private:
  uint32_t VersionOfFile(const std::string& name, const std::string& bytes) {
    const std::string key = "files/" + name;
    if (!ledger.Holds(key, bytes))
      ledger.Enter(key, std::max(ledger.Find(key).version, HighestShippedFileVersion) + 1, bytes, now);
    return ledger.Find(key).version;
  }

  // Devices take only what is newer than both what they brought along and what they have downloaded.
  Ledger::Entry EntryFor(std::string_view kind, const Document& document) {
    const std::string key = KeyOf(kind, document), content = document.content.Write();
    const uint32_t published = ledger.Find(key).version, shipped = edition.shipped.Find(key).version;
    const bool isAsShipped = edition.shipped.Holds(key, content);
    if (ledger.Holds(key, content) && (published > shipped || (published == shipped && isAsShipped)))
      return ledger.Find(key);
    const uint32_t version = isAsShipped && shipped > published ? shipped : std::max(published, shipped) + 1;
    if (kind == ContentStore::Flows && version > UINT16_MAX) throw std::runtime_error(key + " has no version left");
    news.push_back(key + ": version " + std::to_string(version));
    return ledger.Enter(key, version, content, now);
  }

  Ledger::Entry Put(std::string_view kind, const Document& document) {
    const size_t known = news.size();
    const Ledger::Entry entry = EntryFor(kind, document);
    if (news.size() > known || !IsStored(kind, document, entry)) PutBundle(kind, document, entry);
    return entry;
  }

  std::vector<Json> PutAll(std::string_view kind, const OrderedMap<std::string, Document>& documents) {
    std::vector<Json> list;
    for (const auto& [name, document] : documents) {
      Json& listed = list.emplace_back(WithVersion(document.listed, Put(kind, document)));
      listed["name"] = name;
      listed["tags"] = Json::List();
    }
    return list;
  }

  // Only the files matter: dates in the document may have moved on since the build.
  void PutShipped(std::string_view kind, const Document& document) {
    const Ledger::Entry entry = edition.shipped.Find(KeyOf(kind, document));
    if (entry.version > 0 && !IsStored(kind, document, entry) &&
        std::ranges::any_of(edition.FilesOf(document), &ContentStore::File::isDelayed))
      PutBundle(kind, document, entry);
  }

  bool IsStored(std::string_view kind, const Document& document, const Ledger::Entry& entry) const {
    const std::string place = kind.empty() ? "config" : std::string(kind) + '/' + std::to_string(document.id);
    return store.Read(place + '/' + std::to_string(entry.version) + "/manifest.json.zip").has_value();
  }

  void PutBundle(std::string_view kind, const Document& document, const Ledger::Entry& entry) const {
    const ContentStore::Bundle bundle{WithVersion(document.content, entry).Write(), edition.FilesOf(document)};
    kind.empty() ? store.PutConfig(entry.version, bundle) : store.PutBundle(kind, document.id, entry.version, bundle);
  }

  const ContentStore& store;
  const DateTime now;
  Edition edition;
  Ledger ledger;  // beside the store, which serves all that is in it
  std::vector<std::string> news;
};

}  // namespace

std::vector<std::string> Publish(const Places& places, const std::filesystem::path& folder, const ContentStore& store,
                                 DateTime now, const MakeReader& makeReader) {
  if (!std::filesystem::is_directory(folder)) throw std::runtime_error(folder.string() + ": error: no such folder");
  return Publication(places, store, now).Make(folder, makeReader);
}

void Check(const Places& places, DateTime now, const MakeReader& makeReader) {
  Edition edition(places, now);
  Try(edition.sources, edition.values, places.content / "shipped", makeReader);
  edition.sources.Add(places.content / "live");
  Try(edition.sources, edition.values, places.content / "live", makeReader);
}

}  // namespace lumora::live
