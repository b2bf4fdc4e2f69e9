/*
 * Reads a folder of sources into documents for the backend. Add sets the order: ids come first, so
 * that sources can refer to each other, then the configuration and its mutations, then flows,
 * events, experiments and problems. ReadAll hands each file to its reader, and all of them share
 * the ValueReader in values, whose file, day and edition tell what is being read. ReadPeriod
 * decides whether a timed source goes on with its last edition or begins a new one, and ReadEvent
 * builds its content as a SourceTree of its own.
 */
#include "tools/live/sources/sources.h"

#include <algorithm>
#include <set>

#include "backend/local/content_store.h"
#include "base/json_file.h"
#include "base/text.h"
#include "tools/live/ledger.h"
#include "tools/live/sources/formula_text.h"
#include "tools/live/sources/reading.h"

namespace lumora::live {
namespace {

// Each file is one thing, called after the file unless it tells its "name".
void ForEachSource(const std::filesystem::path& folder, ValueReader& values,
                   const std::function<void(const std::string& name, const Json& source)>& read) {
  // Keyed by id and not by name, because the ids are what must differ within a folder.
  std::map<int32_t, std::filesystem::path> files;
  for (const std::filesystem::path& file : EntriesOf(folder)) {
    if (file.extension() != ".json") throw std::runtime_error(file.string() + ": error: expected NAME.json");
    values.file = file;
    ReadJsonFile(file, [&](Json source) {
      const Json* const own = source.Find("name");
      const std::string name = own ? own->Text() : file.stem().string();
      const auto [other, isNew] = files.try_emplace(IdOf(name), file);
      if (!isNew) (own ? *own : source).Fail(other->second.string() + " has the name " + Quoted(name) + ", too");
      // Taken out before the reader sees the source, as ReadEvent and ReadProblem refuse keys they
      // do not list, and "name" is not among them.
      source.Remove("name");
      read(name, source);
    });
  }
}

// Or a folder with a slip in its name would withdraw all that is in it. What nobody names any more may stay in the
// folders for it, so an event is withdrawn by its file alone.
void RefuseUnread(const std::filesystem::path& folder, const std::set<std::filesystem::path>& named) {
  static const std::vector<std::string> folders{"config",   "mutations", "flows",  "events",  "experiments",
                                                "problems", "bundles",   "levels", "pictures"};
  // A file passes only if some source named it; a folder passes also if it is one of those above.
  for (const std::filesystem::path& entry : EntriesOf(folder))
    if (!named.contains(entry) &&
        (!std::filesystem::is_directory(entry) || !std::ranges::count(folders, entry.filename().string())))
      throw std::runtime_error(entry.string() + ": error: nothing reads this; there are the folders " +
                               Join(folders, ", ") + ", and what is named in their files");
}

}  // namespace

void Sources::Add(const std::filesystem::path& folder) {
  values.folder = folder;
  // Only the ids are collected in these two passes; the files are read in full further down.
  ForEachSource(folder / "flows", values,
                [&](const std::string& name, const Json&) { values.flows[name] = IdOf(name); });
  ForEachSource(folder / "experiments", values, [&](const std::string& name, const Json& source) {
    experimentIds[name] = ReadPeriod(ContentStore::Experiments, name, source).edition.id;
  });

  // Mutations look their nodes up in the tree and take the kinds from there, so the configuration
  // of this folder must be laid over it first.
  config.ChangeByFolder(folder / "config", values);
  FollowLessons();
  ForEachSource(folder / "mutations", values, [&](const std::string& name, const Json& source) {
    mutations[name] = {.name = name, .content = config.Mutation(name, source, values), .file = values.file};
  });
  ReadAll(folder / "flows", &Sources::ReadFlow, flows);
  ReadAll(folder / "events", &Sources::ReadEvent, events);
  ReadAll(folder / "experiments", &Sources::ReadExperiment, experiments);
  ReadAll(folder / "problems", &Sources::ReadProblem, problems);
  // Comes last, when the sources have been read and values.named can hold what they name.
  RefuseUnread(folder, values.named);
}

void Sources::ReadAll(const std::filesystem::path& folder, Reader read, OrderedMap<std::string, Document>& documents) {
  ForEachSource(folder, values, [&](const std::string& name, const Json& source) {
    documents[name] = (this->*read)(name, source);
    // Set after the reader's result is assigned, which replaces the whole document.
    documents[name].file = values.file;
    // ReadEvent moves the day and sets the edition. Without this, the next source would count its
    // dates from the day of the event before it.
    values.day = values.now;
    values.edition.reset();
  });
}

Document Sources::Config() const {
  Json list = Json::List();
  for (const auto& [name, mutation] : mutations) list.Add(mutation.content);
  return {"config", 0, Json::Object({{"mutations", list}, {"nodes", config.Nodes()}})};
}

Sources::Period Sources::ReadPeriod(std::string_view kind, const std::string& name, const Json& source) const {
  // Whoever enters last has the whole duration, and clocks on the wall may be twelve hours behind UTC.
  const Json* const duration = source.Find("duration");
  const TimeSpan afterItsEnd = std::chrono::seconds(duration ? SecondsOf(*duration) : 0) +
                               std::chrono::hours(FlagAt(source, "deviceTime") ? 12 : 0);
  const auto countedFrom = [&](DateTime day) {
    const DateTime starts = DateOf(source.At("starts"), day), ends = DateOf(source.At("ends"), day);
    // An end before the start is refused only while that end lies ahead; a period that is past
    // already is let through.
    if (ends <= starts && ends.ToUtc() > values.now.ToUtc()) source.At("ends").Fail("it ends before it starts");
    return Period{starts, ends, {.day = day, .over = ends.ToUtc() + afterItsEnd}};
  };

  const Edition last = values.lastEditionOf(KeyOf(kind, name));
  // A running edition is counted again from its own first day, so relative dates do not slide with
  // each publishing: begun on January 5, "+36h" stays noon on the 6th, even if published again
  // that morning.
  if (!last.IsOver(values.now)) {
    Period same = countedFrom(last.day);
    same.edition.id = last.id;
    same.edition.number = last.number;
    // If the recounted period is over, it is still the same edition as long as its former end was
    // known: its dates were changed to end it sooner. With an unknown end a new edition begins
    // instead.
    if (!same.edition.IsOver(values.now) || last.over != Edition::Unknown()) return same;
  }
  Period next = countedFrom(values.now.ToUtc().Date());
  next.edition.number = last.number + 1;
  // Number and end go into the id, so each edition gets one of its own. Later calls take it from
  // the last edition and do not compute it again, so moving the end of a running one keeps its id.
  next.edition.id = IdOf(name + ' ' + std::to_string(next.edition.number) + ' ' + next.edition.over.WireText());
  return next;
}

Document Sources::ReadEvent(const std::string& name, const Json& source) {
  AllowOnly(source, {"starts", "ends", "deviceTime", "duration", "exclusive", "exposure", "minVersion", "who", "ladder",
                     "ladderSegments", "content", "mutations"});
  const auto [starts, ends, edition] = ReadPeriod(ContentStore::GameEvents, name, source);
  // Both must be set before any value or condition is read, since relative dates count from this
  // day; ReadAll puts them back afterwards.
  values.day = edition.day;
  values.edition = edition.number;
  const bool deviceTime = FlagAt(source, "deviceTime"), exclusive = FlagAt(source, "exclusive");
  const Json* const duration = source.Find("duration");
  const int seconds = duration ? SecondsOf(*duration) : 0;

  SourceTree tree;
  // Not to be used once "content" is added below, as a new child may move this one.
  SourceTree& general = tree.Child("general");
  // Writes the value straight into its node, past Change and its checks, as these values are made
  // here and not read from the source.
  const auto set = [&](const char* key, const char* code, Json value) {
    general.Child(key).value = NodeVar(code, std::move(value));
  };
  set("name", "nst", name);
  set("startDate", "nst", starts.WireText());
  set("endDate", "nst", ends.WireText());
  set("useDeviceTime", "nbo", deviceTime);
  set("useFixedDuration", "nbo", duration != nullptr);
  set("duration", "nin", seconds);
  set("exclusive", "nbo", exclusive);
  set("exposure", "ndb", ShareAt(source, "exposure", 1));
  set("minVersion", "nst", MinVersionOf(source));
  set("targetSegment", "nfo",
      ConditionAt(source, "who", {.traits = values.vocabulary.traits, .edition = values.edition}));
  if (const Json* ladder = source.Find("ladder"))
    set("leaderboard", "nle", Known(values.vocabulary.ladders, *ladder, "ladder"));
  if (const Json* segments = source.Find("ladderSegments")) {
    // An empty value of the wanted kind, so that the segments are read as that kind.
    const Json kind = NodeVar("nfs", {});
    set("leaderboardSegmentationOverride", "nst", "own");
    general.Child("leaderboardSegmentation").Child("own").value = values.Read(*segments, &kind);
  }
  if (ValueReader::IsValue(source.At("content"))) source.At("content").Fail("expected a group");
  tree.Child("content").Change(source.At("content"), values);

  Json list = Json::List();
  // Only now does the tree have the event's content, in which the mutations look up their nodes.
  for (const auto& [mutation, rule] : MembersAt(source, "mutations")) list.Add(tree.Mutation(mutation, rule, values));
  CheckLessons(source);
  // The id of the edition and not of the name, so an event that comes round again is a new one.
  const int32_t id = edition.id;
  // Nodes are written out before the tree is moved into eventTrees on the next line, which leaves
  // nothing to rely on in it.
  const Json content = Json::Object({{"tags", Json::List()}, {"id", id}, {"mutations", list}, {"nodes", tree.Nodes()}});
  eventTrees[name] = std::move(tree);
  return {
      name, id, content,
      Json::Object({{"duration", seconds},
                    {"deviceTime", deviceTime},
                    {"startsAt", starts.WireText()},
                    {"endsAt", ends.WireText()},
                    {"startsAtStringified", starts.WireText()},
                    {"endsAtStringified", ends.WireText()},
                    {"exclusive", exclusive},
                    {"id", "GameEventID#" + std::to_string(values.vocabulary.portalApp) + ':' + std::to_string(id)}}),
      edition};
}

}  // namespace lumora::live
