#include <gtest/gtest.h>

#include "sdk/core/json/json_extensions.h"
#include "sdk/session/profile/coffer_records_converter.h"
#include "sdk/session/profile/json_flattenizer.h"

namespace lumora {
namespace {

JsonFlattenizer::Values FlatValues(std::string_view json) {
  const Json object = Json::Parse(json);
  JsonFlattenizer::Values values;
  for (const auto& [key, value] : object.Members()) values[key] = value.Text();
  return values;
}

TEST(FlatRecords, HaveOneEntryForEachLeaf) {
  const std::pair<const char*, const char*> cases[] = {
      {"-5", R"({":long":"-5"})"},
      {"[]", R"({":agg":"arr"})"},
      {R"({"coins":5,"tags":["a"],"seen":{},"note":null,"on":true})",
       R"({"coins:long":"5","tags.[0]:str":"a","seen:agg":"obj","note:null":"null","on:bool":"True"})"},
      {"[1.0,0.1,1e30]", R"({"[0]:float":"1","[1]:float":"0.10000000000000001","[2]:float":"1E+30"})"},
      {R"({"a.b[c]\\:d":false})", R"({"a\\.b\\[c\\]\\\\:d:bool":"False"})"}};
  for (const auto& [value, flat] : cases) {
    Json written = Json::Object();
    for (const auto& [key, text] : JsonFlattenizer::JsonToDictionary(Json::Parse(value)))
      written[key] = std::string(text);
    EXPECT_EQ(written.Write(), flat);
  }
}

TEST(FlatRecords, ComeBackAsTheyWere) {
  Json longList;
  for (int i = 0; i < 12'000; ++i) longList.Add(i % 7 ? Json(i) : Json());
  const Json others = Json::Parse(R"([null, "", [[], {}, [null]], {"z": 1.0, "a": 1, "m": {"": -9223372036854775808}},
      {"\\": {".": {"\\.": {"[": {"x:str": {"\\\\]": "é"}}}}}}, 0.10000000149011612, 5e-324])");
  std::vector<Json> values = others.Items();
  values.push_back(longList);
  for (const Json& value : values) {
    const auto back = JsonFlattenizer::ToJson(JsonFlattenizer::JsonToDictionary(value));
    EXPECT_TRUE(back && JsonExtensions::DeepEquals(*back, value)) << value.Write().substr(0, 100);
  }
}

TEST(FlatRecords, OfOtherWritersAreReadWithCare) {
  std::string deep;
  for (int i = 0; i < 100'000; ++i) deep += "a.";
  const std::pair<std::string, const char*> cases[] = {
      {"{}", "null"},
      {R"({"[3]:long":"7"})", "[null,null,null,7]"},
      {R"({"a:long":"x","b:float":"1,5","c:bool":"yes","d:bool":"TRUE"})", R"({"a":0,"b":0.0,"c":false,"d":true})"},
      {R"({"a:what":"1","b:agg":"set","c:long":"1"})", R"({"c":1})"},
      {R"({"a.[0]:long":"1","a.b:long":"2"})", R"({"a":[1]})"},
      {R"({":str":"bare","a:long":"1"})", R"("bare")"},
      {R"({":str":"bare","1:long":"1"})", "undecodable"},
      {R"({"a:long":"1","b":"1"})", "undecodable"},
      {R"({"a.[-1]:long":"1"})", "undecodable"},
      {R"({"a.[2147483647].b:long":"1"})", "undecodable"},
      {R"({"a.[5000]:long":"1"})", "undecodable"},
      {R"({"[90].[90].[90]:long":"1"})", "undecodable"},
      {"{\"" + deep + "a:long\":\"1\"}", "undecodable"}};
  for (const auto& [flat, expected] : cases) {
    const auto value = JsonFlattenizer::ToJson(FlatValues(flat));
    EXPECT_EQ(value ? value->Write().substr(0, 100) : "undecodable", expected) << flat.substr(0, 100);
  }
}

TEST(FlatRecords, OnlyOneIsPublicAndUndecodableOnesAreLeftOut) {
  EXPECT_TRUE(CofferRecordsConverter::JsonToCofferRecord("$public", 1).IsPublic);
  EXPECT_FALSE(CofferRecordsConverter::JsonToCofferRecord("$e.$public", 1).IsPublic);
  CofferRecordsConverter::Records records;
  records[{"Bad"}].Values = FlatValues(R"({"[-1]:long":"1"})");
  records[{"Good"}].Values = FlatValues(R"({":long":"1"})");
  EXPECT_EQ(CofferRecordsConverter::ToJson(records).Write(), R"({"Good":1})");
}

TEST(DeepEquality, MindsNeitherTheOrderOfKeysNorHowANumberIsWritten) {
  const std::tuple<const char*, const char*, bool> cases[] = {
      {R"({"a":1,"b":{"c":2,"d":3}})", R"({"b":{"d":3,"c":2},"a":1})", true},
      {"[0.1,1e2]", "[0.10000000000000001,100.0]", true},
      {"1", "1.0", false},
      {"9007199254740993", "9007199254740992", false},
      {"[1,2]", "[2,1]", false},
      {R"({"a":1,"b":2})", R"({"b":2,"c":1})", false},
      {R"({"a":null})", "{}", false},
      {"{}", "[]", false}};
  for (const auto& [one, other, areEqual] : cases) {
    EXPECT_EQ(JsonExtensions::DeepEquals(Json::Parse(one), Json::Parse(other)), areEqual) << one;
    EXPECT_EQ(JsonExtensions::DeepEquals(Json::Parse(other), Json::Parse(one)), areEqual) << one;
  }
}

TEST(JsonObjects, AreLaidOverEachOtherAndTakenApart) {
  Json flat = Json::Parse(R"({"a":{"b":1,"c":2},"d":3})"), deep = flat;
  const Json over = Json::Parse(R"({"a":{"b":4}})");
  EXPECT_EQ(JsonExtensions::Impose(flat, over).Write(), R"({"a":{"b":4},"d":3})");
  JsonExtensions::DeepImpose(deep, over);
  EXPECT_EQ(JsonExtensions::RemoveAndGetFields(deep, Json::Parse(R"({"a":{"c":null},"d":null,"e":null})")).Write(),
            R"({"a":{"c":2},"d":3})");
  EXPECT_EQ(deep.Write(), R"({"a":{"b":4}})");
}

}  // namespace
}  // namespace lumora
