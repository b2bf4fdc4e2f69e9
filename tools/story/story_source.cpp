#include "tools/story/story_source.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "base/json_file.h"
#include "base/json_source.h"
#include "tools/story/missions/continuity.h"
#include "tools/story/missions/mission_check.h"
#include "tools/story/missions/script.h"

namespace lumora::tale {
namespace {

namespace fs = std::filesystem;
using Members = GraphDraft::Members;

constexpr int MostStars = 60;  // one for each level

std::string MacroOf(const std::string& id) { return "story/" + id; }

// The ends of a macro around a mission's or a chapter's node, which must be the graph's first. Answers with its
// complete node.
std::string AddFrame(GraphDraft& graph, const Json& place, const std::string& begin) {
  const std::string end = graph.Add(place, "MissionCompleteNode");
  graph.Connect(graph.Add(place, "MacroInputNode") + ".In", begin + ".In");
  graph.Connect(begin + ".mission_model", end + ".mission_model");
  return end;
}

class StoryExpansion {
 public:
  StoryExpansion(Stage stage, const MapExpander& expandMap) : stage(std::move(stage)), expandMap(expandMap) {}

  MadeFiles Run(const fs::path& folder) {
    std::vector<fs::path> chapters = EntriesOf(folder);
    std::erase_if(chapters, [](const fs::path& entry) { return !fs::is_directory(entry); });
    if (chapters.empty()) return {};
    GraphDraft story;
    std::string exit = story.Add({}, "EventStartNode") + ".Start";
    for (const fs::path& chapter : chapters) {
      isLastChapter = chapter == chapters.back();
      AddChapter(chapter);
      const std::string macro = story.Add({}, "MacroNode", {}, {{"macro", MacroOf(chapter.filename())}});
      story.Connect(std::exchange(exit, macro + ".Out"), macro + ".In");
    }
    story.Connect(exit, story.Add({}, "StoryEndNode", {{"Scene", Json::Object({{"name", stage.map.scene}})}}) + ".In");
    made.Add("resources/MainStory.json", story.Document(), folder);
    return std::move(made);
  }

 private:
  struct Mission {
    std::string id;
    std::vector<std::string> after;
    bool isRepeatable = false, isEpilogue = false, isManual = false;
  };

  static bool ComesAfter(const std::string& id, const std::string& other, const std::vector<Mission>& missions) {
    const auto mission = std::ranges::find(missions, id, &Mission::id);
    return std::ranges::any_of(mission->after, [&](const std::string& before) {
      return before == other || ComesAfter(before, other, missions);
    });
  }

  // Whether the end of one mission may begin both of these.
  static bool BeginTogether(const Mission& one, const Mission& other, const std::vector<Mission>& missions) {
    if (one.after.empty() || other.after.empty()) return one.after.empty() && other.after.empty();
    std::vector<std::string> all = one.after;
    all.insert(all.end(), other.after.begin(), other.after.end());
    return std::ranges::any_of(one.after, [&](const std::string& last) {
      const auto followsIt = [&](const std::string& id) { return ComesAfter(id, last, missions); };
      return std::ranges::count(other.after, last) > 0 && std::ranges::none_of(all, followsIt);
    });
  }

  static bool LeadsOn(const Mission& mission) { return !mission.isRepeatable && !mission.isEpilogue; }

  // Those for which no other waits.
  static std::vector<std::string> LastOf(const std::vector<Mission>& missions) {
    std::vector<std::string> last;
    for (const Mission& mission : missions | std::views::filter(LeadsOn)) {
      for (const std::string& before : mission.after) std::erase(last, before);
      last.push_back(mission.id);
    }
    return last;
  }

  // What is done when the last of these begins.
  static std::vector<std::string> WaitedFor(const std::vector<Mission>& missions) {
    if (!missions.back().isEpilogue) return missions.back().after;
    std::vector<std::string> all;
    for (const Mission& mission : missions) all.push_back(mission.id);
    return all;
  }

