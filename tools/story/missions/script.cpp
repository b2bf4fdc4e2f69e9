#include "tools/story/missions/script.h"

#include <utility>

#include "base/json_source.h"

namespace lumora::tale {
namespace {

constexpr const char* Listening = "smile";
constexpr size_t LongestLine = 110;  // of what the message box holds

// The key is who speaks, and stands at the place of the words.
Json SpeakerOf(const Json& line) {
  Json name = line.Members()[0].key;
  name.PlaceAt(line);
  return name;
}

}  // namespace

void Script::Follow(const Json& steps) {
  const auto& all = steps.Items();
  for (size_t i = 0; i < all.size(); ++i) {
    step = &all[i];
    if (step->Members().empty()) step->Fail("expected a step");
    IsLine(step) ? Line(*step, i + 1 < all.size() ? step + 1 : nullptr) : FollowStep(*this, *step);
  }
  if (pause > 0) step->Fail("something must follow this step");
}

void Script::LeadTo(const std::string& input) {
  for (const std::string& exit : std::exchange(exits, {})) graph.Connect(exit, input);
}

void Script::Append(const Json& className, Members values, Members settings, const char* delayPort, const char* exit) {
  if (pause > 0) values.push_back({delayPort, std::exchange(pause, 0)});
  last = graph.Add(*step, className, std::move(values), std::move(settings));
  LeadTo(last + ".In");
  exits = {last + '.' + exit};
}

void Script::Action(const Json& className, Members values, Members settings) {
  if (FlagAt(*step, "meanwhile")) return AtOnce(className, std::move(values), std::move(settings));
  Append(className, std::move(values), std::move(settings), "delay", "Completed");
}

void Script::ActionAfter(const Json& seconds, const Json& className, Members values) {
  const double before = pause;
  Wait(seconds);
  Action(className, std::move(values));
  if (FlagAt(*step, "meanwhile")) pause = before;
}

// On a branch of its own, which works for every kind of action.
void Script::AtOnce(const Json& className, Members values, Members settings) {
  if (pause > 0) values.push_back({"delay", pause});
  last = graph.Add(*step, className, std::move(values), std::move(settings));
  for (const std::string& exit : exits) graph.Connect(exit, last + ".In");
}

void Script::Sound(std::string_view className, Members values) {
  const bool hasTwoExits = className.ends_with("SFXNode") || className == "PlayAmbientNode";
  Append(className, std::move(values), {}, "Delay", hasTwoExits ? "Out Delayed" : "Out");
}

void Script::Reward(Members values) {
  if (pause > 0) {
    const std::string wait = graph.Add(*step, "WaitNode", {{"Seconds", std::exchange(pause, 0)}});
    LeadTo(wait + ".In");
    exits = {wait + ".Out"};
  }
  last = graph.Add(*step, "MissionRewardNode", std::move(values));
  LeadTo(last + ".in");
  exits = {last + ".out"};
}

void Script::Feed(const char* className, Members settings, const char* output, const char* input) {
  graph.Connect(graph.Add(*step, className, {}, std::move(settings)) + '.' + output, last + '.' + input);
}

bool Script::IsLine(const Json* other) const {
  return other && other->IsObject() && !other->Members().empty() && std::isupper(other->Members()[0].key[0]);
}

// Two stand on the stage. Who comes new takes the place of the one who did not speak last.
void Script::Line(const Json& line, const Json* next) {
  const Json name = SpeakerOf(line);
  AllowOnly(line, {name.Text(), "mood", "does"});
  const Json& words = line.Members()[0].value;
  if (words.Text().size() > LongestLine) words.Fail("the line is too long for the box: make two of it");
  if (left.name.IsNull()) {
    left = {name, Listening};
    if (IsLine(next) && SpeakerOf(*next) != name) right = {SpeakerOf(*next), Listening};
  }
  if (left.name != name && right.name != name) (rightSpokeLast ? left : right) = {name, Listening};
  rightSpokeLast = right.name == name;

  const auto slot = [](const Json& who, const Json& mood) {
    return Json::Object({{"Enabled", true}, {"NpcName", who}, {"NpcSpriteName", mood}});
  };
  const Json* const mood = line.Find("mood");
  Json speaking = slot(name, mood ? *mood : Json("talk"));
  if (const Json* does = line.Find("does"); does || !seated.contains(name.Text())) {
    speaking["PlayDialogAnimation"] = true;
    speaking["DialogAnimation"] = stage.Gesture(does ? *does : Json("talk"));
    speaking["DialogAnimationDuration"] = 1.8;
    speaking["AnimationQueue"] = Json::Parse(R"([{"Animation": 0}])");  // or the gesture would go on for ever
  }
  Speaker &speaker = rightSpokeLast ? right : left, &listener = rightSpokeLast ? left : right;
  speaker.mood = mood && mood->Text() != "talk" ? mood->Text() : Listening;

  Members values{{rightSpokeLast ? "slot4" : "slot1", speaking},
                 {"active_slot", rightSpokeLast ? "Slot4" : "Slot1"},
                 {"message", words},
                 {"close", !IsLine(next)}};
  if (!listener.name.IsNull())
    values.push_back({rightSpokeLast ? "slot1" : "slot4", slot(listener.name, listener.mood)});
  Action("ShowDialogActionNode", std::move(values));
  if (!IsLine(next)) left = right = {}, rightSpokeLast = false;
}

void Script::MakeFigure() {
  if (pause > 0) step->Fail("nothing can wait before this");
  const std::string done = graph.Add(*step, "PlayerHasCompletedCustomization"), fork = graph.Add(*step, "BranchNode");
  graph.Connect(done + ".Completed", fork + ".Condition");
  LeadTo(fork + ".In");
  exits = {fork + ".False"};
  Append("StartCharacterCustomization", {}, {}, "", "Completed");
  exits.push_back(fork + ".True");
}

// A mission that is played again after its right answer was given passes the question by.
void Script::Choice(const Json& choice) {
  const auto& answers = choice.At("answers").Items();
  if (answers.size() != 3) choice.At("answers").Fail("expected three answers");
  Members values{{"question_text", Json::Object({{"Text", choice.At("choice")}})}};
  std::vector<std::string> macros;
  std::string winner;
  for (const Json& answer : answers) {
    AllowOnly(answer, {"text", "picture", "right", "steps"});
    const auto [id, macro] = variant(answer);
    const bool isRight = FlagAt(answer, "right");
    if (isRight) winner = id;
    constexpr const char* ports[] = {"choice_1", "choice_2", "choice_4"};
    values.push_back({ports[macros.size()], Json::Object({{"ChoiceId", id},
                                                          {"Description", answer.At("text")},
                                                          {"IsWin", isRight},
                                                          {"Sprite", answer.At("picture")}})});
    macros.push_back(macro);
  }

  const std::string state = graph.Add(choice, "GetMissionStateNode", {{"mission_id", winner}});
  const std::string fork = graph.Add(choice, "SwitchMissionStateNode");
  graph.Connect(state + ".Mission State", fork + ".Value");
  LeadTo(fork + ".In");
  exits = {fork + ".Locked", fork + ".Available"};
  Append("ChoiceActionNode", std::move(values), {}, "delay", "Completed");
  exits.push_back(fork + ".Completed");
  for (size_t i = 0; i < macros.size(); ++i) {
    const std::string branch = graph.Add(answers[i], "MacroNode", {}, {{"macro", macros[i]}});
    graph.Connect(last + ".Choice Start " + std::to_string(i + 1), branch + ".In");
    graph.Connect(branch + ".Out", last + ".Choice Complete " + std::to_string(i + 1));
  }
}

}  // namespace lumora::tale
