#include "tools/live/trial.h"

#include <algorithm>

#include "base/text.h"
#include "tools/live/sources/reading.h"
#include "tools/live/sources/sources.h"

namespace lumora::live {
namespace {

using Paths = std::set<std::string, std::less<>>;

std::string Above(const std::string& path) { return path.substr(0, std::min(path.rfind('.'), path.size())); }
std::string NameIn(const std::string& path) { return path.substr(path.rfind('.') + 1); }
std::string Below(const std::string& path, const std::string& name) { return path.empty() ? name : path + '.' + name; }
bool IsRoot(const std::string& path) { return path.find('.') == path.npos; }

// How many letters differ, in any case.
size_t Distance(const std::string& a, const std::string& b) {
  std::vector<size_t> row(b.size() + 1);
  for (size_t i = 0; i <= b.size(); ++i) row[i] = i;
  for (size_t i = 1; i <= a.size(); ++i) {
    size_t corner = std::exchange(row[0], i);
    for (size_t j = 1; j <= b.size(); ++j) {
      const bool isSame = EqualsIgnoreCase(a.substr(i - 1, 1), b.substr(j - 1, 1));
      corner = std::exchange(row[j], std::min({row[j] + 1, row[j - 1] + 1, corner + (isSame ? 0 : 1)}));
    }
  }
  return row[b.size()];
}
bool AreAlike(const std::string& a, const std::string& b) {
  return Distance(a, b) <= std::max<size_t>(2, a.size() / 3);
}

// Other values for some players, as mutations and experiments give them.
struct Variation {
  std::filesystem::path file;
  std::vector<Json::Member> values;  // by their paths
};

void AddMutation(const Json& mutation, const std::filesystem::path& file, std::vector<Variation>& all) {
  for (const Json& segment : mutation.At("segments").Items()) {
    Variation& variation = all.emplace_back(Variation{file, {}});
    for (const Json& value : segment.At("values").Items())
      variation.values.push_back({Below(mutation.At("path").Text(), value.At("path").Text()), value.At("var")});
  }
}

void AddExperiment(const Json& experiment, const std::filesystem::path& file, std::vector<Variation>& all) {
  const size_t segments = std::max<size_t>(1, experiment.At("general").At("segments").Items().size());
  for (const Json& variant : experiment.At("variants").Items())
    for (size_t segment = 0; segment < segments; ++segment) {
      Variation& variation = all.emplace_back(Variation{file, {}});
      for (const Json& treatment : variant.At("treatments").Items())
        variation.values.push_back({treatment.At("path").Text(), treatment.At("values").Items()[segment]});
    }
}

class Trial {
 public:
  Trial(const Sources& sources, const ValueReader& values, const std::filesystem::path& folder, Readers readers,
        const MakeReader& makeReader)
      : sources(sources), values(values), folder(folder), readers(readers), makeReader(makeReader) {}

  void Run(const Published& published) {
    auto reader = makeReader("", values.files);
    for (const auto& [location, source] : values.bundles)
      for (const BundleMistake& mistake : reader->ReadBundle(location))
        Tell({source / mistake.file, mistake.line, mistake.column}, mistake.reason);
    if (lines.empty()) {  // or whatever shows a broken bundle would repeat it
      Paths asked = TryConfig(*reader);
      if (lines.empty())
        for (const auto& [name, event] : sources.events)
          TryEvent(*reader, event, *sources.eventTrees.Find(name), published ? published(event) : std::nullopt);
      if (lines.empty()) TryOtherProfiles(std::move(reader), std::move(asked));
    }
    if (!lines.empty()) throw std::runtime_error(Join(lines, "\n"));
  }

 private:
  using Read = std::function<Reading(const Json& document, bool isForSome)>;  // players only

  Paths TryConfig(DocumentReader& reader) {
    std::vector<Variation> variations;
    for (const auto& [name, mutation] : sources.mutations) AddMutation(mutation.content, mutation.file, variations);
    for (const auto& [name, experiment] : sources.experiments)
      if (experiment.content.At("general").At("target").Find("config"))
        AddExperiment(experiment.content, experiment.file, variations);
    return TryAll([&](const Json& document, bool isForSome) { return reader.ReadConfig(document, !isForSome); },
                  sources.Config(), sources.config, variations);
  }

  // Their games read what the players' own has no use for.
  void TryOtherProfiles(std::unique_ptr<DocumentReader> reader, Paths asked) {
    const std::vector<std::string> others = reader->OtherProfiles();
    reader.reset();
    for (const std::string& profile : others) {
      if (readers == Readers::Players && !FindUnread(sources.config, "", asked, {})) break;
      const auto other = makeReader(profile, values.files);
      asked.merge(TryAll([&](const Json& document, bool) { return other->ReadConfig(document, true); },
                         sources.Config(), sources.config, {}));
    }
    if (lines.empty()) TellUnread(sources.config, "", asked);
  }

  void TryEvent(DocumentReader& reader, const Document& event, const SourceTree& tree,
                const std::optional<Json>& published) {
    std::vector<Variation> variations;
    for (const Json& mutation : event.content.At("mutations").Items()) AddMutation(mutation, event.file, variations);
    for (const auto& [name, experiment] : sources.experiments)
      if (const Json* const target = experiment.content.At("general").At("target").Find("gameevent");
          target && target->At("id") == event.content.At("id"))
        AddExperiment(experiment.content, experiment.file, variations);
    const size_t known = lines.size();
    const Json* const before = published ? &*published : nullptr;
    const Paths asked =
        TryAll([&](const Json& document, bool) { return reader.ReadEvent(document, before); }, event, tree, variations);
    if (lines.size() == known) TellUnread(*tree.Find("content"), "content", asked);
  }