  void AddChapter(const fs::path& folder) {
    stage.map = expandMap(folder / "map.json", made);
    stage.region = folder.filename();
    const fs::path file = folder / "chapter.json";
    ReadJsonFile(file, [&](const Json& source) {
      AllowOnly(source, {"title", "picture", "board", "music", "ambient"});
      music = source.At("music"), ambient = source.At("ambient");
      RequireIn(stage.sounds, music, "sound"), RequireIn(stage.sounds, ambient, "sound");
      if (!scenes.insert(stage.map.scene).second) source.Fail("another chapter plays in " + stage.map.scene);

      std::vector<Mission> missions;
      Continuity continuity(stage);
      for (const fs::path& entry : EntriesOf(folder)) {
        if (entry.stem() == "chapter" || entry.stem() == "map") continue;
        ReadJsonFile(entry, [&](const Json& mission) {
          missions.push_back(AddMission(entry, mission, missions));
          continuity.AddMission(missions.back().id, mission, WaitedFor(missions));
        });
      }
      if (missions.empty()) source.Fail("the chapter has no missions");
      if (isLastChapter && !missions.back().isEpilogue)
        source.Fail("the last chapter needs an \"epilogue\" as its last file");
      if (const auto last = LastOf(missions); last.size() > 1)
        ReadJsonFile(folder / (last.back() + ".json"), [&](const Json& mission) {
          mission.Fail("the chapter ends with this mission, so it must come \"after\" " + Quoted(last.front()) +
                       ", too");
        });
      made.Add("resources/" + MacroOf(folder.filename()) + ".json", ChapterGraph(folder.filename(), source, missions),
               file);
    });
  }

  Json ChapterGraph(const std::string& id, const Json& source, const std::vector<Mission>& missions) {
    made.Claim(id, source);
    GraphDraft graph;
    const std::string begin = graph.Add(source, "ChapterNode",
                                        {{"Unique ID", id},
                                         {"Title", source.At("title")},
                                         {"Required Scene", Json::Object({{"name", stage.map.scene}})},
                                         {"Sprite", source.At("picture")},
                                         {"Zudader Background", source.At("board")}});
    const std::string end = AddFrame(graph, source, begin);
    if (!isLastChapter)
      graph.Connect(begin + ".Skip If Completed", end + ".In On Skipped");  // else it is entered again

    std::map<std::string, std::string> exits;
    const auto whenDone = [&](const std::vector<std::string>& all) {
      if (all.size() < 2) return all.empty() ? begin + ".Start" : exits.at(all[0]);
      Json inputs = Json::List();
      for (const std::string& one : all) inputs.Add(Json::Object({{"name", one}}));
      const std::string join = graph.Add(source, "WaitAllNode", {}, {{"inputDefinitions", inputs}});
      for (const std::string& one : all) graph.Connect(exits.at(one), join + '.' + one);
      return join + ".All Complete";
    };
    std::string exit = end + ".On Exit Mission";
    for (const Mission& mission : missions) {
      const std::string macro = graph.Add(source, "MacroNode", {}, {{"macro", MacroOf(mission.id)}});
      exits[mission.id] = macro + ".Out";
      graph.Connect(mission.isEpilogue ? std::exchange(exit, macro + ".Out") : whenDone(mission.after), macro + ".In");
    }
    graph.Connect(whenDone(LastOf(missions)), end + ".In On Complete");
    graph.Connect(exit, graph.Add(source, "MacroOutputNode") + ".Out");
    return graph.Document();
  }

  Mission AddMission(const fs::path& file, const Json& source, const std::vector<Mission>& earlier) {
    Mission mission{.id = file.stem(), .isEpilogue = FlagAt(source, "epilogue")};
    for (const Json& name : ItemsAt(source, "after")) {
      const auto before = std::ranges::find(earlier, name.Text(), &Mission::id);
      if (before == earlier.end() || !LeadsOn(*before) || std::ranges::count(mission.after, name.Text()))
        name.Fail(
            "the mission could never be reached: it can follow only earlier ones of its chapter, once each, "
            "and none that repeats");
      mission.after.push_back(name.Text());
    }
    if (const auto last = std::find_if(earlier.rbegin(), earlier.rend(), LeadsOn);
        !source.Find("after") && last != earlier.rend())
      mission.after = {last->id};

    const MissionFacts facts = AddMacro(file, mission.id, source);
    mission.isRepeatable = facts.isRepeatable;
    mission.isManual = facts.isManual;
    if (mission.isEpilogue && (facts.isManual || !isLastChapter))
      source.Fail("an epilogue is automatic, and in the last chapter");
    if (isLastChapter && !facts.answers.empty()) source.Fail("the last chapter could never be finished with a choice");
    for (const Mission& other : earlier)
      if (!mission.isManual && !mission.isEpilogue && !other.isManual && BeginTogether(mission, other, earlier))
        source.Fail("it would start by itself together with " + Quoted(other.id) +
                    ", and their dialogs would never end");
    if ((stars += facts.stars) > MostStars)
      source.Fail("the story costs more than " + std::to_string(MostStars) + " stars");
    return mission;
  }

