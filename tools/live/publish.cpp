/*
 * Brings a content store up to date with the shipped sources and a folder of changes, and checks
 * such sources without a store. Publish refuses a wrong folder or a lost ledger and leaves the
 * rest to a Publication, whose Make reads everything, tries it with the game's reader, warns, puts
 * bundles, saves the ledger, and only then promotes the new lists. The ledger beside the store is
 * shared by all these steps: it decides which version a document or file gets and which edition of
 * an event goes on. Check reads the same sources into a manuscript of its own and writes nothing
 * to a store.
 */
#include <algorithm>

#include "tools/languages/check.h"
#include "tools/languages/translations.h"
#include "tools/live/manuscript.h"
#include "tools/live/sources/reading.h"

namespace lumora::live {
namespace {

constexpr std::string_view Problems = "problems";

// Beside the store, which serves all that is in it.
std::filesystem::path LedgerOf(const ContentStore& store) { return store.folder.string() + ".ledger.json"; }

// One run of publishing; Make is meant to be called once, as it adds the folder to the sources and
// gathers the news. The manuscript keeps a pointer to the ledger, so the ledger has to be
// declared, and thus built, before it.
class Publication {
 public:
  Publication(const Places& places, const ContentStore& store, DateTime now)
      : store(store), now(now), ledger(LedgerOf(store), now), manuscript(places, now, &ledger) {}

  // The root holds the content and the code.
  std::vector<std::string> Make(const std::filesystem::path& root, const std::filesystem::path& folder,
                                const MakeReader& makeReader, const Warn& warn) {
    const Sources& sources = manuscript.sources;
    // Copies taken before the folder is added: sources is a reference and shows the changed
    // documents afterwards.
    const Document shippedConfig = sources.Config();
    const auto shippedEvents = sources.events;
    // Has to come before the folder is added. The shipped files were read with versions made of
    // their bytes; those of the folder get versions above these, counted in the ledger.
    manuscript.values.versionOf = std::bind_front(&Publication::VersionOfFile, this);
    manuscript.sources.Add(folder);
    // The trial is left out when configuration, events and experiments are as they were last
    // published and still offered.
    if (makeReader && IsAnyNew()) {
      tongue::Translations::Of(folder / "german.json");  // or the game blames the configuration for a mistake in it
      Try(sources, manuscript.values, folder, Readers::Players, makeReader,
          std::bind_front(&Publication::PublishedEvent, this));
      tongue::Check(root, folder);
    }

    WarnOfEnds(ContentStore::GameEvents, sources.events, folder, warn);
    WarnOfEnds(ContentStore::Experiments, sources.experiments, folder, warn);

    // Comes before anything is put or promoted, so the version that this run replaces stays for
    // those who are fetching it; a later run clears it.
    store.RemoveOutdated(ledger.EditionsStillOn());

    // Players who still have what was shipped fetch its delayed files from its own bundle.
    PutShipped("", shippedConfig);
    for (const auto& [name, event] : shippedEvents)
      if (manuscript.shipped.LastEditionOf(KeyOf(ContentStore::GameEvents, name)).id == event.id)
        PutShipped(ContentStore::GameEvents, event);

    // The configuration goes first, because the bundles of all documents put after it carry its
    // version.
    configVersion = Put("", sources.Config()).version;
    const auto events = PutAll(ContentStore::GameEvents, sources.events);
    const auto experiments = PutAll(ContentStore::Experiments, sources.experiments);
    const auto flows = PutAll(ContentStore::Flows, sources.flows);
    std::vector<Json> problems;
    for (const auto& [name, problem] : sources.problems)
      problems.push_back(WithVersion(problem.content, EntryFor(Problems, problem)));
    // The versions must be on the disk before the lists offer them. If this throws, the old lists
    // stay, and devices go on with what they had.
    ledger.Save();

    store.PromoteConfig(configVersion);
    store.Promote(ContentStore::GameEvents, events);
    store.Promote(ContentStore::Experiments, experiments);
    store.Promote(ContentStore::Flows, flows);
    store.PromoteProblems(problems);
    return news;
  }

