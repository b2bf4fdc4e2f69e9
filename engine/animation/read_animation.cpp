/*
 * Builds animation clips and animator controllers from JSON documents and registers the loaders
 * for both. For a clip, ReadName splits the key of each track into its target, ReadKeys turns the
 * keys into curves or steps, and the length grows to cover them. ControllerReader reads parameters
 * before layers, and the states of a layer before its transitions, because names are resolved to
 * indices in what has been read so far. Mistakes are reported through Fail on the JSON value
 * concerned.
 */
#include <algorithm>

#include "engine/animation/clip_binding.h"
#include "engine/assets/assets.h"
#include "engine/objects/template.h"

// Clips and state machines from their documents.
namespace lumora {

namespace {

template <class T>
T ReadField(const Json* json, T otherwise, FieldReader& reader) {
  // The value is read over the default, which comes back untouched when the key is absent.
  if (json) FieldTypeOf<T>().read(&otherwise, *json, reader);
  return otherwise;
}

void CheckKeys(const Json& json, std::initializer_list<std::string_view> known) {
  for (const Json::Member& member : json.Members()) {
    // An unknown key is an error, so a misspelt optional key does not quietly leave its default in
    // place.
    if (std::ranges::find(known, member.key) != known.end()) continue;
    std::string list;
    for (const std::string_view name : known) list += (list.empty() ? "" : ", ") + std::string(name);
    member.value.Fail('"' + member.key + "\" is not known here; expected one of: " + list);
  }
}

// --- clips

// "path/of/child.scale.x" or "path/of/child:Class.field.a".
void ReadName(const Json::Member& member, AnimationClip::Track& track) {
  std::string name = member.key;
  const size_t colon = name.rfind(':');
  std::string rest = colon == name.npos ? name : name.substr(colon + 1);
  if (colon != name.npos) track.path = name.substr(0, colon);
  constexpr std::string_view Channels = "xyzwrgba";
  if (rest.size() > 2 && rest[rest.size() - 2] == '.' && Channels.find(rest.back()) != Channels.npos) {
    // Both sets of letters share the numbers 0 to 3: "g" stands at 5 and gives 1, just as "y"
    // does.
    track.channel = static_cast<int>(Channels.find(rest.back())) % 4;
    rest.resize(rest.size() - 2);
  }
  // The last dot separates the field. "path/of/child.scale.x" has lost its ".x" by now and splits
  // into the path "path/of/child" and the field "scale"; a bare "scale" leaves the path empty,
  // which means the top object itself.
  const size_t dot = rest.rfind('.');
  track.field = dot == rest.npos ? rest : rest.substr(dot + 1);
  const std::string before = dot == rest.npos ? "" : rest.substr(0, dot);
  if (colon != name.npos) {
    track.component = before;
    // An empty component would make AnimatedField::Find take the track for an object's own
    // property.
    if (before.empty()) member.value.Fail("expected \"path:Class.field\", found \"" + name + '"');
  } else {
    track.path = before;
    if (!IsAnimatedProperty(track.field)) member.value.Fail("an object has no property \"" + track.field + '"');
  }
}

// The numbers of a key's value; none for anything that jumps.
std::vector<Json> NumbersOf(const Json& value) {
  Color color;
  if (value.IsNumber()) return {value};
  if (value.IsList()) return value.Items();
  // A text that parses as a colour becomes four numbers and can blend; other text yields none, and
  // its track jumps in steps.
  if (value.IsText() && Color::Parse(value.Text(), color))
    return {Json(color.r), Json(color.g), Json(color.b), Json(color.a)};
  return {};
}

void ReadKeys(const Json& keys, AnimationClip::Track& track, FieldReader& reader) {
  if (keys.Items().empty()) keys.Fail("a track needs a key");
  const Json& first = keys.Items()[0];
  if (first.Items().size() < 2) first.Fail("expected [time, value]");
  // The first key decides for the whole track: no numbers means steps, otherwise one curve for
  // each number, and later keys must then have the same count.
  const size_t count = NumbersOf(first.Items()[1]).size();
  std::vector<Json> channels(count, Json::List());
  for (const Json& key : keys.Items()) {
    if (key.Items().size() < 2) key.Fail("expected [time, value]");
    const Json &time = key.Items()[0], &value = key.Items()[1];
    if (count == 0) {
      AnimationClip::Track::Step step{time.Float(), value, nullptr};
      // An asset is wrapped in an object. It is looked up here and kept in the step, so that
      // showing the step later needs no search; the check accepts an asset of whatever class.
      if (value.IsObject()) {
        CheckKeys(value, {"asset"});
        step.value = value.At("asset");
        step.asset = reader.FindAsset(
            step.value, [](Asset&) { return true; }, "asset");
      }
      // Steps keep the order of the document. Show searches them by halves and ReadClip takes the
      // last one's time for the length, so their times must rise.
      track.steps.push_back(std::move(step));
      continue;
    }
    const std::vector<Json> numbers = NumbersOf(value);
    if (numbers.size() != count) value.Fail("expected " + std::to_string(count) + " numbers as in the first key");
    for (size_t i = 0; i < count; ++i) {
      // Copying the key keeps its time and whatever follows the value. The keys [0, [1, 2]] and
      // [1, [3, 4]] become the channels [0, 1], [1, 3] and [0, 2], [1, 4].
      Json channelKey = key;
      channelKey.Items()[1] = numbers[i];
      channels[i].Add(std::move(channelKey));
    }
  }
  for (const Json& channel : channels) FieldTypeOf<Curve>().read(&track.curves.emplace_back(), channel, reader);
}

AnimationClip::TimedCall ReadCall(const Json& json) {
  CheckKeys(json, {"time", "call", "argument"});
  AnimationClip::TimedCall call;
  call.time = json.At("time").Float();
  call.operation = json.At("call").Text();
  // "Door/Hinge:Sound.Play" gives the operation "Play", the component "Sound" and the path
  // "Door/Hinge". Without a dot, the component and path stay empty, and Invoke offers the
  // operation to the components of the top object.
  if (const size_t dot = call.operation.rfind('.'); dot != std::string::npos) {
    call.component = call.operation.substr(0, dot);
    call.operation.erase(0, dot + 1);
    if (const size_t colon = call.component.rfind(':'); colon != std::string::npos) {
      call.path = call.component.substr(0, colon);
      call.component.erase(0, colon + 1);
    }
  }
  if (const Json* argument = json.Find("argument")) call.argument = *argument;
  return call;
}

}  // namespace

std::shared_ptr<AnimationClip> ReadClip(const Json& document, const TemplateSources& sources) {
  CheckKeys(document, {"class", "length", "loop", "tracks", "calls"});
  AssetFieldReader reader(sources);
  auto clip = std::make_shared<AnimationClip>();
  if (const Json* tracks = document.Find("tracks")) {
    for (const Json::Member& member : tracks->Members()) {
      AnimationClip::Track& track = clip->tracks.emplace_back();
      ReadName(member, track);
      ReadKeys(member.value, track, reader);
      for (const Curve& curve : track.curves) clip->length = std::max(clip->length, curve.Length());
      if (!track.steps.empty()) clip->length = std::max(clip->length, track.steps.back().time);
    }
  }
  if (const Json* calls = document.Find("calls"))
    for (const Json& call : calls->Items()) clip->calls.push_back(ReadCall(call));
  // Stable, so calls at the same time run in the order of the document. The next line also needs
  // the latest call at the back.
  std::ranges::stable_sort(clip->calls, {}, &AnimationClip::TimedCall::time);
  if (!clip->calls.empty()) clip->length = std::max(clip->length, clip->calls.back().time);
  // Read last so that a given length replaces the computed one, even with a shorter one. With
  // length 1, a call at 1.5 is then moved to the end of the round by ClipBinding::Call.
  clip->length = ReadField(document.Find("length"), clip->length, reader);
  clip->loop = ReadField(document.Find("loop"), false, reader);
  return clip;
}

// --- state machines

namespace {

using Controller = AnimatorController;

// Serves one document: made is filled on the way and handed out, so a second Read would add to the
// same controller.
class ControllerReader {
 public:
  ControllerReader(const TemplateSources& sources) : sources(sources), reader(sources) {}

