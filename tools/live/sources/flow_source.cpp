// A flow's nodes have names and hold their formulas; in the backend's form both go by number.
#include "tools/live/sources/formula_text.h"
#include "tools/live/sources/reading.h"
#include "tools/live/sources/sources.h"

namespace lumora::live {
namespace {

constexpr int StartNodeId = 0, EndNodeId = 1;

// Does its work in the constructor and leaves the results in nodes and formulas. A first pass
// numbers the names, so that the second can resolve ways to nodes that stand further down.
class FlowGraph {
 public:
  FlowGraph(const Json& source, const FormulaScope& scope, const Vocabulary& vocabulary)
      : scope(scope), vocabulary(vocabulary) {
    ids["end"] = EndNodeId;
    int last = EndNodeId;
    // Numbers go on from the end's 1 in the order of the source, so the first node gets 2 and the
    // next 3.
    for (const auto& [name, node] : source.At("nodes").Members()) {
      if (name == "end") node.Fail("every flow has a node \"end\" by itself");
      ids[name] = ++last;
    }
    Put(StartNodeId, "start", "Start", Tagged("output", Way(source.At("start"))));
    Put(EndNodeId, "end", "End", Json::Object());
    for (const auto& [name, node] : source.At("nodes").Members()) Add(name, node);
  }

  Json nodes = Json::Object(), formulas = Json::Object();

 private:
  void Add(const std::string& name, const Json& node) {
    // Each node needs a "then", also one with branches, where it becomes the default.
    const int id = ids[name], next = Way(node.At("then"));
    // The first of "wait", "set" and "on" that is present decides the kind, and AllowOnly then
    // refuses the keys of the others. A node with none of them filters by a formula, which is true
    // if "until" is left out.
    if (const Json* wait = node.Find("wait")) {
      AllowOnly(node, {"wait", "then"});
      Put(id, name, "ActionWait", Json::Object({{"waitSeconds", SecondsOf(*wait)}, {"output", next}}));
    } else if (node.Find("set")) {
      AllowOnly(node, {"set", "then"});
      Put(id, name, "ActionTransform", Json::Object({{"transformations", Changes(node, scope)}, {"output", next}}));
    } else if (const Json* events = node.Find("on")) {
      AllowOnly(node, {"on", "branches", "then"});
      Json filters = Json::List();
      for (const Json& filter : events->Items()) filters.Add(EventFilter(filter));
      Put(id, name, "FilterEvent",
          Json::Object({{"decisions", Decisions(node)}, {"default", next}, {"events", filters}}));
    } else {
      AllowOnly(node, {"until", "branches", "then", "wait", "set", "on"});
      const int filter = Keep(ConditionAt(node, "until", scope));
      Put(id, name, "FilterFormula",
          Json::Object({{"decisions", Decisions(node)}, {"filter", filter}, {"default", next}}));
    }
  }

  Json EventFilter(const Json& filter) {
    AllowOnly(filter, {"event", "if", "set"});
    const auto& event = Known(vocabulary.events, filter.At("event"), "analytics event");
    // Only this filter's "if" and "set" can read $event. The branches of the same node are
    // compiled with the plain scope, which has no event.
    FormulaScope withEvent = scope;
    withEvent.event = &event.fields;
    const int condition = Keep(ConditionAt(filter, "if", withEvent));
    return Json::Object(
        {{"filter", condition}, {"transformations", Changes(filter, withEvent)}, {"eventID", event.id}});
  }

  // Formulas are read in the scope that is passed in, but what they set is looked up among the
  // flow's variables and the traits.
  Json Changes(const Json& owner, const FormulaScope& reading) {
    Json changes = Json::List();
    for (const auto& [variable, formula] : MembersAt(owner, "set")) {
      const bool isOwn = variable.starts_with("$flow.");
      // Without the 6 characters of "$flow." the name is as the variables know it: n for $flow.n.
      // The formula has to give exactly this kind, so a Double variable takes 1.0 and refuses 1.
      const VariableType* const kind = isOwn ? scope.flow->Find(variable.substr(6)) : scope.traits.Find(variable);
      if (!kind) formula.Fail("there is no " + std::string(isOwn ? "variable " : "trait ") + Quoted(variable));
      changes.Add(Json::Object({{"formula", Keep(CompileFormula(formula, reading, *kind))}, {"variable", variable}}));
    }
    return changes;
  }