 private:
  bool IsAnyNew() const {
    const Sources& sources = manuscript.sources;
    const auto isNew = [&](std::string_view kind, const auto& documents) {
      return std::ranges::any_of(documents, [&](const auto& named) {
        // What was withdrawn counts as new although its content is the same, since things that it
        // names may have changed meanwhile.
        return !IsOffered(kind, named.first) || !ledger.Holds(KeyOf(kind, named.first), named.second.content.Write());
      });
    };
    return !ledger.Holds("config", sources.Config().content.Write()) ||
           isNew(ContentStore::GameEvents, sources.events) || isNew(ContentStore::Experiments, sources.experiments);
  }

  bool IsOffered(std::string_view kind, const std::string& name) const {
    return std::ranges::any_of(store.Promoted(kind), [&](const Json& listed) { return listed.At("name") == name; });
  }

  // Of what ends earlier than its players were told. Perhaps it is a slip: such as a folder that holds only what is
  // new.
  void WarnOfEnds(std::string_view kind, const OrderedMap<std::string, Document>& documents,
                  const std::filesystem::path& folder, const Warn& warn) const {
    for (const Json& listed : store.Promoted(kind)) {
      const std::string& name = listed.At("name").Text();
      const std::string key = KeyOf(kind, name);
      const Document* const document = documents.Find(name);
      // A document that is gone ends its event now. If now is 5 March and players were told 20
      // March, a missing file warns with "now", and one that ends on 6 March warns with that date.
      const DateTime told = ledger.LastEditionOf(key).over, over = document ? document->edition->over : now;
      // Nothing to tell if the promised end is unknown or has passed, or if the new end is the
      // same or later.
      if (told == Edition::Unknown() || told <= std::max(over, now)) continue;
      warn((document ? document->file : folder).string() + ": warning: " + key + (document ? "" : " is missing, and") +
           " ends " + (over <= now ? "now" : "at " + DateText(over)) + " for its players, not at " + DateText(told) +
           ". Published as before, it goes on");
    }
  }

  // The event as players have it, at the last version that the ledger knows for its name; empty if
  // the store has no such bundle under the event's id.
  std::optional<Json> PublishedEvent(const Document& event) const {
    const uint32_t version = ledger.Find(KeyOf(ContentStore::GameEvents, event.name)).version;
    const auto text = store.Read(std::string(ContentStore::GameEvents) + '/' + std::to_string(event.id) + '/' +
                                 std::to_string(version) + "/config.json");
    return text ? std::optional(Json::Parse(*text)) : std::nullopt;
  }

  uint32_t VersionOfFile(const std::string& name, const std::string& bytes) {
    const std::string key = "files/" + name;
    // The first bytes of a name get 1,000,001 and other bytes 1,000,002. Going back to the first
    // bytes gives 1,000,003, as only the last hash is known.
    if (!ledger.Holds(key, bytes))
      ledger.Enter(key, std::max(ledger.Find(key).version, HighestShippedFileVersion) + 1, bytes);
    return ledger.Find(key).version;
  }

  // Devices take only what is newer than both what they brought along and what they have downloaded.
  Ledger::Entry EntryFor(std::string_view kind, const Document& document) {
    const std::string key = KeyOf(kind, document.name), content = document.content.Write();
    const uint32_t published = ledger.Find(key).version, shipped = manuscript.shipped.Find(key).version;
    const bool isAsShipped = manuscript.shipped.Holds(key, content);
    // Unchanged content keeps its version only while that beats the shipped one. At an equal
    // version it must also be the shipped content, or devices would hold something else under the
    // same number.
    if (ledger.Holds(key, content) && (published > shipped || (published == shipped && isAsShipped)))
      return ledger.Find(key);
    // Say the build ships version 1000. Published as it is, it stays 1000; a change gives 1001,
    // and taking the change back 1002, not 1000, for devices would not go down. If a build then
    // ships 2000 and the folder changes it, the next version is 2001.
    const uint32_t version = isAsShipped && shipped > published ? shipped : std::max(published, shipped) + 1;
    // The version of a flow has to fit into 16 bits, so counting on past 65,535 would wrap around.
    if (kind == ContentStore::Flows && version > UINT16_MAX) throw std::runtime_error(key + " has no version left");
    news.push_back("published " + key + ": version " + std::to_string(version));
    return ledger.Enter(key, version, content);
  }