  Paths TryAll(const Read& read, const Document& document, const SourceTree& tree,
               const std::vector<Variation>& variations) {
    Paths asked;
    const auto readAs = [&](const SourceTree& values, bool isForSome) {
      Reading reading = read(Plain(document, values), isForSome);
      Tell(values, document, reading);
      asked.merge(reading.asked);
    };
    for (const Variation& variation : variations) {
      SourceTree changed = tree;
      for (const auto& [path, value] : variation.values)
        if (SourceTree* const node = value.Line() > 0 ? changed.Find(path) : nullptr) {
          node->value = value;
          node->place = {variation.file, value.Line(), value.Column()};
        }
      readAs(changed, true);
    }
    readAs(tree, false);  // the last, since events read it too
    return asked;
  }

  static Json Plain(const Document& document, const SourceTree& tree) {
    return Json::Object({{"id", document.id},
                         {"version", 1},
                         {"updatedAt", "2026-01-01T00:00:00Z"},
                         {"mutations", Json::List()},
                         {"nodes", tree.Nodes()}});
  }

  void Tell(const SourceTree& tree, const Document& document, const Reading& reading) {
    for (const auto& [path, reason] : reading.mistakes) {
      const bool isMissing = reason.ends_with("is missing");
      if (const auto* const misspelt = isMissing ? FindMisspelt(tree, path, reading.asked) : nullptr) {
        Tell(misspelt->place,
             "nothing reads " + Quoted(misspelt->name) + ", but " + Quoted(NameIn(path)) + " is missing");
        continue;
      }
      const Place place = path.empty() ? Place() : PlaceOf(tree, path);
      Tell(place.file.empty() ? Place{document.file.empty() ? folder / "config" : document.file} : place, reason);
    }
  }

  // The value that was perhaps meant to be the missing one.
  static const SourceTree* FindMisspelt(const SourceTree& tree, const std::string& missing, const Paths& asked) {
    const std::string path = IsRoot(missing) ? "" : Above(missing);
    const SourceTree* const group = tree.Find(path);
    if (!group) return nullptr;
    for (const SourceTree& child : group->children)
      if (!asked.contains(Below(path, child.name)) && AreAlike(child.name, NameIn(missing))) return &child;
    return nullptr;
  }

  static Place PlaceOf(const SourceTree& tree, std::string path) {
    while (true) {
      if (const SourceTree* const node = tree.Find(path)) return node->place;
      const std::string above = IsRoot(path) ? "" : Above(path);
      if (const SourceTree* const group = tree.Find(above))
        if (const auto taken = group->taken.find(NameIn(path)); taken != group->taken.end()) return taken->second;
      path = above;
    }
  }

  // Groups as a whole, if nobody has looked into them. False when there is nothing.
  using Found = std::function<void(const std::string& path, const SourceTree& node)>;
  bool FindUnread(const SourceTree& group, const std::string& path, const Paths& asked, const Found& found) const {
    bool isAny = false;
    for (const SourceTree& child : group.children) {
      const std::string own = Below(path, child.name);
      if (IsAsked(own, asked) || !child.place.file.string().starts_with((folder / "").string())) {
        isAny |= FindUnread(child, own, asked, found);
      } else {
        isAny = true;
        if (found) found(own, child);
      }
    }
    return isAny;
  }
  static bool IsAsked(const std::string& path, const Paths& asked) {
    const auto below = asked.lower_bound(path + '.');
    return asked.contains(path) || (below != asked.end() && below->starts_with(path + '.'));
  }

  void TellUnread(const SourceTree& tree, const std::string& path, const Paths& asked) {
    FindUnread(tree, path, asked, [&](const std::string& unread, const SourceTree& node) {
      std::string reason = "nothing reads " + Quoted(node.name);
      const std::string group = IsRoot(unread) ? "" : Above(unread) + '.';
      size_t nearest = node.name.size() / 2 + 1;
      std::string meant;
      for (auto near = asked.lower_bound(group); near != asked.end() && near->starts_with(group); ++near) {
        const std::string name = near->substr(group.size());
        if (name.find('.') != name.npos) continue;
        if (const size_t distance = Distance(node.name, name); distance < nearest) nearest = distance, meant = name;
      }
      Tell(node.place, reason + (meant.empty() ? "" : "; is " + Quoted(meant) + " meant?"));
    });
  }

  void Tell(const Place& place, const std::string& reason) {
    const std::string line = place.Text() + ": error: " + reason;
    if (!std::ranges::count(lines, line)) lines.push_back(line);
  }

  const Sources& sources;
  const ValueReader& values;
  const std::filesystem::path folder;
  const Readers readers;
  const MakeReader& makeReader;
  std::vector<std::string> lines;
};

}  // namespace

void Try(const Sources& sources, const ValueReader& values, const std::filesystem::path& folder, Readers readers,
         const MakeReader& makeReader, const Published& published) {
  Trial(sources, values, folder, readers, makeReader).Run(published);
}

}  // namespace lumora::live
