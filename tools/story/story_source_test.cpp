#include "tools/story/story_source.h"

#include <gmock/gmock.h>

#include "base/files.h"
#include "base/text.h"
#include "sdk/testing.h"

namespace lumora::tale {
namespace {

using testing::HasSubstr;

struct StorySource : testing::Test {
  StorySource() {
    for (const char* chapter : {"a", "b"})
      Write(std::string(chapter) + "/chapter.json",
            R"({"title": "T", "picture": "p", "board": "b", "music": "Tune", "ambient": "Tune"})");
    Write("a/m1.json", Steps(""));
    Write("b/n1.json", Steps(""));
    Write("b/n9.json", R"({"title": "End", "epilogue": true, "steps": []})");
  }

  static std::string Steps(const std::string& steps, const std::string& more = "") {
    return R"({"title": "T", )" + more + R"("steps": [{"place": {"Wren": {"at": [1, 1]}, "Odile": {"at": [2, 1]}}})" +
           (steps.empty() ? "" : ", ") + steps + "]}";
  }
  void Write(const std::string& file, const std::string& text) const { WriteFile(folder.path / file, text); }

  MadeFiles Expand() const {
    const Stage stage{.people = {"Wren", "Pip", "Odile"},
                      .moods = {"smile", "talk", "cross"},
                      .sounds = {"Tune"},
                      .items = {"Star"},
                      .gestures = {{"talk", 3}},
                      .rewards = {{"a", {{"tea", 1}}}}};
    return ExpandStory(folder.path, stage, [](const std::filesystem::path& file, MadeFiles&) {
      return MapFacts{
          .scene = file.parent_path().filename(),
          .objects = {{"sofa", {.room = "hall", .looks = 4, .offered = 3, .isUsed = true}},
                      {"rug", {.room = "hall", .looks = 4, .offered = 3}},
                      {"rock", {.room = "hall", .looks = 1}},
                      {"bed", {.room = "attic", .tag = "beds", .looks = 2, .offered = 1, .isUsed = true}},
                      {"cot", {.room = "hall", .tag = "beds", .looks = 2, .offered = 1, .isUsed = true}}},
          .rooms = {"hall", "attic"},
          .lockedRooms = {"attic"},
          .floorAt = [](Cell cell) { return cell[0] < 20 ? std::optional<std::string>("Main") : std::nullopt; },
          .canBeReached = [](Cell cell) { return cell[0] < 10; }};
    });
  }