  Ledger::Entry Put(std::string_view kind, const Document& document) {
    const size_t known = news.size();
    const Ledger::Entry entry = EntryFor(kind, document);
    // A longer list of news means that EntryFor gave a new version. Without one, the bundle is put
    // again only if the store no longer holds it in full.
    if (news.size() > known || !IsStored(kind, document, entry, false)) PutBundle(kind, document, entry);
    return entry;
  }

  std::vector<Json> PutAll(std::string_view kind, const OrderedMap<std::string, Document>& documents) {
    std::vector<Json> list;
    for (const auto& [name, document] : documents) {
      const std::string key = KeyOf(kind, name);
      // Neither the edition nor the content of something over is entered. So when a wrong end date
      // is taken back, the ledger still has the old edition, and it goes on under its id.
      if (document.edition && document.edition->IsOver(now)) {
        news.push_back("left out " + key + ": it ended at " + DateText(document.edition->over));
        continue;
      }
      if (document.edition) ledger.Enter(key, *document.edition);
      // Must be asked before Put, which enters the content and would make Holds true for all.
      if (ledger.Holds(key, document.content.Write()) && !IsOffered(kind, name)) news.push_back("put back " + key);
      Json& listed = list.emplace_back(WithVersion(document.listed, Put(kind, document)));
      listed["name"] = name;
      listed["tags"] = Json::List();
    }
    return list;
  }

  // Only the files matter: dates in the document may have moved on since the build.
  void PutShipped(std::string_view kind, const Document& document) {
    const Ledger::Entry entry = manuscript.shipped.Find(KeyOf(kind, document.name));
    // Version 0 means that the build does not know the document. Without delayed files nobody
    // needs the shipped bundle, as the rest came with the build.
    if (entry.version > 0 && !IsStored(kind, document, entry, true) &&
        std::ranges::any_of(manuscript.FilesOf(document), &ContentStore::File::isDelayed))
      PutBundle(kind, document, entry);
  }

  bool IsStored(std::string_view kind, const Document& document, const Ledger::Entry& entry, bool onlyDelayed) const {
    // The configuration has no id in its path: "config/7", but "gameevents/ID/7" for an event.
    const std::string place = kind.empty() ? "config" : std::string(kind) + '/' + std::to_string(document.id);
    return store.Holds(place + '/' + std::to_string(entry.version), onlyDelayed);
  }

  void PutBundle(std::string_view kind, const Document& document, const Ledger::Entry& entry) const {
    const ContentStore::Bundle bundle{WithVersion(document.content, entry).Write(), manuscript.FilesOf(document),
                                      configVersion};
    kind.empty() ? store.PutConfig(entry.version, bundle) : store.PutBundle(kind, document.id, entry.version, bundle);
  }

  const ContentStore& store;
  const DateTime now;
  Ledger ledger;
  Manuscript manuscript;
  uint32_t configVersion = 0;  // once it is put; what is put behind it names it
  std::vector<std::string> news;
};

}  // namespace

std::vector<std::string> Publish(const Places& places, const std::filesystem::path& folder, const ContentStore& store,
                                 DateTime now, const MakeReader& makeReader, const Warn& warn) {
  if (!std::filesystem::is_directory(folder)) throw std::runtime_error(folder.string() + ": error: no such folder");
  // A store that offers nothing yet may lack a ledger. One that has offered something may not:
  // versions would begin anew, below those on the devices.
  if (store.Read("config/promoted.json") && !std::filesystem::exists(LedgerOf(store)))
    throw std::runtime_error(LedgerOf(store).string() +
                             ": error: it is missing, and tells which versions devices have");
  return Publication(places, store, now).Make(places.content.parent_path(), folder, makeReader, warn);
}

// The shipped sources are tried first by themselves, as on a device that has downloaded nothing.
// The folder is then added to the same manuscript, and since nothing takes it out again, this
// order cannot be turned round.
void Check(const Places& places, DateTime now, const MakeReader& makeReader) {
  Manuscript manuscript(places, now);
  Try(manuscript.sources, manuscript.values, places.content / "shipped", Readers::AllProfiles, makeReader, {});
  manuscript.sources.Add(places.content / "live");
  Try(manuscript.sources, manuscript.values, places.content / "live", Readers::AllProfiles, makeReader, {});
}

}  // namespace lumora::live
