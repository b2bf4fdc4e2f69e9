/*
 * Checks how configuration documents, experiments and predictions become maps of nodes. The first
 * tests paste small JSON texts into a document frame, parse it, and compare nodes by a short text
 * of kind and value. One test feeds in documents with a single fault each and compares the
 * message, so that a refusal for another reason does not pass. The last ones skip the document and
 * call the date conversion and NodesFlattenizer directly.
 */
#include "sdk/content/config/speed_config.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "backend/api/augury.h"
#include "backend/api/pelagon2_analytics.h"
#include "backend/wire/codec.h"
#include "sdk/content/config/nodes_flattenizer.h"
#include "sdk/content/config/qv_config_variable.h"
#include "sdk/content/config/testing.h"

namespace lumora {
namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

// Nodes and mutations are pasted between the brackets as they are, so a caller passes items joined
// by commas, or broken JSON on purpose.
std::string DocumentWith(const std::string& nodes, const std::string& mutations = "",
                         const std::string& updatedAt = "2024-03-05T14:07:09.123+02:00") {
  return R"({"nodes": [)" + nodes + R"(], "mutations": [)" + mutations + R"(], "version": 3, "updatedAt": ")" +
         updatedAt + "\"}";
}
// "hidden" is a key that the reader never asks for; its presence shows that extra keys do no harm.
std::string ValueNode(const std::string& code, const std::string& value) {
  return R"({"va": {"name": "x", "hidden": true, "value": {")" + code + R"(": {"val": )" + value + "}}}}";
}
// Cuts 13 characters off the front of the class name, so the expectations can say just "Int" or
// "Long". A name shorter than that would make substr throw.
std::string Shown(const RuntimeConfigNode* node) {
  return node ? NodeClassName(node->Value).substr(13) + ' ' + ConfigVariableUtils::GetStringValue(node).value_or("")
              : "none";
}

// The table covers twelve kinds. The thirteenth, ndt, is compared as a value further down, since a
// date in local time depends on the zone of the machine.
TEST(ConfigDocuments, HoldThirteenKindsOfValues) {
  const std::string id = "0f8fad5b-d9cb-469f-a165-70867728950e", other = "43e55988-f7a4-46df-8f32-bda8c77338a3";
  const auto wire = [](const auto& value) { return backend::ToJson(value); };
  const std::tuple<std::string, std::string, std::string> cases[] = {
      {"nin", "-7", "Int -7"},
      {"nin", "2.5", "Int 2"},
      {"nin", "3.5", "Int 4"},
      {"nlo", "9007199254740993", "Long 9007199254740993"},
      {"ndb", "0.25", "Double 0.25"},
      {"nbo", "true", "Bool True"},
      {"nst", R"("a")", "String a"},
      {"nst", "null", "String "},
      {"nbi", R"({"name": "a.png", "sha256": "", "id": 4, "ver": 2, "loc": "a/2"})",
       "BinaryInfo a.png (Id: 4, Version: 2)"},
      {"nfl", wire(backend::pelagon::common::FlowID{12, 1}), "FlowId 12"},
      {"npk", wire(backend::tallyhold::PackageID{*Guid::Parse(id), *Guid::Parse(other)}), "PackageId " + id},
      {"nit", wire(backend::tallyhold::ItemID{*Guid::Parse(id), *Guid::Parse(other)}), "ItemId " + id},
      {"nle", R"("{0F8FAD5B-D9CB-469F-A165-70867728950E}")", "LadderId " + id},
      {"nfo", R"({"raw": "true", "expression": {"lb": {"value": true}}})", "Formula true"},
      {"nfs", R"({"defaultSegmentID": "a", "segments": []})", "FormulaSegmentation formula segmentation"}};
  for (const auto& [code, value, shown] : cases)
    EXPECT_EQ(Shown(SpeedConfig::Parse(DocumentWith(ValueNode(code, value))).ConfigNodes.Find("x")), shown);

  // 12:07:09.123Z is the same instant as the frame's default date, 14:07:09.123+02:00, so the node
  // and UpdatedAt must be equal in whatever zone the test runs.
  const SpeedConfig dated = SpeedConfig::Parse(DocumentWith(ValueNode("ndt", R"("2024-03-05T12:07:09.123Z")")));
  EXPECT_EQ(*dated.ConfigNodes.Find("x")->As<DateTime>(), dated.UpdatedAt);
  EXPECT_EQ(dated.UpdatedAt.ToUtc(), DateTime(2024, 3, 5, 12, 7, 9, 123));
  EXPECT_EQ(dated.Version, 3u);
}

