#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "base/log_recorder.h"
#include "base/text.h"
#include "base/zip.h"
#include "sdk/core/util/file_utils.h"
#include "sdk/core/util/hashing.h"
#include "sdk/core/util/objects_pool.h"
#include "sdk/core/util/random_utils.h"
#include "sdk/core/util/reflector.h"
#include "sdk/core/util/text_utils.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

std::string Unpacked64(std::string_view text) {
  std::string bytes;
  FromBase64(text, bytes);
  return bytes;
}

// The digests are those of the standards' own examples.
TEST(Hashing, FollowsTheSettings) {
  using enum AvaliableHashAlgorithm;
  const struct {
    AvaliableHashAlgorithm algorithm;
    const char* data;
    std::optional<std::string> digest;
  } cases[] = {{None, "abc", std::nullopt},
               {SHA256, "abc", "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad"},
               {MD5, "abc", "900150983cd24fb0d6963f7d28e17f72"},
               {CRC, "123456789", "cbf43926"},
               {CRC, "", "00000000"},
               {HMAC, "what do ya want for nothing?", "effcdf6ae5eb2fa2d27416d5f184df9c259a7c79"}};
  for (const auto& [algorithm, data, digest] : cases) {
    TestDevice phone;
    phone.settings->Bundles.Hashing.HashAlgorithm = algorithm;
    phone.settings->Keys.HmacKey = "Jefe";
    phone.Open();
    phone.Use().LoadSettings();
    EXPECT_EQ(HashController(phone.Use()).Compute(data, "file"), digest);
  }
}

TEST(Hashing, BearsAGamesAlgorithmThatIsMissingOrThrows) {
  struct Failing : QVBaseHashAlgorithm {
    std::string ComputeHash(std::string_view, const std::string&) override { throw std::runtime_error("no"); }
  };
  const log::Recorder quiet;
  const log::Errors errors;
  TestDevice phone;
  phone.settings->Bundles.Hashing.HashAlgorithm = AvaliableHashAlgorithm::Custom;
  phone.Open();
  phone.Use().LoadSettings();
  EXPECT_EQ(HashController(phone.Use()).Compute("abc", ""), SHA256Digest::Get("abc"));
  EXPECT_EQ(HashController(phone.Use(), std::make_shared<Failing>()).Compute("abc", ""), "");
  EXPECT_THAT(errors, ElementsAre(HasSubstr("Using Sha256"), HasSubstr("Custom hash function is failed")));
}

TEST(FileUtils, ClearsTheSdksFilesAndNoOthers) {
  const TestFolder folder;
  const QVPath paths(folder.path);
  for (const char* name :
       {"credentials.version", "space.qv", "auguryProblemsStates/1", "files.qv", "fileStorage/a",
        "bundleFiles/current/cfg/config.json", "bundles/old", "replay.json", "credentials.qv.unreadable.2"})
    WriteFile(folder.path / name, "x");
  FileUtils::ClearBundles(paths);
  EXPECT_FALSE(FileUtils::IsBundlesExists(paths));
  EXPECT_TRUE(FileUtils::IsUserDataExists(paths) && FileUtils::FileExists(paths.Bundles.Space));
  FileUtils::ClearAllSdkFiles(paths);
  EXPECT_FALSE(FileUtils::IsUserDataExists(paths) ||
               FileUtils::FileExists(folder.path / "credentials.qv.unreadable.2"));
  EXPECT_TRUE(FileUtils::FileExists(folder.path / "bundles/old") && FileUtils::FileExists(folder.path / "replay.json"));
}

TEST(FileUtils, CopiesMovesAndCleansFolders) {
  const TestFolder folder;
  const auto& top = folder.path;
  WriteFile(top / "a/one.enc", "1");
  WriteFile(top / "a/deep/two", "2");
  FileUtils::DirectoryCopy(top / "a", top / "flat", false);
  FileUtils::DirectoryCopy(top / "a", top / "whole", true);
  EXPECT_TRUE(FileUtils::FileExists(top / "flat/one"));
  EXPECT_FALSE(FileUtils::FileExists(top / "flat/deep/two"));

  EXPECT_ANY_THROW(FileUtils::DirectoryMove(top / "whole", top / "flat"));
  FileUtils::DirectoryMove(top / "whole", top / "new/place");
  EXPECT_EQ(ReadFile(top / "new/place/deep/two"), "2");
  FileUtils::DirectoryCreateOrClean(top / "new");
  EXPECT_TRUE(std::filesystem::is_empty(top / "new"));
  for (int i = 0; i < 2; ++i) FileUtils::FileDelete(top / "a/deep/two");
  EXPECT_FALSE(FileUtils::FileExists(top / "a/deep/two"));
  EXPECT_TRUE(FileUtils::DirectoryDelete(top / "new"));
  EXPECT_FALSE(FileUtils::DirectoryDelete(top / "new"));
}

TEST(Archives, GiveTheirFirstEntryOrThrow) {
  EXPECT_EQ(ZipUtils::Decompress(ZipUtils::Compress("hello", "a.txt")), "hello");
  EXPECT_EQ(ZipUtils::Decompress(WriteZip({{"a", "first"}, {"b", "second"}})), "first");
  EXPECT_EQ(ZipUtils::Decompress(std::string("PK\5\6", 4).append(18, '\0')), "");
  EXPECT_ANY_THROW(ZipUtils::Decompress("no archive"));

  const std::string hello = Unpacked64("H4sIAAAAAAACA8tIzcnJBwCGphA2BQAAAA==");
  EXPECT_EQ(GZipUtils::Decompress(hello + hello), "hellohello");
  for (size_t size = 0; size < hello.size(); ++size) EXPECT_ANY_THROW(GZipUtils::Decompress(hello.substr(0, size)));
}

