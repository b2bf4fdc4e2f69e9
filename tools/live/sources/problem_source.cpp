// A prediction problem: what the server is told of a player, and what it may choose for them.
#include "sdk/core/util/hashing.h"
#include "tools/live/sources/formula_text.h"
#include "tools/live/sources/reading.h"
#include "tools/live/sources/sources.h"

namespace lumora::live {
namespace {

// With what is sent when nothing is known.
Json InputField(const Json& name, const Kinds& kinds, const std::string& what) {
  // Fails at the name if kinds does not have it, so a slip is reported where it was written.
  const VariableType kind = Known(kinds, name, what);
  // Indexed by the number of the VariableType, so the entries must stand in the order of that
  // enum, as must the codes in ValueOfKind. A whole number gives {"iol": {"default": 0}} as its
  // options.
  const Json::Member defaults[] = {
      {"iol", 0}, {"iod", 0.0}, {"ios", ""}, {"iob", false}, {"iodt", "1970-01-01T00:00:00.000Z"}};
  const auto& [tag, value] = defaults[static_cast<int>(kind)];
  return Json::Object(
      {{"options", Tagged(tag, Tagged("default", value))}, {"name", name.Text()}, {"dataType", DataTypeText(kind)}});
}

Json InputFields(const std::vector<Json>& names, const Kinds& kinds, const std::string& what) {
  Json fields = Json::List();
  for (const Json& name : names) fields.Add(InputField(name, kinds, what));
  return fields;
}

// {"from": 5, "to": 9}, or a list of options. `like` is a value of their kind.
Json OutputValues(const Json& source, const Json& like, ValueReader& values) {
  // Each option or limit is read as a value of the kind of `like`, then stripped to its bare
  // content under "val".
  const auto read = [&](const Json& value) { return Tagged("val", ValOf(values.Read(value, &like))); };
  if (source.IsList()) {
    static const OrderedMap<std::string, const char*> tags{{"nbo", "coob"},  {"nin", "cooi"}, {"nlo", "cool"},
                                                           {"ndb", "cood"},  {"nst", "coos"}, {"ndt", "coodt"},
                                                           {"nit", "cooit"}, {"npk", "coopa"}};
    const auto* const tag = tags.Find(CodeOf(like));
    if (!tag) source.Fail("a value of this kind cannot be predicted");
    if (source.Items().empty()) source.Fail("expected at least one option");
    Json options = Json::List();
    for (const Json& option : source.Items()) options.Add(read(option));
    // Options of a Boolean are read like the others, but not sent: their tag gets an empty object.
    return Tagged("cooptions", Tagged(*tag, CodeOf(like) == "nbo" ? Json::Object() : Tagged("options", options)));
  }
  // A range exists for just these three codes; the other kinds in the table above can only be
  // listed.
  static const OrderedMap<std::string, const char*> tags{{"nin", "corin"}, {"nlo", "corlo"}, {"ndb", "cordo"}};
  const auto* const tag = tags.Find(CodeOf(like));
  if (!tag) source.Fail("only numbers have a range: list the options");
  AllowOnly(source, {"from", "to"});
  const Json from = read(source.At("from")), to = read(source.At("to"));
  // Equal ends pass, so {"from": 5, "to": 5} is a range of one value, while {"from": 9, "to": 5}
  // is refused at its "to".
  if (to.At("val").Double() < from.At("val").Double()) source.At("to").Fail("the range ends before it starts");
  return Tagged("corange", Tagged(*tag, Json::Object({{"end", to}, {"start", from}})));
}

// An empty value that only carries a code, to serve as `like` for traits and flow variables, which
// have no node in the configuration to take the kind from.
Json ValueOfKind(VariableType kind) {
  constexpr const char* codes[] = {"nlo", "ndb", "nst", "nbo", "ndt"};
  return NodeVar(codes[static_cast<int>(kind)], {});
}

}  // namespace

// Checks the problem against its flow and the vocabulary, then builds the document from inputs,
// outputs, learning and general data. The flow's variables must be in flowVariables by now; Add
// reads the flows before the problems.
Document Sources::ReadProblem(const std::string& name, const Json& source) {
  AllowOnly(source, {"about", "flow", "exposure", "who", "inputs", "outputs", "learn"});
  const Vocabulary& vocabulary = values.vocabulary;
  const Json& flowName = source.At("flow");
  const Json flow = values.FlowId(flowName);
  const Kinds& variables = Known(flowVariables, flowName, "flow");
  // Complains at the flow's name, since it is the flow that lacks the variable or has it in
  // another kind.
  const auto require = [&](const char* variable, VariableType kind) {
    if (!variables.Find(variable) || *variables.Find(variable) != kind)
      flowName.Fail("the flow needs " + KindText(kind) + " as its variable " + Quoted(variable));
  };
  for (const char* variable : {"predict", "active", "failure"}) require(variable, VariableType::Boolean);

  // Shared by the inputs and by custom learning, which name traits and flow variables in the same
  // form. The list of flows stays empty if no variable is wanted, and otherwise has one entry, for
  // the problem's own flow.
  const auto traitsAndFlow = [&](const Json& wanted) {
    Json traits = InputFields(ItemsAt(wanted, "traits"), vocabulary.traits, "trait"), flows = Json::List();
    for (Json& trait : traits.Items()) trait["hash"] = "";
    if (const auto& names = ItemsAt(wanted, "flow"); !names.empty())
      flows.Add(Json::Object({{"flowId", flow}, {"hash", ""}, {"fields", InputFields(names, variables, "variable")}}));
    return Json::Object({{"flow", flows}, {"traits", traits}});
  };
  AllowOnly(source.At("inputs"), {"traits", "flow", "events"});
  Json inputs = traitsAndFlow(source.At("inputs"));
  // eventInputs refers into inputs, so nothing else is added to inputs until the loop is through.
  Json& eventInputs = inputs["events"] = Json::List();
  for (const auto& [eventName, names] : MembersAt(source.At("inputs"), "events")) {
    const auto* const event = vocabulary.events.Find(eventName);
    if (!event) names.Fail("there is no analytics event " + Quoted(eventName));
    eventInputs.Add(Json::Object(
        {{"hash", ""}, {"event", event->id}, {"fields", InputFields(names.Items(), event->fields, "field")}}));
  }

  Json outputs = Json::List();
  for (const auto& [target, range] : source.At("outputs").Members()) {
    // Drops the part before the first dot: "$config.shop.price" becomes the path "shop.price" and
    // "$flow.tries" the variable "tries". Traits are looked up by the whole target, as the part
    // before their dot belongs to the name.
    const std::string entry = target.substr(target.find('.') + 1);
    const SourceTree* const node = target.starts_with("$config.") ? config.Find(entry) : nullptr;
    const bool isOfFlow = target.starts_with("$flow.");
    const VariableType* const kind = isOfFlow ? variables.Find(entry) : vocabulary.traits.Find(target);
    // A node without a value is a group, which has no kind and cannot be predicted.
    if (!kind && (!node || node->value.IsNull())) range.Fail("there is no value " + Quoted(target));
    // For a node of the configuration its present value sets the kind; otherwise an empty value of
    // the variable's kind does.
    Json output = Tagged("values", OutputValues(range, node ? node->value : ValueOfKind(*kind), values));
    output[node ? "path" : "name"] = node || isOfFlow ? entry : target;
    if (isOfFlow) output["flow"] = flow;
    outputs.Add(Tagged(node ? "config" : isOfFlow ? "flow" : "trait", output));
  }

  Json learning = Tagged("NoLearning", Json::Object());
  if (const Json* learn = source.Find("learn")) {
    // Any "learn" asks for a fourth Boolean in the flow, on top of the three above. A "score" also
    // needs a Double variable and excludes "traits" and "flow".
    require("learn", VariableType::Boolean);
    if (const Json* score = learn->Find("score")) {
      AllowOnly(*learn, {"score"});
      require("score", VariableType::Double);
      learning = Tagged("AuguryReinforced",
                        Json::Object({{"end", score->At("to").Double()}, {"start", score->At("from").Double()}}));
    } else {
      AllowOnly(*learn, {"score", "traits", "flow"});
      learning = Tagged("AuguryCustomLearning", traitsAndFlow(*learn));
    }
  }

  // Without "exposure" the share is 1, which is everyone who meets the "who".
  const Json general = Json::Object({{"desc", TextAt(source, "about", "")},
                                     {"name", name},
                                     {"tags", Json::List()},
                                     {"exposure", ShareAt(source, "exposure", 1)},
                                     {"target", ConditionAt(source, "who", {vocabulary.traits})}});
  // Made from the first 32 of the digest's 64 hex digits, so the same name gives the same id on
  // every machine, and a renamed problem gets a new one.
  const Guid id = Guid::Parse(SHA256Digest::Get(name).substr(0, 32)).value();
  return {name, IdOf(name),
          Json::Object({{"learn", learning},
                        {"outputs", Tagged("outputs", outputs)},
                        {"id", "AuguryInternalID#" + vocabulary.app.Text() + ':' + id.Text()},
                        {"inputs", inputs},
                        {"general", general},
                        {"flow", flow}})};
}

}  // namespace lumora::live
