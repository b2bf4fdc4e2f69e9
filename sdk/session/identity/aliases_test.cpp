/*
 * Checks the alias conversions, the reading of older identity data and the decoding of web tokens.
 * The alias tests send texts of the old form through parsing, building and reading back, and so
 * tie together the numbering of the two kind enums. The rest pin down edge cases by exact values:
 * missing system data, unpadded Base64 and the second in which a token expires.
 */
#include "sdk/session/identity/aliases.h"

#include <gmock/gmock.h>

#include "base/log_recorder.h"
#include "base/text.h"
#include "sdk/core/json/json_serializer.h"
#include "sdk/session/identity/json_web_token.h"
#include "sdk/session/identity/legacy_identity.h"

namespace lumora {
namespace {

using ::testing::ElementsAre;

TEST(Aliases, EveryKindIsMadeFromItsOldTextAndTellsItsKindAndId) {
  // It has to be a GUID, because the primary kind accepts no other text.
  const std::string id = Guid::New().Text();
  // The rows stand in the numeric order of AliasIdType, from 0 for "id" to 11 for "test", and the
  // loop counts along: "ios" is the sixth row and must read back as kind 5. Device rows expect the
  // system's name in the JSON, as the five share one data type that would not tell them apart.
  const std::pair<std::string, const char*> kinds[] = {{"id", "IdentityAliasData"},
                                                       {"facebook", "FacebookAliasData"},
                                                       {"email", "EmailAliasData"},
                                                       {"agc", "AppleGameCenterAliasData"},
                                                       {"gplay", "GooglePlayAliasData"},
                                                       {"ios", "IOS"},
                                                       {"android", "Android"},
                                                       {"mac", "Mac"},
                                                       {"win", "Windows"},
                                                       {"lin", "Linux"},
                                                       {"wgl", "BrowserAliasData"},
                                                       {"test", "AliasTestData"}};
  for (int number = 0; const auto& [description, onTheWire] : kinds) {
    const auto identifier = SecondaryIdentifier::Parse(description + ':' + id);
    EXPECT_EQ(identifier.Text(), description + ':' + id);
    const signet::Alias alias = IdentityAliasFactory::AliasFromFullSecondaryId({identifier});
    EXPECT_THAT(backend::ToJson(alias), ::testing::HasSubstr(onTheWire));
    EXPECT_EQ(IdentityHelper::GetAliasTypeFromAliasId(alias.Id), static_cast<AliasIdType>(number++));
    EXPECT_EQ(IdentityHelper::GetIdFromAliasId(alias.Id), id);
  }
  // The longer platform name is understood too, and the first colon alone separates kind from id,
  // so the id may hold more of them.
  EXPECT_EQ(SecondaryIdentifier::Parse("platform_iOS:a:b"),
            (SecondaryIdentifier{SecondaryIdType::PLATFORM_IOS, "a:b"}));
}

TEST(Aliases, WhatHasNoKindIsRefused) {
  // The last kind, Test, is 11, so 12 is the first number without a kind.
  EXPECT_THROW(IdentityAliasFactory::AliasFromRaw(static_cast<AliasIdType>(12), "a"), std::out_of_range);
  EXPECT_THROW(IdentityAliasFactory::AliasFromRaw(AliasIdType::Primary, "a"), std::invalid_argument);
  EXPECT_THROW(IdentityAliasFactory::RetreiveOSTypeFromSecondaryIdType(AliasIdType::Email), std::invalid_argument);
  // AliasAppleId is a type of the service for which FactsOf has no branch, while the next line
  // uses an alias that holds nothing.
  EXPECT_THROW(IdentityHelper::GetAliasTypeFromAliasId(signet::AliasId::AliasAppleId{{"a"}}), std::out_of_range);
  EXPECT_THROW(IdentityHelper::GetIdFromAliasId({}), std::out_of_range);
  // The kind is case-sensitive, the colon is required, and the part before it must not be empty.
  for (const char* text : {"ANDROID:a", "android", ":a"})
    EXPECT_THROW(SecondaryIdentifier::Parse(text), std::invalid_argument) << text;
}

TEST(Aliases, AContextBecomesOldVendorData) {
  const signet::Context context{{{"a", "b"}}, {Guid::New()}, DateTime(2020, 1, 2, 3, 4, 5, 6, DateTime::Kind::Utc)};
  const VendorUserData data = IdentityHelper::ConvertContextToVendorUserData(context);
  // The texts are compared whole, so the order of the members counts as well as their values.
  EXPECT_EQ(data.RwMeta.Write(), R"({"a":"b"})");
  // The 6 milliseconds must be padded to three digits, as ".006".
  EXPECT_EQ(data.RoMeta.Write(), R"({"createdByApp":")" + context.CreatedByApp.ToString() +
                                     R"(","createdAt":"2020-01-02T03:04:05.006Z","apps":[]})");
}

