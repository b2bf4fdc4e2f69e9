#include "tools/story/missions/mission_check.h"

#include <algorithm>
#include <utility>

#include "base/json_source.h"
#include "tools/story/missions/graph_draft.h"

namespace lumora::tale {
namespace {

bool IsOneOf(std::string_view text, std::initializer_list<std::string_view> all) {
  return std::ranges::find(all, text) != all.end();
}

// Ports and fields tell by their names what they hold.
void CheckNames(const std::string& key, const Json& value, const Stage& stage) {
  if (value.IsList())
    for (const Json& item : value.Items()) CheckNames(key, item, stage);
  if (value.IsObject())
    for (const auto& [field, below] : value.Members()) CheckNames(key == "scene" ? "SceneName" : field, below, stage);
  if (value.IsNumber() && IsOneOf(key, {"Animation", "DialogAnimation"}) && value.Int() != 0 &&
      std::ranges::none_of(stage.gestures, [&](const auto& gesture) { return gesture.second == value.Int(); }))
    value.Fail("there is no animation " + value.Number());
  if (!value.IsText() || value.Text().empty()) return;

  if (IsOneOf(key, {"npc", "npc_name", "npcName", "NpcName"})) RequireIn(stage.people, value, "person");
  if (key == "NpcSpriteName") RequireIn(stage.moods, value, "portrait");
  if (IsOneOf(key, {"MapObjectId", "ObjectId", "BlockerID"})) stage.Object(value);
  if (IsOneOf(key, {"group_id", "GroupID"})) RequireIn(stage.map.rooms, value, "room");
  if (IsOneOf(key, {"SFX Key", "Music Key", "Ambient Sound Key", "Default Music", "Default Ambient Sound"}))
    RequireIn(stage.sounds, value, "sound");
  if (key == "SceneName" && value.Text() != stage.map.scene) value.Fail("this chapter plays in " + stage.map.scene);
}

class MissionCheck {
 public:
  MissionCheck(const Json& graph, const Stage& stage) : graph(graph), stage(stage) {
    for (const Json& node : graph.At("nodes").Items())
      if (!nodes.emplace(node.At("id").Text(), &node).second) node.At("id").Fail("this id is used twice");
    for (const Json& link : graph.At("connections").Items()) {
      if (link.Items().size() != 2) link.Fail("expected [\"node.output\", \"node.input\"]");
      for (const Json& end : link.Items())
        if (!nodes.contains(NodeOf(end.Text()))) end.Fail("there is no node " + Quoted(NodeOf(end.Text())));
      links.emplace(link.Items()[0].Text(), link.Items()[1].Text());
    }
  }

  MissionFacts Run() {
    const Json& mission = Only("MissionNodeBrackwater");
    CheckFrame(mission);
    const Json *const type = ValueOf(mission, "Mission Type"), *const repeats = ValueOf(mission, "Repeatable Mission");
    facts.id = mission.At("values").At("Unique ID");
    facts.isManual = type && type->Text() == "ManualActivation";
    facts.isRepeatable = repeats && FlagAt(*repeats, "Repeatable");
    if (facts.isManual && !IsFed(IdOf(mission) + ".Resources"))
      mission.Fail("a manual mission needs its \"Resources\"");
    if (facts.isManual && !ValueOf(mission, "Trigger Map Object"))
      mission.Fail("a manual mission needs an object for its bubble");
    for (const Json& node : graph.At("nodes").Items()) CheckNode(node);
    return facts;
  }

 private:
  void CheckFrame(const Json& mission) const {
    const std::string begin = IdOf(mission), end = IdOf(Only("MissionCompleteNode"));
    if (&mission != &graph.At("nodes").Items()[0]) mission.Fail("the mission's node must stand first");
    const std::pair<std::string, std::string> needed[] = {
        {IdOf(Only("MacroInputNode")) + ".In", begin + ".In"},
        {begin + ".Skip If Completed", end + ".In On Skipped"},
        {begin + ".mission_model", end + ".mission_model"},
        {end + ".On Exit Mission", IdOf(Only("MacroOutputNode")) + ".Out"}};
    for (const auto& link : needed)
      if (!links.contains(link)) mission.Fail(Quoted(link.first) + " must lead to " + Quoted(link.second));
    if (!Reached(begin + ".Start").contains(end + ".In On Complete")) mission.Fail("the mission cannot reach its end");
  }