  std::shared_ptr<Controller> Read(const Json& document) {
    CheckKeys(document, {"class", "parameters", "layers"});
    if (const Json* parameters = document.Find("parameters"))
      for (const Json::Member& member : parameters->Members()) made->parameters.push_back(ReadParameter(member));
    for (const Json& layer : document.At("layers").Items()) ReadLayer(layer, made->layers.emplace_back());
    return made;
  }

 private:
  static Controller::Parameter ReadParameter(const Json::Member& member) {
    const Json& value = member.value;
    if (value.IsBool()) return {member.key, Controller::Kind::Bool, value.Bool() ? 1.0f : 0.0f};
    if (value.IsNumber()) {
      // The spelling decides the kind: 3 is an Int, while 3.0 and 3e0 are Floats.
      const bool isFloat = value.Number().find_first_of(".eE") != std::string::npos;
      return {member.key, isFloat ? Controller::Kind::Float : Controller::Kind::Int, value.Float()};
    }
    if (value.Text() != "Trigger") value.Fail("expected \"Trigger\", true, false or a number");
    return {member.key, Controller::Kind::Trigger, 0};
  }

  // The place is only where a failure is reported; the result is an index into the parameters,
  // whose order must therefore not change afterwards.
  size_t FindParameter(const Json& place, std::string_view name) const {
    const auto found = std::ranges::find(made->parameters, AnimatorId(name), &Controller::Parameter::name);
    if (found == made->parameters.end()) place.Fail("there is no parameter \"" + std::string(name) + '"');
    return static_cast<size_t>(found - made->parameters.begin());
  }