TEST(TextUtils, BuildAddressesPathsAndColours) {
  using Tools::StringUtils;
  EXPECT_EQ(StringUtils::CombineUrl({"root/", "/a/b/", "", "//", "c"}), "root/a/b/c");
  EXPECT_EQ(StringUtils::GetValidJsonDataPath("root['child'] [' x'][0]"), "root.child.x[0]");
  EXPECT_EQ(StringUtils::GetValidJsonDataPath("['a']"), "a");
  EXPECT_EQ(StringUtils::ColorToHex({1, 0.5f, 0, 0.2f}), "#ff7f00");
  EXPECT_EQ(StringUtils::HexToColor("#ff000080"), Color(1, 0, 0, 1));
  EXPECT_EQ(StringUtils::AppendLines({}) + StringUtils::AppendLines({"a", "b"}), "a\nb\n");
  EXPECT_EQ(QueryExtensions::ToQueryString({{"a b", "x&y"}, {"c", "é"}, {"a b", "z"}}), "a+b=x%26y%2Cz&c=%C3%A9");
}

TEST(TextUtils, KnowAnEmailAddress) {
  for (const char* good : {"Ann.Lee+game@mail.example.org", "\"a b\"@ab.cd", "@ab.cd"})
    EXPECT_TRUE(EmailValidator::Validate(good)) << good;
  for (const char* bad : {"", ".a@ab.cd", "a.@ab.cd", "a..b@ab.cd", "a@b.cd", "a@ab.c", "a@ab.cd\n", "\xff@ab.cd"})
    EXPECT_FALSE(EmailValidator::Validate(bad)) << bad;
}

TEST(TextUtils, FindTheMembersOfAnEnumeration) {
  constexpr std::string_view descriptions[] = {"apple", "", "amzn"};
  EXPECT_EQ(EnumUtils::FromDescription<StoreKind>("amzn", descriptions), StoreKind::AmazonMarketplace);
  EXPECT_EQ(EnumUtils::FromDescription<StoreKind>("googleplay", descriptions), StoreKind::GooglePlay);
  EXPECT_EQ(EnumUtils::ToDescription(StoreKind::GooglePlay, descriptions), "GooglePlay");
  EXPECT_EQ(EnumUtils::Parse<StoreKind>("2", false), StoreKind::AmazonMarketplace);
  EXPECT_THROW(EnumUtils::Parse<StoreKind>("googleplay", false), std::invalid_argument);
}

TEST(RandomUtils, StaysInItsRanges) {
  std::set<int> seen;
  for (int i = 0; i < 500; ++i) seen.insert(RandomUtils::IntRange(-1, 2));
  EXPECT_THAT(seen, ElementsAre(-1, 0, 1));
  std::set<bool> halves;
  for (int i = 0; i < 100; ++i) {
    const double drawn = RandomUtils::DoubleRange(-3, -1);
    EXPECT_TRUE(drawn >= -3 && drawn < -1) << drawn;
    halves.insert(drawn < -2);
  }
  EXPECT_EQ(halves.size(), 2u);
  EXPECT_THAT(RandomUtils::String(8), testing::MatchesRegex("[a-zA-Z0-9]{8}"));
  EXPECT_EQ(RandomUtils::FloatWithSeed(7), RandomUtils::FloatWithSeed(7));
  EXPECT_EQ(RandomUtils::DateTimeRange(DateTime(2020, 1, 1), DateTime(2021, 1, 1)).Split().year, 2020);
}

TEST(Reflector, ReachesDescribedMembersByName) {
  struct Console : Described {
    std::optional<AnalyticsEventTraitData> column;
    int count = 0;
    void Add(int more) { count += more; }
    void Describe(Fields& fields) override {
      fields("column", column);
      fields("count", count);
      fields.Operation("Add", &Console::Add);
    }
  } console;
  using Mediator::Utils::Reflector;
  const log::Recorder quiet;
  const log::Errors errors;

  Reflector::SetInstanceValue(console, "count", 2);
  Reflector::CallInstanceMethod(console, "Add", 3);
  EXPECT_EQ(Reflector::GetInstanceValue(console, "count"), Json(5));
  EXPECT_FALSE(Reflector::GetInstanceValueRecursive(console, "column.ColumnName"));
  console.column = {"int1"};
  EXPECT_EQ(Reflector::GetInstanceValueRecursive(console, "column.ColumnName"), Json("int1"));
  Reflector::CallInstanceMethod(console, "Take");
  EXPECT_THAT(errors, ElementsAre(HasSubstr("Cannot retrieve field"), HasSubstr("Cannot find method")));
}

TEST(ObjectsPool, GivesBackWhatCameLast) {
  struct Node : Pool::IPoolable {
    int returns = 0;
    void BeforeReturnToPool() override { ++returns; }
  };
  ObjectsPool pool;
  pool.ReturnObject(std::make_unique<Node>());
  auto first = pool.Get<Node>(), second = pool.Get<Node>();
  EXPECT_EQ(first->returns, 0) << "nobody had asked for its class";
  const Node* last = second.get();
  pool.ReturnObject(std::move(first));
  pool.ReturnObject(std::move(second));
  second = pool.Get<Node>();
  EXPECT_TRUE(second.get() == last && second->returns == 1);
}

}  // namespace
}  // namespace lumora
