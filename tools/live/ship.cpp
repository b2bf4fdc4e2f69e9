/*
 * Turns the content into the resources that go out with the game. Take gives a document its
 * version from the ledger and gathers the files it uses; AddText and AddSettings keep the finished
 * texts in memory. The package and the settings are made after the last Take, because they hold
 * what was gathered on the way. Make replaces the resources on disk and saves the ledger at its
 * very end, so an exception before that leaves the earlier resources in place.
 */
#include <algorithm>

#include "base/json_file.h"
#include "base/text.h"
#include "sdk/core/settings/content_settings.h"
#include "tools/live/manuscript.h"
#include "tools/live/sources/reading.h"

namespace lumora::live {
namespace {

// How shipped versions follow the clock, and the least room that each leaves for those published on top of it.
struct Pace {
  TimeSpan step;
  uint32_t room;
};
constexpr Pace DocumentPace{std::chrono::seconds(1), 100};
// At one step in three hours, 65535 versions last for about 22 years.
constexpr Pace FlowPace{std::chrono::hours(3), 4};  // their list has 16 bits for a version
constexpr const char* PackageName = "shipped";

class Shipment {
 public:
  Shipment(const Places& places, DateTime now) : places(places), now(now), manuscript(places, now) {
    for (const char* kind : {"experiments", "problems"})
      if (const auto files = EntriesOf(places.content / "shipped" / kind); !files.empty())
        throw std::runtime_error(files[0].string() + ": error: this can only be published, not shipped");
  }

  void Make() {
    const Json config = Take("", manuscript.sources.Config(), FileSource::Config);
    AddText("Config/DefaultConfig", config);
    Json eventIds = Json::List(), flows = Json::List();
    for (const auto& [name, event] : manuscript.sources.events) {
      // An event that is over gets neither a version nor a place among the bundled ids.
      if (event.edition->IsOver(now)) continue;
      manuscript.shipped.Enter(KeyOf(ContentStore::GameEvents, name), *event.edition);
      AddText("GameEvents/" + std::to_string(event.id), Take(ContentStore::GameEvents, event, FileSource::Event));
      eventIds.Add(event.id);
    }
    for (const auto& [name, source] : manuscript.sources.flows) {
      const Json flow = Take(ContentStore::Flows, source, FileSource::Flow);
      flows.Add(Json::Object(
          {{"Id", source.id}, {"Version", flow.At("version")}, {"Content", flow}, {"Sticky", flow.At("sticky")}}));
    }
    resources["Binaries/" + std::string(PackageName)] =
        Json::Object({{"class", "BinariesPackage"}, {"Binaries", binaries}}).Write();

    // The version is derived from the written list of ids, so it stays the same while the list
    // does.
    Json analyticsIds = Json::List();
    for (const auto& [name, event] : manuscript.vocabulary.events) analyticsIds.Add(event.id);
    AddSettings({{"Bundles", Json::Object({{"DefaultConfigVersion", config.At("version")},
                                           {"BundledGameEventIds", eventIds},
                                           {"BundledFiles", bundledFiles},
                                           {"DelayedFiles", delayedFiles}})},
                 {"Flows", Tagged("BundledFlows", flows)},
                 {"Analytics", Json::Object({{"EventIds", analyticsIds}, {"Version", IdOf(analyticsIds.Write())}})}});

    // Clears the folder first, or the texts of events that are no longer shipped would remain in
    // it.
    std::filesystem::remove_all(places.made / "resources");
    for (const auto& [name, text] : resources) Write(places.made / "resources" / (name + ".json"), text);
    manuscript.shipped.Save();
  }

 private:
  // The document with its version; its files go into the package.
  Json Take(std::string_view kind, const Document& document, FileSource source) {
    Ledger& ledger = manuscript.shipped;
    const std::string key = KeyOf(kind, document.name), content = document.content.Write();
    // The content is compared without its version, which is added only on return. An unchanged
    // document therefore keeps the version it had.
    if (!ledger.Holds(key, content)) {
      const Pace pace = source == FileSource::Flow ? FlowPace : DocumentPace;
      const int64_t steps = (now.ToUtc() - DateTime(2026, 1, 1)) / pace.step;
      // The later of clock and ledger wins, so versions rise even if two shipments follow closely.
      // One hour into 2026 a document gets 3600; if its last version was 3550, it gets 3650
      // instead.
      ledger.Enter(key, std::max<int64_t>(steps, ledger.Find(key).version + pace.room), content);
    }

    Json delayed = Json::List();
    for (const ContentStore::File& file : manuscript.FilesOf(document)) {
      // A delayed file leaves only its hash and location here, listed under the document that
      // needs it. The others go into the package with their bytes.
      if (file.isDelayed) {
        delayed.Add(Json::Object({{"ServerSha256", ContentStore::Sha256(file.bytes)}, {"Location", file.location}}));
      } else {
        binaries[file.location] = ToBase64(file.bytes);
        bundledFiles[file.location] = PackageName;
      }
    }
    const Ledger::Entry entry = ledger.Find(key);
    const Json owner =
        Json::Object({{"Source", static_cast<int>(source)}, {"Id", document.id}, {"Version", entry.version}});
    if (!delayed.Items().empty()) delayedFiles.Add(Json::Object({{"Reference", owner}, {"Files", delayed}}));
    return WithVersion(document.content, entry);
  }

  void AddText(const std::string& name, const Json& document) {
    resources[name] = Json::Object({{"class", "TextScriptableObject"}, {"Text", document.Write()}}).Write();
  }

  // The completed sections stand at the end, where they hold over the written ones: so every line keeps its number for
  // the check of the content.
  void AddSettings(const std::vector<Json::Member>& sections) {
    const auto file = places.content / "resources/QVSettings.json";
    std::string text = ReadFile(file).value();
    // Takes off the closing brace, so that sections can be appended; it returns at the end. As
    // each one begins with a comma, the written file needs at least one section of its own.
    text.erase(text.rfind('}'));
    ReadJsonFile(file, [&](Json written) {
      for (const auto& [name, made] : sections) {
        Json& section = written[name];
        for (const auto& [key, value] : made.Members()) {
          if (!section[key].IsNull()) section[key].Fail("the build fills this in");
          // The section starts from what is written by hand, so the appended one, which replaces
          // it for a reader that takes the last of two equal names, loses none of those keys.
          section[key] = value;
        }
        text += ',' + Quoted(name) + ':' + section.Write();
      }
    });
    resources["QVSettings"] = text + "}\n";
  }

  const Places& places;
  const DateTime now;
  Manuscript manuscript;
  std::map<std::string, std::string> resources;
  Json binaries = Json::Object(), bundledFiles = Json::Object(), delayedFiles = Json::List();
};

}  // namespace

void Ship(const Places& places, DateTime now) { Shipment(places, now).Make(); }

}  // namespace lumora::live
