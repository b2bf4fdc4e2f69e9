/*
 * Checks a ConfigTree through the groups that it hands out: which layer answers a path, which
 * segment of a mutation is in force, how numbers convert, how groups fill objects, and what can
 * still be read once the SDK has ended. The fixture builds one tree over two layers held in
 * memory. Each test takes in a document written as JSON, then sets values in the layers and reads
 * again. A group reads through to its tree, so one taken before such a change still sees it.
 */
#include "sdk/content/config/config_tree.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/log_recorder.h"
#include "sdk/content/config/qv_config_group.h"
#include "sdk/content/config/testing.h"
#include "sdk/content/formulas/formula_calculator.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::ThrowsMessage;

// Plays the experiments or the predictions from a plain map. The identifier of the asking tree is
// ignored, so both overloads find the same node.
struct FixedLayer : IExperimentsTree, IAuguryTree {
  const RuntimeConfigNode* TryGetNode(std::string_view path, const TreeIdentifier&) const override {
    return nodes.Find(path);
  }
  const RuntimeConfigNode* TryGetNode(std::string_view path) const override { return nodes.Find(path); }
  void Set(const std::string& path, RuntimeConfigValue value) {
    nodes.Add(path, {std::string(PathToName(path)), nullptr, std::move(value)});
  }
  NodeMap nodes;
};

// Builds the JSON of a formula that is just one constant: true gives an "lb" operand, and 5 gives
// an "li" operand, which makes a condition that is no Boolean.
Json LiteralFormula(const Json& value) {
  const Json operand = Json::Object({{value.IsBool() ? "lb" : "li", Json::Object({{"value", value}})}});
  return Json::Object({{"raw", value.Write()}, {"expression", operand}});
}

class MergedTree : public testing::Test {
 protected:
  // The device has to start first, since the tree is built on the runtime that it lends. The tree
  // holds the two layers by pointer, which is why they are members of the fixture too.
  MergedTree() {
    phone.Start();
    tree = std::make_shared<ConfigTree>(phone.Use(), &experiments, &predictions);
  }
  // Replaces the document but not the tree, so a second call changes what groups of the first one
  // read.
  QVConfigGroup Take(const char* plain, std::vector<Json> mutations = {}) {
    tree->SetupTree(ConfigOf(Json::Parse(plain), 1, Json::List(std::move(mutations))));
    return tree->GetRootGroup();
  }

  log::Recorder quiet;
  log::Errors errors;
  TestDevice phone;
  FixedLayer experiments, predictions;
  std::shared_ptr<ConfigTree> tree;
};

TEST_F(MergedTree, TheFirstLayerThatAnswersDecides) {
  const auto mutation = [](const char* id, const char* values) {
    return ConfigMutation(id, "g", LiteralFormula(true), Json::Parse(values));
  };
  // Both mutations cover "g" and both set "c", which shows that the earlier one wins.
  const QVConfigGroup group =
      Take(R"({"g": {"a": 0, "b": 0, "c": 0, "d": 0, "hidden": 0}})",
           {mutation("first", R"({"a": 1, "b": 1, "c": 1, "hidden": 1})"), mutation("second", R"({"c": 9})")})
          .GetNode("g");
  EXPECT_EQ(group.GetInt("c"), 0) << "no segment is in force at first";
  EXPECT_TRUE(tree->RecalculateMutations());
  EXPECT_FALSE(tree->RecalculateMutations());
  experiments.Set("g.a", 3);
  predictions.Set("g.a", 2);
  predictions.Set("g.b", 2);
  predictions.Set("g.hidden", RuntimeConfigEmptyNode());

  // For "a" the experiment's 3 beats 2 and 1, for "b" the prediction's 2 beats 1, "c" comes from
  // the first mutation, and only the document has "d". The empty node takes "hidden" out of the
  // listing, though the document and a mutation have it.
  EXPECT_EQ(group.ToJson().Write(), R"({"a":3,"b":2,"c":1,"d":0})");
  EXPECT_EQ(group.Variables().size(), 4u);
  EXPECT_EQ(std::get<MutationSource>(*group.GetVariable("c")->Source).MutationId, "first");
  EXPECT_THAT([&] { group.GetInt("hidden"); },
              ThrowsMessage<QVNotFoundValueException>("Value \"g.hidden\" not found."));
}

TEST_F(MergedTree, OneSegmentOfAMutationIsInForce) {
  // Ends up with four segments: one that is false, then "no Boolean", "holds" and "later". Each
  // added one answers "a" with its own id, so the value read names the segment in force.
  Json mutation = ConfigMutation("m", "a", LiteralFormula(false), Json::Object({{"", 1}}));
  for (const auto& [id, condition] : {std::pair<const char*, Json>{"no Boolean", 5}, {"holds", true}, {"later", true}})
    mutation["segments"].Add(
        ConfigMutation(id, "a", LiteralFormula(condition), Json::Object({{"", id}})).At("segments").Items()[0]);
  Take(R"({"a": "raw"})", {mutation});
  tree->Mutations().ForceActivate("m", "later");
  EXPECT_EQ(tree->GetString("a"), "later");
  // Recalculation overrides the forced choice: "holds" comes earlier and is true, so "later" is
  // switched off again.
  EXPECT_TRUE(tree->RecalculateMutations());
  EXPECT_EQ(tree->GetString("a"), "holds");
  EXPECT_EQ(tree->Mutations().ActiveMutations().at(0).SegmentId, "holds");
  EXPECT_FALSE(tree->Mutations().Mutations()[0].Segments[3].IsActive);
  EXPECT_EQ(errors.size(), 1u) << "of the condition that is no Boolean";
}