  const TestFolder folder;
};

TEST_F(StorySource, WhoComesIntoADialogReplacesTheOneWhoDidNotSpeakLast) {
  Write(
      "a/m1.json",
      Steps(
          R"({"enter": "Pip", "at": [3, 1]}, {"Wren": "1"}, {"Pip": "2", "mood": "cross"}, {"Odile": "3"}, {"Pip": "4"})"));
  std::vector<std::string> seen;
  const Json graph = Json::Parse(Expand().texts.at("resources/story/m1.json"));
  for (const Json& node : graph.At("nodes").Items()) {
    if (node.At("class").Text() != "ShowDialogActionNode") continue;
    const Json& values = node.At("values");
    std::string& text = seen.emplace_back(values.At("close").Bool() ? "last: " : "");
    for (const char* slot : {"slot1", "slot4"})
      text += values.At(slot).At("NpcName").Text() + '/' + values.At(slot).At("NpcSpriteName").Text() + ' ';
  }
  EXPECT_THAT(seen, testing::ElementsAre("Wren/talk Pip/smile ", "Wren/smile Pip/cross ", "Odile/talk Pip/cross ",
                                         "last: Odile/smile Pip/talk "));
}

TEST_F(StorySource, ABrokenStoryIsRefusedAtItsSource) {
  const std::string graph = R"({"nodes": [{"id": "m", "class": "MissionNodeBrackwater", "values": {"Unique ID": "m2"}},
      {"id": "in", "class": "MacroInputNode"}, {"id": "out", "class": "MacroOutputNode"},
      {"id": "end", "class": "MissionCompleteNode"}], "connections": [["in.In", "m.In"], ["m.Start", "end.In On Complete"],
      ["m.Skip If Completed", "end.In On Skipped"], ["m.mission_model", "end.mission_model"], ["end.On Exit Mission", "out.Out"]]})";
  const auto changed = [&](const char* from, const char* to, bool marks = true) {
    return Replace(Replace(Replace(graph, "\n", ""), R"([{"id": "m")", marks ? R"([@{"id": "m")" : R"([{"id": "m")"),
                   from, to);
  };
  const auto choice = [](const char* right) {
    const std::string answer = R"({"text": "t", "picture": "p", "steps": [])";
    return R"({"choice": "?", "answers": [)" + answer + "}, " + answer + "}, " + answer + right + "}]}";
  };
  const struct {
    std::string file, text;  // "@" begins line 2, with the mistake
    const char* complaint;
  } cases[] = {
      {"a/m2.json", Steps(R"(@{"dance": "Wren"})"), R"(there is no step "dance")"},
      {"a/m2.json", Steps(R"({"reward":@"gold", "from": "sofa"})"), "no such rewards"},
      {"a/m2.json", Steps(R"({"reward": "tea", "from":@"bed"})"), "may still be locked"},
      {"a/m4.json", Steps(R"({"reward":@"tea", "from": "sofa"})"), "than there are"},
      {"a/m2.json", Steps(R"({"reward": "tea", "from": "sofa"},@{"reward": "tea", "from": "sofa"})"), "only one"},
      {"a/m2.json", Steps(R"(@{"Wern": "Hello."})"), R"(there is no person "Wern")"},
      {"a/m2.json", Steps(R"({"Wren": "Hello.", "mood":@"glum"})"), "there is no portrait"},
      {"a/m2.json", Steps(R"({"act": {"Wren":@"juggle"}})"), "there is no animation"},
      {"a/m2.json", Steps(R"({"sound":@"Boom"})"), "there is no sound"},
      {"a/m2.json", Steps(R"({"open":@"cellar"}, {"Wren": "Oh."})"), "there is no room"},
      {"a/m2.json", Steps(R"({"hide":@"sofs"})"), "has no object"},
      {"a/m2.json", Steps(R"({"change": "sofa", "look":@4})"), "no such look"},
      {"a/m2.json", Steps(R"({"animate": "sofa", "number":@1})"), "no such animation"},
      {"a/m2.json", Steps(R"({"walk": "Pip", "to":@[12, 1]})"), "nobody can walk"},
      {"a/m2.json", Steps(R"({"enter": "Pip", "at":@[22, 1]})"), "outside every room"},
      {"a/m2.json", Steps(R"({"put": "Wren", "at":@[12, 1]})"), "nobody can stand"},
      {"a/m2.json", Steps(R"({"upgrade":@"rock"}, {"Pip": "Oh."})"), "no look to offer"},
      {"a/m2.json", Steps(R"({"upgrade":@"rug"}, {"Pip": "Oh."})"), "never be changed again"},
      {"a/m2.json", Steps(R"(@{"upgrade": "sofa"})"), "let something follow"},
      {"a/m2.json", Steps(R"(@{"upgrade": "sofa", "meanwhile": true})"), "must wait"},
      {"a/m2.json", Steps(R"(@{"node": "ShowDialogActionNode", "values": {"tryResolveStuck": true}})"), "must be off"},
      {"a/m2.json", Steps('@' + choice("")), "one answer must be right"},
      {"a/m2.json", Steps("", R"("at": "sofa", "cost": {"Moon":@1}, )"), "there is no item"},
      {"a/m2.json", '@' + Steps("", R"("at": "sofa", "cost": 61, )"), "more than 60 stars"},
      {"a/m2.json", Steps("", R"("at":@"sofa", )"), "starts by itself"},
      {"a/m2.json", Steps("", R"("after": [@"m3"], )"), "could never be reached"},
      {"a/m2.json", Steps("", R"("at": "sofa", "cost":@2147483647, )"), "expected a cost"},
      {"a/m2.json", Steps(R"(@{"Pip": "Hello."})"), "anywhere or nowhere"},
      {"a/m2.json", Steps(R"({"leave": "Wren"},@{"walk": "Wren", "to": [1, 1]})"), "anywhere or nowhere"},
      {"a/m2.json", Steps(R"({"place": {"Wren": null}},@{"act": {"Wren": "talk"}})"), "anywhere or nowhere"},
      {"a/m2.json", Steps(R"(@{"follow": "Wren"}, {"bars": true}, {"bars": false})"), "never taken back"},
      {"a/m2.json", Steps(R"({"dark": true}, {"dark": false},@{"dark": true})"), "never taken back"},
      {"a/m2.json", Steps(R"({"change":@"cot", "look": 1})"), R"("attic" may still be locked)"},
      {"a/m2.json", Steps("", R"("cost": 1, "at":@"bed", )"), "may still be locked"},
      {"a/m4.json", Steps(R"({"change":@"bed", "look": 0})", R"("after": ["m1"], "cost": 0, "at": "sofa", )"),
       "may still be locked"},
      {"a/m4.json", '@' + Steps("", R"("after": ["m1"], )"), R"(together with "m3")"},
      {"a/m4.json", '@' + Steps("", R"("after": [], )"), R"(together with "m1")"},
      {"a/m4.json", '@' + Steps("", R"("after": ["m1"], "cost": 0, "at": "sofa", )"), R"("after" "m3", too)"},
      {"a/m4.json", Steps(R"({"upgrade":@"bed"}, {"Wren": "Oh."})"), "nothing to offer"},
      {"a/m2.json", Steps(R"({"walk": "Wren", "to": [1, 1], "pace":@0})"), "never end"},
      {"a/m2.json", Steps(R"({"wait":@-3}, {"Wren": "Oh."})"), "from 0 to 600"},
      {"b/m1.json", '@' + Steps(""), "used twice"},
      {"b/n2.json", '@' + Steps(choice(R"(, "right": true)")), "could never be finished"},
      {"a/m2.json", changed(R"(["m.Start", "end.In On Complete"],)", ""), "cannot reach its end"},
      {"a/m2.json", changed("end.In On Skipped", "end.In On Complete"), "must lead to"},
      {"a/m2.json", changed(R"("m2")", R"("m2", "Mission Type": "ManualActivation")"), "Resources"},
      {"a/m2.json", changed(R"("id": "out")", R"("id":@"in")", false), "used twice"},
  };
  Write("a/m2.json", graph);
  Write("a/m3.json",
        Steps(R"({"open": "attic"}, {"upgrade": "cot"}, {"Wren": "Oh."}, {"reward": "tea", "from": "cot"})"));
  Expand();
  for (auto [file, text, complaint] : cases) {
    std::ranges::replace(text, '@', '\n');
    Write(file, text);
    try {
      Expand();
      ADD_FAILURE() << text;
    } catch (const std::runtime_error& error) {
      EXPECT_THAT(error.what(), testing::AllOf(HasSubstr(file + ":2:"), HasSubstr(complaint)));
    }
    std::filesystem::remove(folder.path / file);
  }
}

}  // namespace
}  // namespace lumora::tale