  Json Decisions(const Json& node) {
    Json decisions = Json::List();
    for (const Json& branch : ItemsAt(node, "branches")) {
      AllowOnly(branch, {"if", "then"});
      const int formula = Keep(CompileFormula(branch.At("if"), scope));
      decisions.Add(Json::Object({{"formula", formula}, {"output", Way(branch.At("then"))}}));
    }
    return decisions;
  }

  int Way(const Json& name) const { return Known(ids, name, "node"); }

  // Counts from 0 through the whole flow, not for each node. Since no formula is ever removed, the
  // present size is a free number.
  int Keep(Json formula) {
    const int id = formulas.Members().size();
    formulas[std::to_string(id)] = std::move(formula);
    return id;
  }

  void Put(int id, const std::string& name, const char* kind, Json node) {
    node["name"] = name;
    node["id"] = id;
    nodes[std::to_string(id)] = Tagged(kind, std::move(node));
  }

  // Both are borrowed, so the scope and the vocabulary have to outlive the graph.
  const FormulaScope& scope;
  const Vocabulary& vocabulary;
  OrderedMap<std::string, int> ids;
};

}  // namespace

// The variables come first, as their kinds go into the scope with which the graph compiles its
// formulas. The configuration has to be read before a flow, since $config paths are looked up in
// its tree.
Document Sources::ReadFlow(const std::string& name, const Json& source) {
  AllowOnly(source, {"about", "sticky", "minVersion", "who", "variables", "start", "nodes"});
  Kinds kinds;
  Json variables = Json::List();
  for (const auto& [variable, first] : MembersAt(source, "variables")) {
    static const OrderedMap<std::string, const char*> entries{{"nbo", "teb"}, {"nin", "tei"}, {"nlo", "tel"},
                                                              {"ndb", "ted"}, {"nst", "tes"}, {"ndt", "tedt"}};
    const Json value = values.Read(first);
    const auto* const tag = entries.Find(CodeOf(value));
    if (!tag || variable.find('.') != variable.npos)
      first.Fail("a variable holds a Boolean, a number, a text or a date, and has no dot in its name");
    Json entry = Json::Object({{"default", ValOf(value)}, {"name", variable}});
    if (CodeOf(value) == "nst") entry["options"] = Json::List();
    variables.Add(Tagged(*tag, entry));
    // A code that is added to entries also needs a kind in formulas, as the result is followed
    // without a check.
    kinds[variable] = *KindInFormulas(value);
  }

  // A path that is absent, or whose node holds null, gives no kind, and the parser then refuses
  // the formula.
  const auto kindInConfig = [this](std::string_view path) {
    const SourceTree* const node = config.Find(path);
    return node && !node->value.IsNull() ? KindInFormulas(node->value) : std::nullopt;
  };
  const FormulaScope scope{values.vocabulary.traits, &kinds, nullptr, kindInConfig};
  const FlowGraph graph(source, scope, values.vocabulary);
  flowVariables[name] = kinds;

  constexpr int StepsInOneFrame = 1000;
  const int32_t id = IdOf(name);
  // The condition under "who" is compiled with the traits alone, so it can read neither $flow nor
  // $config.
  return {name, id,
          Json::Object({{"minVersion", MinVersionOf(source)},
                        {"desc", TextAt(source, "about", "")},
                        {"name", name},
                        {"tags", Json::List()},
                        {"maxCycleTransitions", StepsInOneFrame},
                        {"variables", variables},
                        {"segment", ConditionAt(source, "who", {values.vocabulary.traits})},
                        {"id", id},
                        {"nodes", graph.nodes},
                        {"sticky", FlagAt(source, "sticky")},
                        {"formulas", graph.formulas}}),
          Tagged("id", id)};
}

}  // namespace lumora::live
