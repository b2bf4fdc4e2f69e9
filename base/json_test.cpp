#include "base/json.h"

#include <gtest/gtest.h>

namespace lumora {
namespace {

TEST(Json, KeepsOrderNumbersAndTexts) {
  for (const char* text :
       {R"({"z":1.0,"a":-0.50,"big":123456789012345678901234567890,"e":1E+5,"list":[true,false,null,{}],"ä":"é\"\\"})",
        "[]", "{}", "[[],[[1]]]", "17", "\"text\"", "true", "null", "-1.0"})
    EXPECT_EQ(Json::Parse(text).Write(), text);
}

TEST(Json, PrettyTextReadsBackTheSame) {
  const Json json = Json::Parse(R"({"a":[1,{"b":[]}],"c":{}})");
  EXPECT_EQ(json.Write(true), "{\n  \"a\": [\n    1,\n    {\n      \"b\": []\n    }\n  ],\n  \"c\": {}\n}");
  EXPECT_EQ(Json::Parse(json.Write(true)), json);
}

TEST(Json, MistakesNameTheirPlaceAndWhatWasExpected) {
  const struct {
    const char* text;
    const char* message;
  } cases[] = {
      {"{\n  \"a\": 1\n  \"b\": 2\n}", "line 3, column 3: expected ',' or '}', found \"\"b\":\""},
      {"[1, 2,]", "line 1, column 7: expected a value, found \"]\""},
      {"{\"a\" 1}", "line 1, column 6: expected ':' after the key, found \"1}\""},
      {"{a: 1}", "line 1, column 2: expected a key in quotation marks, found \"a:\""},
      {"[1", "line 1, column 3: expected ',' or ']', found the end of the text"},
      {"", "line 1, column 1: expected a value, found the end of the text"},
      {"[01]", "line 1, column 3: expected the end of the number, found \"1]\""},
      {"[nul]", "line 1, column 2: expected a value, found \"nul]\""},
      {"{} {}", "line 1, column 4: expected the end of the text, found \"{}\""},
      {"1 2", "line 1, column 3: expected the end of the text, found \"2\""},
      {"[\"a\nb\"]", "line 1, column 4: expected '\"' at the end of the text value, found the end of the line"},
      {"[\"\xff\"]", "line 1, column 3: not valid UTF-8"},
  };
  for (const auto& [text, message] : cases) {
    try {
      Json::Parse(text);
      ADD_FAILURE() << "read without an error: " << text;
    } catch (const JsonError& error) {
      EXPECT_STREQ(error.what(), message) << text;
    }
  }
}

TEST(Json, DeepNestingIsAnErrorAndNotACrash) {
  EXPECT_THROW(Json::Parse(std::string(100'000, '[')), JsonError);
  EXPECT_THROW(Json::Parse(std::string(600, '[') + std::string(600, ']')), JsonError);
}

TEST(Json, ReadingTheWrongKindTellsWhere) {
  const Json json = Json::Parse("{\n \"size\": {\"width\": \"wide\", \"height\": 2.5, \"depth\": 3e10}\n}");
  const auto message = [&](auto read) -> std::string {
    try {
      read(json.At("size"));
    } catch (const JsonError& error) {
      return error.what();
    }
    return "no error";
  };
  EXPECT_EQ(message([](auto& size) { size.At("width").Int(); }), "line 2, column 20: expected a number, found a text");
  EXPECT_EQ(message([](auto& size) { size.At("height").Int(); }),
            "line 2, column 38: expected a whole number, found 2.5");
  EXPECT_EQ(message([](auto& size) { size.At("depth").Int(); }), "line 2, column 52: the number 3e10 is out of range");
  EXPECT_EQ(message([](auto& size) { size.At("colour"); }), "line 2, column 10: \"colour\" is missing");
}

TEST(Json, OfTwoEqualKeysTheLaterValueHolds) {
  EXPECT_EQ(Json::Parse(R"({"a":1,"b":2,"a":3})").Write(), R"({"a":3,"b":2})");
}

TEST(Json, BuildsTrees) {
  Json json;
  json["name"] = "Rocket";
  json["size"] = 2.0;
  json["tags"].Add("fast");
  json["tags"].Add(7);
  json["none"];
  EXPECT_EQ(json.Write(), R"({"name":"Rocket","size":2.0,"tags":["fast",7],"none":null})");
  EXPECT_TRUE(json.Remove("tags"));
  EXPECT_EQ(json.Find("tags"), nullptr);
}

TEST(JsonWriter, EscapesControlLetters) {
  EXPECT_EQ(Json(std::string("a\n\t\x01\x1f\"\\/") + '\0').Write(), R"("a\n\t\u0001\u001f\"\\/\u0000")");
}

}  // namespace
}  // namespace lumora