TEST_F(MergedTree, NumbersStandInForEachOther) {
  const QVConfigGroup root =
      Take(R"({"int": 7, "long": {"nlo": 4294967301}, "cut": -2.9, "huge": 1e300, "text": "7"})");
  experiments.Set("nan", std::numeric_limits<double>::quiet_NaN());
  // 4294967301 is 2^32 + 5, so as an int it wraps to 5. The fraction of -2.9 is dropped towards
  // zero, 1e300 stops at each type's maximum, and NaN becomes 0.
  const std::tuple<const char*, int32_t, int64_t> cases[] = {
      {"int", 7, 7}, {"long", 5, 4294967301}, {"cut", -2, -2}, {"huge", INT32_MAX, INT64_MAX}, {"nan", 0, 0}};
  for (const auto& [path, asInt, asLong] : cases) {
    EXPECT_EQ(root.GetInt(path), asInt) << path;
    EXPECT_EQ(root.GetLong(path), asLong) << path;
  }
  EXPECT_EQ(root.GetDouble("int"), 7.0);
  // Only numbers convert: text that looks like one is not parsed.
  EXPECT_EQ(root.TryGetDouble("text"), std::nullopt);
  EXPECT_THAT([&] { root.GetBool("int"); }, ThrowsMessage<QVWrongTypeException>(
                                                "Value \"int\" isn't type RuntimeConfigBool (but RuntimeConfigInt)."));
  EXPECT_THROW(root.GetNode("int"), QVWrongTypeException);
}

struct FilledOffer {
  int moves = 1;
  Guid ladder;
  DateTime until;
  std::vector<std::string> names;
  void Describe(Fields& fields) {
    // The document below spells this key "moves", and the field is expected to be filled all the
    // same.
    fields("Moves", moves);
    fields("ladder", ladder);
    fields("until", until);
    fields("names", names);
  }
};

TEST_F(MergedTree, GroupsFillObjectsAndLists) {
  const QVConfigGroup offers = Take(R"({"offers": {
    "z": {"moves": 5, "names": {"second": "b", "first": "a"}, "ladder": {"nle": "0f8fad5b-d9cb-469f-a165-70867728950e"},
          "until": {"ndt": "2024-03-05T14:07:09Z"}},
    "when": {"nfo": {"raw": "", "expression": {"lb": {"value": true}}}},
    "a": {"more": 1}}})")
                                   .GetNode("offers");
  // "when" is a formula and no group, so it makes no element. The names keep the order of the
  // document, not that of their keys, and "a", which has no "moves", keeps the default 1.
  const auto list = offers.ToList<FilledOffer>();
  ASSERT_EQ(list.size(), 2u);
  EXPECT_EQ(list[0].moves, 5);
  EXPECT_THAT(list[0].names, ElementsAre("b", "a"));
  EXPECT_EQ(list[0].ladder.Text(), "0f8fad5b-d9cb-469f-a165-70867728950e");
  EXPECT_EQ(list[0].until.ToUtc(), DateTime(2024, 3, 5, 14, 7, 9));
  EXPECT_EQ(list[1].moves, 1);

  const auto variables = offers.Variables();
  ASSERT_EQ(variables.size(), 3u);
  EXPECT_EQ(variables[0]->As<QVConfigGroup>()->GetVariable("moves")->As<QVConfigInt>()->Value, 5);
  // The formula still takes up a place among the variables, as null.
  EXPECT_EQ(variables[1], nullptr);
  EXPECT_TRUE(offers.GetFormulaEvaluator("when").Evaluate());
}

TEST_F(MergedTree, AGroupOutlivesItsDocumentAndTheSdk) {
  const std::string name(300, 'n');
  const QVConfigGroup group = Take(R"({"g": {"a": 1, "gone": 1}})").GetNode("g");
  Take(R"({"g": {"a": 2, "file": {"nbi": {"name": "", "sha256": "", "id": 1, "ver": 1, "loc": "f/1"}}}})");
  EXPECT_EQ(group.GetInt("a"), 2);
  // The group was made when "gone" existed. The second document lacks it, so listing throws
  // although "a" can still be read.
  EXPECT_THROW(group.Variables(), QVNotFoundValueException);
  experiments.Set("g." + name, 3);
  EXPECT_EQ(group.TryGetInt(name), 3);

  // Only the group keeps the tree from here on. With the SDK ended the experiment's value is gone,
  // while the document still answers 2.
  tree = nullptr;
  phone.Kill();
  EXPECT_EQ(group.TryGetInt(name), std::nullopt);
  EXPECT_EQ(group.GetInt("a"), 2);
  EXPECT_EQ(group.TryGetBinarySync("file"), std::nullopt);
  EXPECT_THROW(group.GetBinarySync("file"), SdkNotInitedException);
}

}  // namespace
}  // namespace lumora
