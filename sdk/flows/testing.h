#pragma once
#include <string>
#include <vector>

#include "backend/local/content_store.h"
#include "sdk/content/formulas/testing.h"
#include "sdk/core/settings/settings.h"

namespace lumora {

// For tests: the document of a flow, made by hand. Nodes are numbered as they are added, from 0, which is the start and
// leads to 1; each leads to the next unless it says otherwise. Formulas are operands of formula_json.
//
//   TestFlow(7).Declare("coins", "tel", 0).Until(Member("$flow.ready")).Set("$flow.coins", Literal(5)).End()
class TestFlow {
 public:
  static constexpr int Next = -1;
  struct Assignment {
    std::string variable, formula;
  };
  struct Decision {
    std::string formula;
    int output;
  };
  struct Listener {
    int event;
    std::string formula = formula_json::Literal(true);
    std::vector<Assignment> assignments{};
  };

  explicit TestFlow(int64_t id = 7, int version = 1) {
    document = Json::Parse(R"({"minVersion": "", "name": "Test", "updatedAt": "2026-01-01T00:00:00.000Z", "tags": [],
      "maxCycleTransitions": 100, "variables": [], "segment": null, "version": 0, "id": 0, "nodes": {},
      "sticky": false, "formulas": {}})");
    With("id", id).With("version", version).For(formula_json::Literal(true));
    Node("Start", Json::Object({{"output", 1}}));
  }
  Json document;

  TestFlow& With(const char* key, Json value) { return document[key] = std::move(value), *this; }
  TestFlow& For(const std::string& segment) { return With("segment", Json::Parse(formula_json::FormulaJson(segment))); }
  TestFlow& Declare(const char* name, const char* kind, Json value) {
    Json entry = Json::Object({{"default", value}, {"name", name}});
    if (value.IsText() && kind == std::string("tes")) entry["options"] = Json::List();
    return document["variables"].Add(Json::Object({{kind, entry}})), *this;
  }

  TestFlow& End() { return Node("End", Json::Object()); }
  TestFlow& Wait(int64_t seconds, int output = Next) {
    return Node("ActionWait", Json::Object({{"waitSeconds", seconds}, {"output", Leads(output)}}));
  }
  TestFlow& Set(const std::string& variable, const std::string& formula, int output = Next) {
    return SetAll({{variable, formula}}, output);
  }
  TestFlow& SetAll(const std::vector<Assignment>& all, int output = Next) {
    return Node("ActionTransform", Json::Object({{"transformations", Actions(all)}, {"output", Leads(output)}}));
  }
  TestFlow& Until(const std::string& formula, const std::vector<Decision>& decisions = {}, int output = Next) {
    return Filter("FilterFormula", {"filter", Add(formula)}, decisions, output);
  }
  TestFlow& Rest() { return Until(formula_json::Literal(false)); }
  TestFlow& On(const std::vector<Listener>& listeners, const std::vector<Decision>& decisions = {}, int output = Next) {
    Json events = Json::List();
    for (const Listener& one : listeners)
      events.Add(Json::Object(
          {{"filter", Add(one.formula)}, {"transformations", Actions(one.assignments)}, {"eventID", one.event}}));
    return Filter("FilterEvent", {"events", events}, decisions, output);
  }
  TestFlow& Node(const char* kind, Json members) {
    const int id = Leads(Next) - 1;
    members["id"] = id;
    members["name"] = kind;
    return document["nodes"][std::to_string(id)] = Json::Object({{kind, members}}), *this;
  }

  void Ship(General::Settings& settings) const {
    std::erase_if(settings.Flows.BundledFlows, [&](const BundledFlow& old) { return old.Id == Id(); });
    settings.Flows.BundledFlows.push_back({Id(), Version(), document, document.At("sticky").Bool()});
  }
  // Their bundles, and a list of just these.
  static void Publish(const ContentStore& store, const std::vector<TestFlow>& flows) {
    std::vector<Json> entries;
    for (const TestFlow& flow : flows) {
      store.PutBundle(ContentStore::Flows, flow.Id(), flow.Version(), {flow.document.Write()});
      Json& entry = entries.emplace_back(Json::Object({{"updatedAt", "2026-01-01T00:00:00.000Z"}}));
      for (const char* key : {"name", "tags", "version", "id"}) entry[key] = flow.document.At(key);
    }
    store.Promote(ContentStore::Flows, entries);
  }

 private:
  int64_t Id() const { return document.At("id").Int64(); }
  uint32_t Version() const { return document.At("version").Int(); }
  int Leads(int output) const { return output == Next ? document.At("nodes").Members().size() + 1 : output; }
  int Add(const std::string& formula) {
    const int id = document.At("formulas").Members().size();
    document["formulas"][std::to_string(id)] = Json::Parse(formula_json::FormulaJson(formula));
    return id;
  }
  Json Actions(const std::vector<Assignment>& all) {
    Json actions = Json::List();
    for (const Assignment& one : all)
      actions.Add(Json::Object({{"formula", Add(one.formula)}, {"variable", one.variable}}));
    return actions;
  }
  TestFlow& Filter(const char* kind, Json::Member own, const std::vector<Decision>& all, int output) {
    Json decisions = Json::List();
    for (const Decision& one : all)
      decisions.Add(Json::Object({{"formula", Add(one.formula)}, {"output", one.output}}));
    return Node(kind, Json::Object({own, {"decisions", decisions}, {"default", Leads(output)}}));
  }
};

}  // namespace lumora