  void CheckNode(const Json& node) {
    const std::string& kind = node.At("class").Text();
    const Json* const resolves = ValueOf(node, "tryResolveStuck");
    if (kind == "MissionRewardNode") return CheckReward(node);
    CheckNames("", node, stage);
    const bool isUpgrade = kind == "UpgradeMapObjectActionNode";
    if (resolves ? resolves->Bool() && (isUpgrade || IsOneOf(kind, {"ShowDialogActionNode", "ChoiceActionNode"}))
                 : isUpgrade)
      node.Fail("this waits for the player, so \"tryResolveStuck\" must be off");
    if (isUpgrade) CheckUpgrade(node);
    if (kind == "ChoiceActionNode") CheckChoice(node);
    if (kind == "ResourcePackModelNode") CheckCost(node);
    if (const Json* cell = kind == "MoveNpcActionNode" ? ValueOf(node, "position") : nullptr)
      if (!stage.map.canBeReached(stage.CellOf(*cell))) cell->Fail("nobody can walk to this cell");
    if (const Json* changes = ValueOf(node, "map_objects"))
      for (const Json& change : changes->Items())
        if (const Json* look = change.Find("MapObjectLevel");
            look && look->Int() >= stage.Object(change.At("MapObjectId")).looks)
          look->Fail("the object has no such look");
    if (const Json* animation = ValueOf(node, "ma_object_animation")) {
      const Json& number = animation->At("AnimationNumber");
      if (const Json* object = ValueOf(node, "map_object");
          object && number.Int() != 0 && !stage.Object(object->At("MapObjectId")).animations.contains(number.Int()))
        number.Fail("the object has no such animation");
    }
  }

  void CheckUpgrade(const Json& node) const {
    const Json& object = node.At("values").At("map_object").At("MapObjectId");
    if (stage.Object(object).offered == 0) object.Fail("this object has no look to offer");
    if (!stage.Object(object).isUsed) object.Fail("its look could never be changed again: let it say \"use\"");
    const std::string end = IdOf(Only("MissionCompleteNode")) + ".In On Complete";
    if (!Reached(IdOf(node) + ".Completed").contains(end)) node.Fail("the mission must wait for the chosen look");
    if (links.contains({IdOf(node) + ".Completed", end})) node.Fail("the look would be lost: let something follow it");
  }

  void CheckChoice(const Json& node) {
    int right = 0, number = 0;
    for (const char* port : {"choice_1", "choice_2", "choice_4"}) {
      const Json& answer = node.At("values").At(port);
      facts.answers.push_back(answer.At("ChoiceId"));
      right += FlagAt(answer, "IsWin");
      const std::string digit = std::to_string(++number);
      if (!Reached(IdOf(node) + ".Choice Start " + digit, IdOf(node))
               .contains(IdOf(node) + ".Choice Complete " + digit))
        answer.Fail("this answer never comes back to its question");
    }
    if (right != 1) node.Fail("one answer must be right");
  }

  void CheckReward(const Json& node) {
    Only("MissionRewardNode");
    const Json& values = node.At("values");
    stage.Object(values.At("map_object_for_fountain").At("MapObjectId"));
    const auto region = stage.rewards.find(values.At("region_id").Text());
    if (region == stage.rewards.end() || !region->second.contains(values.At("group_id").Text()))
      values.At("group_id").Fail("the region has no such rewards (shipped/config/rewards/region)");
    facts.reward = values.At("group_id");
  }

  void CheckCost(const Json& node) {
    for (const auto& [item, amount] : MembersAt(node, "values")) {
      if (!stage.items.contains(item)) amount.Fail("there is no item " + Quoted(item));
      if (amount.Int() < 0 || amount.Int() > 1'000'000) amount.Fail("expected a cost from 0 to a million");
      if (item == "Star") facts.stars += amount.Int();
    }
  }

  // The inputs that the flow comes to from this output, without going on through `stop`.
  std::set<std::string> Reached(const std::string& output, const std::string& stop = "") const {
    std::set<std::string> inputs, passed{stop};
    std::vector<std::string> open;
    for (const auto& [from, to] : links)
      if (from == output) open.push_back(to);
    while (!open.empty()) {
      const std::string node = NodeOf(*inputs.insert(open.back()).first);
      open.pop_back();
      if (passed.insert(node).second)
        for (const auto& [from, to] : links)
          if (NodeOf(from) == node) open.push_back(to);
    }
    return inputs;
  }

  bool IsFed(const std::string& input) const {
    return std::ranges::any_of(links, [&](const auto& link) { return link.second == input; });
  }

  const Json& Only(const std::string& kind) const {
    const Json* found = nullptr;
    for (const Json& node : graph.At("nodes").Items())
      if (node.At("class").Text() == kind && std::exchange(found, &node)) node.Fail("a mission has only one " + kind);
    if (!found) graph.Fail("a mission needs a " + kind);
    return *found;
  }

  static std::string IdOf(const Json& node) { return node.At("id").Text(); }
  static std::string NodeOf(const std::string& port) { return port.substr(0, port.find('.')); }

  const Json& graph;
  const Stage& stage;
  std::map<std::string, const Json*> nodes;
  std::set<std::pair<std::string, std::string>> links;
  MissionFacts facts;
};

}  // namespace

MissionFacts CheckMission(const Json& graph, const Stage& stage) { return MissionCheck(graph, stage).Run(); }

}  // namespace lumora::tale
