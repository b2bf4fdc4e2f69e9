/*
 * Reads the shipped sources for both shipping and publishing, and gathers the files that a
 * finished document names. The constructor gives the value reader two callbacks, one for file
 * versions and one for the last edition of a key, and then adds the shipped folder, which is read
 * with them. Publishing later swaps the first callback, so that files of its own folder are
 * counted in its ledger.
 */
#include "tools/live/manuscript.h"

#include <algorithm>

#include "tools/live/sources/reading.h"

namespace lumora::live {
namespace {

void FindBinaries(const Json& json, std::vector<const Json*>& found) {
  if (json.IsList())
    for (const Json& item : json.Items()) FindBinaries(item, found);
  if (!json.IsObject()) return;
  // Stops at a binary: what lies inside it is not searched.
  if (json.Find("nbi")) return found.push_back(&ValOf(json));
  for (const auto& [key, value] : json.Members()) FindBinaries(value, found);
}

}  // namespace

Manuscript::Manuscript(const Places& places, DateTime now, const Ledger* published)
    : vocabulary(Vocabulary::Of(places.content)),
      values{vocabulary, now, places.made / "drawn", places.made / "won"},
      shipped(places.made / "ledger.json", now) {
  values.versionOf = [](const std::string&, const std::string& bytes) {
    // The remainder is 0 to 999,999, so versions run from 1 to 1,000,000.
    return IdOf(bytes) % HighestShippedFileVersion + 1;
  };
  // Holds this object's address, so a manuscript must stay where it was made.
  values.lastEditionOf = [this, published](const std::string& key) {
    const Edition last = published ? published->LastEditionOf(key) : Edition();
    // The edition with the later day wins; on equal days the published one does, as it comes
    // first.
    return std::ranges::max({last, shipped.LastEditionOf(key)}, {}, &Edition::day);
  };
  sources.Add(places.content / "shipped");
}

std::vector<ContentStore::File> Manuscript::FilesOf(const Document& document) const {
  std::vector<const Json*> binaries;
  FindBinaries(document.content, binaries);
  std::vector<ContentStore::File> files;
  for (const Json* binary : binaries) {
    const std::string& location = binary->At("loc").Text();
    const bool isDelayed = FlagAt(*binary, "delayedDownload");
    // A file that is named twice goes in once, and is delayed only if every place that names it
    // says so.
    if (const auto twin = std::ranges::find(files, location, &ContentStore::File::location); twin != files.end())
      twin->isDelayed &= isDelayed;
    else
      files.push_back({.location = location,
                       .bytes = values.files.at(location),
                       .isDelayed = isDelayed,
                       .name = binary->At("name").Text(),
                       .id = binary->At("id").Int64(),
                       .version = static_cast<uint32_t>(binary->At("ver").Int64())});
  }
  return files;
}

Json WithVersion(Json content, const Ledger::Entry& entry) {
  content["version"] = entry.version;
  content["updatedAt"] = entry.date;
  return content;
}

}  // namespace lumora::live