TEST(Aliases, AnOldIdentityAnswersWithoutItsSystemData) {
  const log::Recorder quiet;
  const log::Errors errors;
  // The JSON has secondary ids but no system data, so the apps must come back empty and the
  // creation time as the default, without an exception.
  const auto old = JsonDotNetSerializer.DeserializeText<FullIdentity>(
      R"({"identity": {"data": {"secondaryIds": {"email:a@b.example": {}, "ios:1": {}}}}})");
  EXPECT_THAT(old.EmailIds(), ElementsAre("a@b.example"));
  EXPECT_TRUE(old.EmailConnected() && !old.FbConnected());
  EXPECT_TRUE(old.ContainsSecondaryIdentifier({SecondaryIdType::PLATFORM_IOS, "1"}));
  EXPECT_FALSE(old.ContainsSecondaryIdentifier({SecondaryIdType::PLATFORM_MAC, "1"}));
  EXPECT_TRUE(old.Identity->Apps().empty());
  EXPECT_EQ(old.Identity->CreatedAt(), DateTime());
  // The missing data is reported, but once for the whole test although several getters are called.
  EXPECT_EQ(errors.size(), 1u);
}

TEST(WebTokens, TheMiddlePartIsRead) {
  // The text holds "_" and "-", the two characters in which the URL alphabet differs from plain
  // Base64. The question marks are escaped because two of them before ">" form a trigraph in older
  // C++.
  EXPECT_EQ(JsonWebToken::Decode("x.Pz8_Pj4-.y"), "?\?\?>>>");
  // Six characters carry four bytes and three carry two, though the "=" padding that would fill
  // the last group is absent.
  EXPECT_EQ(JsonWebToken::Base64UrlDecode("YWJjZA"), "abcd");
  EXPECT_EQ(JsonWebToken::Base64UrlDecode("YWI"), "ab");
  // Five characters leave one over after a group of four; its six bits cannot make a byte.
  EXPECT_THROW(JsonWebToken::Base64UrlDecode("YWJjZ"), std::invalid_argument);
  // The padding is removed since tokens carry none.
  EXPECT_EQ(JsonWebToken::ReadJwtLegacy("x." + Replace(ToBase64(R"({"exp": 77})"), "=", "") + ".y").Exp, 77);
}

TEST(WebTokens, OneIsValidUntilItsSecond) {
  // Fits a clock rounded to whole seconds with halves going to the even one: 100.5 becomes 100,
  // which is before 101, but 101.5 becomes 102, which is no longer before 102.
  EXPECT_TRUE(JsonWebToken::CheckExpiration(101, DateTime::FromUnixMilliseconds(100'500)));
  EXPECT_FALSE(JsonWebToken::CheckExpiration(102, DateTime::FromUnixMilliseconds(101'500)));
  // A token is already expired in the very second that it names.
  EXPECT_FALSE(JsonWebToken::CheckExpiration(100, DateTime::FromUnixSeconds(100)));
}

}  // namespace
}  // namespace lumora