TEST(ConfigDocuments, BecomeMapsOfFullPaths) {
  const Json always = Json::Parse(R"({"raw": "true", "expression": {"lb": {"value": true}}})");
  const Json mutation = ConfigMutation("m", "a.b", always, Json::Object({{"", 1}, {"c.d", 2}}));
  const SpeedConfig config =
      SpeedConfig::Read(ConfigDocument(Json::Parse(R"({"a": {"z": 1, "b": {"c": 2}}})"), 1, Json::List({mutation})));
  // The four are a, a.z, a.b and a.b.c; groups count as nodes, the root does not.
  EXPECT_EQ(config.ConfigNodes.Size(), 4u);
  EXPECT_EQ(config.ConfigNodes.Find("a.b.c")->Name, "c");
  EXPECT_THAT((*config.ConfigNodes.Find("a")->As<RuntimeConfigGroup>())->FlattenedChilds,
              testing::ElementsAre("a.z", "a.b"));
  // The values were given as "" and "c.d" below a.b. The first therefore lands on a.b itself and
  // takes its name from the last part of that path.
  const NodeMap& values = config.Mutations.at(0).Segments.at(0).Values;
  EXPECT_EQ(values.Find("a.b")->Name, "b");
  EXPECT_EQ(std::get<MutationSource>(*values.Find("a.b.c.d")->Source).MutationId, "m");

  // The wrapper's key is unknown, yet it is read as a value because it is not "gr". The later
  // "nst" and "gr" are never looked at, though both hold something unsound.
  const std::string odd = R"({"whatever": {"name": "x", "value": {"nin": {"val": 1}, "nst": 0}}, "gr": 0})";
  EXPECT_EQ(Shown(SpeedConfig::Parse(DocumentWith(odd)).ConfigNodes.Find("x")), "Int 1") << "only first keys count";
}

TEST(ConfigDocuments, AreRefusedAsAWhole) {
  const std::string one = ValueNode("nin", "1"), value = R"({"path": "", "var": {"nin": {"val": 1}}})";
  // Ends inside the list of values, so that a case can append values and close the brackets
  // itself.
  const std::string segment = R"({"segment": {"raw": "", "expression": {"lb": {"value": true}}}, "values": [)";
  std::string endless, wide = one;
  // These groups are never closed. The limit on depth has to strike before the parser gets to the
  // missing end.
  for (int i = 0; i < 5000; ++i) endless += R"({"gr": {"name": "a", "children": [)";
  // Below a group whose name has 1 << 20 bytes, each of these 101 children repeats that name in
  // its path. The group and 62 children stay under the limit of 64 << 20 bytes; the 63rd child
  // passes it, although the document itself is little more than 1 MiB.
  for (int i = 0; i < 100; ++i) wide += R"(, {"gr": {"name": ")" + std::to_string(i) + R"(", "children": []}})";
  const std::pair<std::string, const char*> cases[] = {
      {DocumentWith(ValueNode("nxx", "1")), "Unknown NodeVar type: nxx"},
      {DocumentWith(ValueNode("nin", "3000000000")), "out of range"},
      {DocumentWith(ValueNode("nbo", "[]")), "expected true or false"},
      {DocumentWith(ValueNode("nle", R"("x")")), "no GUID"},
      {DocumentWith(ValueNode("ndt", R"("2024-03-05T14:07:09")")), "no timestamp"},
      {DocumentWith("", "", "2024-03-05 14:07:09Z"), "no timestamp"},
      {DocumentWith("{}"), "one key"},
      {DocumentWith(R"({"gr": {"name": "a"}})"), "\"children\" is missing"},
      {DocumentWith(one + ',' + one), "\"x\" is there twice"},
      {DocumentWith("", R"({"path": "p", "segments": [)" + segment + value + ',' + value + "]}]}"),
       "\"p\" is there twice"},
      {R"({"nodes": [], "version": 1, "updatedAt": "2024-03-05T14:07:09Z"})", "\"mutations\" is missing"},
      {DocumentWith(endless), "too many levels"},
      {DocumentWith(R"({"gr": {"name": ")" + std::string(1 << 20, 'a') + R"(", "children": [)" + wide + "]}}"),
       "too long"}};
  for (const auto& [text, reason] : cases)
    EXPECT_THAT([&] { SpeedConfig::Parse(text); }, ThrowsMessage<std::exception>(HasSubstr(reason)));
}