  static size_t FindState(const Json& name, const Controller::Layer& layer) {
    const auto found = std::ranges::find(layer.states, AnimatorId(name.Text()), &Controller::State::name);
    if (found == layer.states.end()) name.Fail("there is no state \"" + name.Text() + "\" in this layer");
    return static_cast<size_t>(found - layer.states.begin());
  }

  void ReadLayer(const Json& json, Controller::Layer& layer) {
    CheckKeys(json, {"name", "start", "states", "transitions"});
    layer.name = ReadField<std::string>(json.Find("name"), "Base", reader);
    if (json.At("states").Members().empty()) json.At("states").Fail("a layer needs a state");
    // Every state is read before the start and the transitions, so these may name states in
    // whatever order they are written.
    for (const Json::Member& member : json.At("states").Members()) {
      Controller::State& state = layer.states.emplace_back();
      state.name = member.key;
      ReadState(member.value, state);
    }
    if (const Json* start = json.Find("start")) layer.start = FindState(*start, layer);
    if (const Json* transitions = json.Find("transitions"))
      for (const Json& transition : transitions->Items())
        layer.transitions.push_back(ReadTransition(transition, layer));
  }

  void ReadState(const Json& json, Controller::State& state) {
    CheckKeys(json, {"clip", "length", "loop", "speed", "tag", "behaviours"});
    state.tag = ReadField(json.Find("tag"), state.tag, reader);
    const Json* const clip = json.Find("clip");
    // An object is a clip written in place; anything else goes through the reader as a reference.
    // The clip must be known before the next two lines, which take their defaults from it.
    state.clip = clip && clip->IsObject() ? ReadClip(*clip, sources) : ReadField(clip, state.clip, reader);
    state.length = ReadField(json.Find("length"), state.clip ? state.clip->length : 0, reader);
    state.loop = ReadField(json.Find("loop"), state.clip && state.clip->loop, reader);
    if (const Json* speed = json.Find("speed")) {
      // A text names the parameter that gives the speed, a number is the speed itself.
      if (speed->IsText()) {
        state.speedParameter = FindParameter(*speed, speed->Text());
      } else {
        state.speed = speed->Float();
      }
    }
    const Json* behaviours = json.Find("behaviours");
    if (!behaviours) return;
    for (const Json& item : behaviours->Items()) {
      const ClassInfo* type = sources.classes.Find(item.At("class").Text());
      if (!type) item.At("class").Fail("there is no class \"" + item.At("class").Text() + '"');
      const std::shared_ptr<Described> object = type->make();
      const auto behaviour = std::dynamic_pointer_cast<StateBehaviour>(object);
      if (!behaviour) item.At("class").Fail(item.At("class").Text() + " is not a state behaviour");
      // "class" only chose the type and is not one of its fields, so it is taken out of a copy
      // before the layout reads the rest.
      Json fields = item;
      fields.Remove("class");
      type->layout().Read(object.get(), fields, reader);
      state.behaviours.push_back({type, behaviour});
    }
  }