  // Of a mission, or of an answer within one.
  MissionFacts AddMacro(const fs::path& file, const std::string& id, const Json& source) {
    made.Claim(id, source);
    std::set<std::string> answers;
    const auto addAnswer = [&](const Json& answer, const std::string& answerId) {
      const MissionFacts facts = AddMacro(file, answerId, answer);
      if (facts.isManual || !facts.answers.empty()) answer.Fail("an answer is automatic, and has no choice of its own");
      answers.insert(answerId);
    };
    Json graph = source;
    if (source.Find("nodes")) {
      AllowOnly(source, {"nodes", "connections", "answers", "after", "epilogue"});
      for (const auto& [answerId, answer] : MembersAt(source, "answers")) addAnswer(answer, answerId);
      for (const char* key : {"answers", "after", "epilogue"}) graph.Remove(key);
      graph["class"] = "Graph";
    } else {
      graph = MissionGraph(id, source, [&](const Json& answer) {
        const std::string answerId = id + '_' + char('a' + answers.size());
        Json own = Json::Object({{"title", answer.At("text")}, {"steps", answer.At("steps")}});
        own.PlaceAt(answer);
        addAnswer(own, answerId);
        return std::pair(answerId, MacroOf(answerId));
      });
    }

    const MissionFacts facts = CheckMission(graph, stage);
    if (facts.id.Text() != id) facts.id.Fail("expected the id " + Quoted(id));
    for (const Json& answer : facts.answers)
      if (!answers.contains(answer.Text())) answer.Fail("this must be the id of one of the mission's \"answers\"");
    if (!facts.reward.IsNull() && !facts.isRepeatable && --stage.rewards[stage.region][facts.reward.Text()] < 0)
      facts.reward.Fail("more missions draw from these rewards than there are");
    made.Add("resources/" + MacroOf(id) + ".json", graph, file);
    return facts;
  }

  Json MissionGraph(const std::string& id, const Json& source, const Script::Variant& variant) const {
    AllowOnly(source, {"title", "cost", "at", "bubble", "repeats", "after", "epilogue", "steps"});
    const Json* const cost = source.Find("cost");
    for (const char* key : {"at", "bubble"})
      if (const Json* tapped = source.Find(key); tapped && !cost)
        tapped->Fail("without a \"cost\" the mission starts by itself, and has no bubble; 0 is a free tap");
    Members values{{"Unique ID", id},
                   {"Title", source.At("title")},
                   {"Mission Type", cost ? "ManualActivation" : "AutoRunning"},
                   {"Default Music", music.Text()},
                   {"Default Ambient Sound", ambient.Text()}};
    if (cost) {
      values.push_back(
          {"Trigger Map Object", Json::Object({{"MapObjectId", source.At("at")}, {"SceneName", stage.map.scene}})});
      const Json* const own = source.Find("bubble");
      values.push_back({"Trigger Map Object Bubble", own ? Json::Object({{"Template", *own}}) : Json::Object()});
    }
    if (const Json* repeats = source.Find("repeats")) {
      AllowOnly(*repeats, {"after", "for"});
      if (!cost) repeats->Fail("only a mission with a \"cost\" can repeat");
      values.push_back({"Repeatable Mission", Json::Object({{"Repeatable", true},
                                                            {"Cooldown", SecondsOf(repeats->At("after"))},
                                                            {"AvailableDuration", SecondsOf(repeats->At("for"))}})});
    }

    GraphDraft graph;
    const std::string begin = graph.Add(source, "MissionNodeBrackwater", std::move(values));
    const std::string end = AddFrame(graph, source, begin);
    graph.Connect(begin + ".Skip If Completed", end + ".In On Skipped");
    graph.Connect(end + ".On Exit Mission", graph.Add(source, "MacroOutputNode") + ".Out");
    if (cost) {
      Members amounts = cost->IsObject() ? cost->Members() : Members{{"Star", *cost}};
      std::erase_if(amounts, [](const Json::Member& amount) { return amount.value.Int() == 0; });
      Json items = Json::List();
      for (const auto& [item, amount] : amounts) items.Add(Json::Object({{"name", item}}));
      const std::string pack = graph.Add(*cost, "ResourcePackModelNode", amounts, {{"inputDefinitions", items}});
      graph.Connect(pack + ".ResourceModel", begin + ".Resources");
    }
    Script script(stage, graph, begin + ".Start", variant);
    script.Follow(source.At("steps"));
    script.LeadTo(end + ".In On Complete");
    return graph.Document();
  }

  Stage stage;
  const MapExpander& expandMap;
  MadeFiles made;
  std::set<std::string> scenes;
  int stars = 0;
  // Of the chapter at hand.
  bool isLastChapter = false;
  Json music, ambient;
};

}  // namespace

MadeFiles ExpandStory(const fs::path& folder, Stage stage, const MapExpander& expandMap) {
  return StoryExpansion(std::move(stage), expandMap).Run(folder);
}

}  // namespace lumora::tale