// With true the clock time is kept as written, 14:07, and the zone is dropped. With false the zone
// counts, and 14:07+02:00 is 12:07 in UTC.
TEST(ConfigNodes, ReadDatesAsWrittenOrAsInstants) {
  for (const char* text : {"2024-03-05T14:07:00+02:00", "2024-03-05 14:07+02:00", "2024-03-05T14:07:00.000+02:00"}) {
    EXPECT_EQ(AsDateTime(text, true), DateTime(2024, 3, 5, 14, 7)) << text;
    EXPECT_EQ(AsDateTime(text, false).ToUtc(), DateTime(2024, 3, 5, 12, 7)) << text;
  }
  // Without a zone there is nothing to convert, so the date stays as it is.
  EXPECT_EQ(AsDateTime("2024-03-05", false), DateTime(2024, 3, 5));
  for (const char* text : {"", "soon", "2024-03-05T14:07:00+x"})
    EXPECT_THROW(AsDateTime(text, true), std::invalid_argument) << text;
}

// The variant is found by its id, but the value by the position of the segment: "old" is second in
// the list of segments and so takes the second value of the treatment.
TEST(ConfigNodes, ComeFromTheVariantOfAnExperiment) {
  backend::pelagon2::analytics::Experiment experiment;
  experiment.Id = 9;
  for (const char* id : {"new", "old", "rich"}) experiment.General.Segments.emplace_back().Id = id;
  auto& variant = experiment.Variants.emplace_back();
  variant.Id = 2;
  auto& treatment = variant.Treatments.emplace_back();
  treatment.Path = "a.b";
  for (const Json& value : {Json(1), Json("two")})
    treatment.Values.push_back(backend::FromJson<backend::pelagon::common::NodeVar>(ConfigValue(value).Write()));

  const auto flat = [&](uint16_t id, const char* segment) {
    return NodesFlattenizer::FlatExperiment(experiment, id, segment);
  };
  // No segment means the first value.
  EXPECT_EQ(Shown(flat(2, "").Find("a.b")), "Int 1");
  EXPECT_EQ(Shown(flat(2, "old").Find("a.b")), "String two");
  EXPECT_EQ(std::get<ExperimentSource>(*flat(2, "old").Find("a.b")->Source).ExperimentId, 9);
  // An unknown variant or segment gives an empty map and no exception.
  EXPECT_TRUE(flat(3, "").Empty());
  EXPECT_TRUE(flat(2, "unknown").Empty());
  // "rich" is the third segment, but the treatment has only two values.
  EXPECT_THROW(flat(2, "rich"), std::out_of_range);
  // A second treatment of the same path must be refused, just as a document with the same path
  // twice is.
  variant.Treatments.push_back(variant.Treatments[0]);
  EXPECT_THROW(flat(2, ""), std::invalid_argument);
}

// Three outputs give two nodes, because a trait adds none. An empty value still makes a node,
// whose text is empty.
TEST(ConfigNodes, ComeFromPredictions) {
  using backend::augury::PredictOutput;
  using Value = backend::augury::PredictOutputConfigValue;
  const NodeMap nodes =
      NodesFlattenizer::FlatAuguryProblem({PredictOutput::config{{Value::NodeVarLong{{5}}, "a.b"}},
                                           PredictOutput::trait{}, PredictOutput::config{{Value::NodeEmpty{}, "c"}}},
                                          Guid());
  EXPECT_EQ(nodes.Size(), 2u);
  EXPECT_EQ(Shown(nodes.Find("a.b")), "Long 5");
  EXPECT_EQ(Shown(nodes.Find("c")), "EmptyNode ");
}

}  // namespace
}  // namespace lumora
