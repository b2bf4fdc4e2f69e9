#include "base/json.h"

#include <gtest/gtest.h>

#include "base/json_source.h"

namespace lumora {
namespace {

TEST(Json, KeepsOrderNumbersAndTexts) {
  for (const char* text :
       {R"({"z":1.0,"a":-0.50,"big":123456789012345678901234567890,"e":1E+5,"list":[true,false,null,{}],"ä":"é\"\\"})",
        "[]", "{}", "[[],[[1]]]", "17", "\"text\"", "true", "null", "-1.0"})
    EXPECT_EQ(Json::Parse(text).Write(), text);
  for (const std::string text : {"null", "true", "1e999"}) EXPECT_EQ(Json::Parse(' ' + text + '\n').Write(), text);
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
      {"1],[2", "line 1, column 2: expected the end of the text, found \"]\""},
      {"1 2", "line 1, column 3: expected the end of the text, found \"2\""},
      {"[\"a\nb\"]", "line 1, column 4: expected '\"' at the end of the text value, found the end of the line"},
      {"[\"\xff\"]", "line 1, column 3: not valid UTF-8"},
      {"\uFEFF{}", "line 1, column 1: this begins with a byte order mark: save it as UTF-8 without one"},
      {R"(["\ud83d\ude00", "\ud83d!"])", R"(line 1, column 19: expected both halves of the letter, found "\ud83d!"]")"},
      {R"(["\ude00\ud83d"])", R"(line 1, column 3: expected both halves of the letter, found "\ude00\ud83d"]")"},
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

TEST(Json, OfTwoEqualKeysTheLaterValueHoldsButPeopleAreTold) {
  const char* const text = R"({"a":1,"b":{"a":2},"a":3})";
  EXPECT_EQ(Json::Parse(text).Write(), R"({"a":3,"b":{"a":2}})");
  try {
    ParseJsonSource(text);
    ADD_FAILURE() << "read without an error";
  } catch (const JsonError& error) {
    EXPECT_STREQ(error.what(), "line 1, column 24: \"a\" stands here twice");
  }
}

TEST(Json, AnObjectOfManyKeysReadsAboutAsFastAsAListOfThem) {
  const auto read = [](const std::string& text, Json& json) {
    const std::clock_t start = std::clock();  // processor time, which a busy machine does not stretch
    json = Json::Parse(text);
    return std::clock() - start;
  };
  std::string members, items;
  for (int i = 0; i < 30'000; ++i) {
    members += "\"key" + std::to_string(i) + "\":0,";
    items += "\"key" + std::to_string(i) + "\",0,";
  }
  Json object, list;
  EXPECT_LT(read('{' + members + R"("key15":1,"key16":2,"key29999":3})", object), 30 * read('[' + items + "0]", list));
  ASSERT_EQ(object.Members().size(), 30'000u);
  EXPECT_EQ(object.Members()[15], (Json::Member{"key15", 1}));
  EXPECT_EQ(object.Members()[16], (Json::Member{"key16", 2}));
  EXPECT_EQ(object.Members().back(), (Json::Member{"key29999", 3}));
}

TEST(Json, NumbersAreExactOrAnError) {
  const auto number = Json::Parse;
  EXPECT_EQ(number("9007199254740993.0").Int64(), 9007199254740993);
  EXPECT_EQ(number("-9223372036854775808.0").Int64(), INT64_MIN);
  EXPECT_EQ(number("0.0120e4").Int64(), 120);
  for (const char* bad : {"9007199254740993.5", "1.00000000000000000001", "-9223372036854775809", "1e19", "1e-999"})
    EXPECT_THROW(number(bad).Int64(), JsonError) << bad;
  EXPECT_EQ(number("1e-999").Double(), 0);
  EXPECT_THROW(number("1e999").Double(), JsonError);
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

TEST(JsonWriter, WhatIsNotUtf8IsMendedSoThatTheTextReadsBack) {
  const std::pair<const char*, const char*> cases[] = {{"caf\xc3", "caf\uFFFD"},
                                                       {"\xe2\x82!", "\uFFFD!"},
                                                       {"\xf0\x9f\x90\"", "\uFFFD\""},
                                                       {"\xc0\xaf", "\uFFFD\uFFFD"},
                                                       {"\xed\xa0\x80", "\uFFFD\uFFFD\uFFFD"},
                                                       {"ż\xff\uFFFD🐢", "ż\uFFFD\uFFFD🐢"}};
  for (const auto& [broken, mended] : cases) EXPECT_EQ(Json::Parse(Json(broken).Write()).Text(), mended);
}

TEST(JsonWriter, EscapesControlLetters) {
  EXPECT_EQ(Json(std::string("a\n\t\x01\x1f\"\\/") + '\0').Write(), R"("a\n\t\u0001\u001f\"\\/\u0000")");
}

}  // namespace
}  // namespace lumora