  Controller::Transition ReadTransition(const Json& json, const Controller::Layer& layer) {
    CheckKeys(json, {"from", "to", "when", "exitTime", "duration"});
    Controller::Transition transition;
    if (const Json* from = json.Find("from")) transition.from = FindState(*from, layer);
    transition.to = FindState(json.At("to"), layer);
    if (const Json* when = json.Find("when"))
      for (const Json& condition : when->Items()) transition.when.push_back(ReadCondition(condition));
    if (transition.when.empty() && !transition.from) json.Fail("a transition from every state needs a condition");
    // The default depends on the conditions, so they are read first: 1 without any, 0 with at
    // least one.
    transition.exitTime = ReadField(json.Find("exitTime"), transition.when.empty() ? 1.0f : 0.0f, reader);
    transition.duration = ReadField(json.Find("duration"), 0.0f, reader);
    return transition;
  }

  // "Open", "!Visible" or "Count > 3".
  Controller::Condition ReadCondition(const Json& json) const {
    using Test = Controller::Condition::Test;
    const std::string& text = json.Text();
    // The spaces belong to the sign. "Count > 3" gives Greater, the index of "Count" and 3,
    // whereas "Count>3" matches no sign and is looked up whole as a parameter name.
    for (const auto& [sign, test] :
         {std::pair(" > ", Test::Greater), {" < ", Test::Less}, {" == ", Test::Equal}, {" != ", Test::NotEqual}}) {
      const size_t at = text.find(sign);
      if (at == text.npos) continue;
      const std::string number = text.substr(at + std::string_view(sign).size());
      char* end = nullptr;
      const float value = std::strtof(number.c_str(), &end);
      // A rest after the number, as in "3x", is refused. Empty text needs its own test because
      // parsing it also stops at the terminator.
      if (number.empty() || *end) json.Fail("expected a number after" + std::string(sign));
      return {test, FindParameter(json, text.substr(0, at)), value};
    }
    const bool isNot = text.starts_with('!');
    return {isNot ? Test::IsNotSet : Test::IsSet, FindParameter(json, std::string_view(text).substr(isNot ? 1 : 0)), 0};
  }

  const TemplateSources& sources;
  AssetFieldReader reader;
  std::shared_ptr<Controller> made = std::make_shared<Controller>();
};

}  // namespace

std::shared_ptr<AnimatorController> ReadController(const Json& document, const TemplateSources& sources) {
  return ControllerReader(sources).Read(document);
}

void AddAnimatorLoaders(Assets& assets) {
  assets.RegisterLoader("AnimationClip", [](const AssetFile& file) -> std::vector<std::shared_ptr<Asset>> {
    return {ReadClip(*file.document, file.sources)};
  });
  assets.RegisterLoader("AnimatorController", [](const AssetFile& file) -> std::vector<std::shared_ptr<Asset>> {
    return {ReadController(*file.document, file.sources)};
  });
}

}  // namespace lumora
