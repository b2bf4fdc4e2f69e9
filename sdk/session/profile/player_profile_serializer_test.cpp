#include "sdk/session/profile/player_profile_serializer.h"

#include <gtest/gtest.h>

#include "engine/objects/value_fields.h"
#include "sdk/core/json/json_extensions.h"
#include "sdk/session/profile/config_objects_to_list_converter.h"

namespace lumora {
namespace {

struct MarkedChest {
  int kind = 0, seen = 0;
  void Describe(Fields& fields) {
    fields("Kind", kind);
    fields("Seen", seen, {CofferDontSave});
  }
};

// A profile of one field, "F".
template <class T, FieldMark... Marks>
struct OneField : PlayerProfileOf<OneField<T, Marks...>> {
  T field{};
  void Describe(Fields& fields) override { fields("F", field, {Marks...}); }
  bool Merge(IPlayerProfile&) override { return false; }
};

template <class T>
using ByName = OrderedMap<std::string, T>;
using Numbers = std::vector<int>;

template <class Serializer>
struct SerializerTest : testing::Test {
  // Fills a profile with the value, looks at its two forms, and reads it back from them, last record first.
  template <class T, FieldMark... Marks>
  void Expect(const std::string& value, std::string_view stored, std::string_view ignored = "{}") {
    SCOPED_TRACE(stored);
    OneField<T, Marks...> profile, back;
    Check(profile, back, value, stored, ignored);
  }
  void Check(Described& profile, Described& back, const std::string& value, std::string_view stored,
             std::string_view ignored) {
    Serializer serializer;
    serializer.LoadFromJsonObject(profile, Json::Parse("{\"F\":" + value + "}"));
    ProfileJson json = serializer.GetJson(profile);
    EXPECT_EQ(json.stored.Write(), stored);
    EXPECT_EQ(json.ignored.Write(), ignored);

    std::ranges::reverse(json.stored.Members());
    Json plain = serializer.ConvertToDefaultJsonObject(json.stored);
    serializer.ImposeIgnored(plain, json.ignored);
    serializer.LoadFromJsonObject(back, plain);
    const ProfileJson again = serializer.GetJson(back);
    EXPECT_TRUE(JsonExtensions::DeepEquals(again.stored, json.stored)) << again.stored.Write();
    EXPECT_TRUE(JsonExtensions::DeepEquals(again.ignored, json.ignored)) << again.ignored.Write();
  }

  const std::string chest = R"({"Kind":1,"Seen":2})";
};
using AdvancedSerializer = SerializerTest<AdvancedPlayerProfileSerializer>;
using LegacySerializer = SerializerTest<LegacyPlayerProfileSerializer>;

TEST_F(AdvancedSerializer, WritesValues) {
  Expect<float>("0.1", R"({"F":0.10000000149011612})");
  Expect<double>("2", R"({"F":2.0})");
  Expect<bool>("true", R"({"F":true})");
  Expect<int64_t>("9007199254740993", R"({"F":9007199254740993})");
  Expect<Vec2>("[0.5,1]", R"({"F":{"x":0.5,"y":1.0}})");
  Expect<DateTime>(R"("2024-01-02T03:04:05.6789Z")", R"({"F":"2024-01-02T03:04:05.678Z"})");
  Expect<DateTime>(R"("2024-01-02T03:04:05")", R"({"F":"2024-01-02T03:04:05.000"})");
  Expect<std::optional<MarkedChest>>("null", R"({"F":null})");
}

TEST_F(AdvancedSerializer, KeepsDeviceOnlyAndPublicValuesApartAtAnyDepth) {
  Expect<Numbers, CofferDontSave>("[1,2]", "{}", R"({"F":[1,2]})");
  Expect<std::vector<std::optional<MarkedChest>>>("[null," + chest + "]", R"({"F":[null,{"Kind":1}]})",
                                                  R"({"F":[null,{"Seen":2}]})");
  Expect<MarkedChest, CofferPublic>(chest, R"({"$public":{"F":{"Kind":1}}})", R"({"F":{"Seen":2}})");
  Expect<Numbers, CofferPublic>("[1,2]", R"({"$public":{"F":[1,2]}})");
  Expect<int, CofferPublic, CofferDontSave>("1", "{}", R"({"F":1})");
  Expect<int, CofferPublic, CofferExpand>("1", R"({"$public":{"F":1}})");
  Expect<int, CofferExpand, CofferPublic>("1", R"({"$e.F":1})");
}

TEST_F(AdvancedSerializer, Expands) {
  constexpr FieldMark inTwos = CofferExpandArray(2);
  Expect<Numbers, inTwos>("[]", R"({"$ea.F.0":[]})");
  Expect<Numbers, inTwos>("[1,2,3,4]", R"({"$ea.F.0":[1,2],"$ea.F.1":[3,4]})");
  Expect<Numbers, inTwos>("[1,2,3]", R"({"$ea.F.0":[1,2],"$ea.F.1":[3]})");
  Expect<Numbers, CofferExpandArray(0)>("[1,2,3]", R"({"$ea.F.0":[1,2,3]})");
  Expect<std::optional<Numbers>, inTwos>("null", R"({"$ea.F":null})");
  Expect<int, inTwos, CofferExpandDictionary>("1", R"({"F":1})");

  Expect<ByName<int>, CofferExpandDictionary>("{}", R"({"$ed.F":{}})");
  Expect<std::optional<ByName<int>>, CofferExpandDictionary>("null", R"({"$ed.F":null})");
  Expect<ByName<MarkedChest>, CofferExpandDictionary>("{\"a b\":" + chest + "}", R"({"$ed.F.a b":{"Kind":1}})",
                                                      R"({"F":{"a b":{"Seen":2}}})");

  const std::string seen = R"({"F":[{"Seen":2}]})";
  Expect<std::vector<MarkedChest>, CofferExpandRecursive, inTwos>("[" + chest + "]",
                                                                  R"({"$e.F.0.Kind":1,"$ea.F.0":[{}]})", seen);
  Expect<std::vector<MarkedChest>, inTwos, CofferExpandRecursive>("[" + chest + "]", R"({"$ea.F.0":[{"Kind":1}]})",
                                                                  seen);
  Expect<ByName<Numbers>, CofferExpandRecursive>(R"({"a":[1]})", R"({"$e.F.a":[1],"$e.F":{}})");
  Expect<OneField<int>, CofferExpandRecursive>(R"({"F":1})", R"({"F":{},"$e.F.F":1})");
  Expect<OneField<int, CofferStopExpand>, CofferExpandRecursive>(R"({"F":1})", R"({"F":{"F":1}})");
  Expect<OneField<int, CofferExpand>, CofferExpand>(R"({"F":1})", R"({"$e.F.F":1,"$e.F":{}})");
}

TEST_F(AdvancedSerializer, LeavesAConvertedFieldToItsConverter) {
  struct Levels : Described {
    std::vector<MarkedChest> list;
    void Describe(Fields& fields) override {
      fields.Converted<ConfigObjectsToListConverter<MarkedChest>>("F", list, {CofferExpandArray(1), CofferExpand});
    }
  } profile, back;
  Check(profile, back, "{\"any\":" + chest + "}", R"({"$e.F":{"MarkedChest_0":)" + chest + "}}", "{}");
}

TEST_F(AdvancedSerializer, RefusesKeysThatLeadNowhere) {
  for (const char* stored : {R"({"$ea.F.x":[1]})", R"({"$ea.0":[1]})", R"({"F":[],"$e.F.0.Kind":1})",
                             R"({"F":[{}],"$e.F.-1.Kind":1})", R"({"F":1,"$e.F.Kind":1})", R"({"F":1,"$ea.F.0":[1]})"})
    EXPECT_ANY_THROW(AdvancedPlayerProfileSerializer().ConvertToDefaultJsonObject(Json::Parse(stored))) << stored;
}

TEST_F(AdvancedSerializer, TheServersCopyLeavesDeviceOnlyValuesAndALocalOneDoesNot) {
  OneField<ByName<MarkedChest>> own, other;
  for (const char* name : {"kept", "gone"}) own.field[name] = {1, 2};
  other.field["kept"] = {3, 4};
  auto copy = other;
  AdvancedPlayerProfileSerializer serializer;
  serializer.LoadFromServerProfile(own, copy);
  EXPECT_TRUE(own.field.Size() == 1 && own.field["kept"].kind == 3 && own.field["kept"].seen == 2);
  serializer.LoadFromLocalProfile(own, other);
  EXPECT_EQ(own.field["kept"].seen, 4);
}

TEST_F(LegacySerializer, WritesWholeWhatIsMarkedOrInACollection) {
  Expect<MarkedChest>(chest, R"({"F":{"Kind":1}})", R"({"F":{"Seen":2}})");
  Expect<std::vector<MarkedChest>>("[" + chest + "]", R"({"F":[)" + chest + "]}");
  Expect<MarkedChest, CofferPublic>(chest, R"({"$public":{"F":)" + chest + "}}");
  Expect<MarkedChest, CofferExpand>(chest, R"({"$e.F":)" + chest + "}");
  Expect<ByName<MarkedChest>, CofferExpandDictionary>("{\"a\":" + chest + "}", R"({"$ed.F.a":)" + chest + "}");
  Expect<ByName<int>, CofferExpandDictionary>("{}", "{}");
  Expect<std::optional<Numbers>, CofferExpandArray(2)>("null", "{}");
  Expect<Numbers, CofferExpandArray(2)>("[1,2,3]", R"({"$ea.F.0":[1,2],"$ea.F.1":[3]})");
  Expect<ByName<int>, CofferExpandArray(2)>(R"({"a":1})", R"({"$ea.F.0":{"a":1}})");
  Expect<OneField<int>, CofferExpandRecursive>(R"({"F":1})", R"({"F":{},"$e.F.F":1})");
  Expect<OneField<int, CofferStopExpand>, CofferExpandRecursive>(R"({"F":1})", R"({"F":{"F":1}})");
  EXPECT_ANY_THROW(LegacyPlayerProfileSerializer().ConvertToDefaultJsonObject(
      Json::Parse(R"({"$ea.F.0":{"a":1},"$ea.F.1":{"a":2}})")));
}

}  // namespace
}  // namespace lumora
