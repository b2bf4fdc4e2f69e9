#include "sdk/session/identity/logon_strategy_controller.h"
#include "sdk/session/identity/testing.h"
#include "sdk/session/scripted_android.h"

namespace lumora {
namespace {

using enum AvailableLogonStrategies;
using ::testing::ElementsAre;
using ::testing::HasSubstr;

struct LogonStrategies : IdentityFixture {
  LogonStrategyController& Logon() { return phone.Use().Get<LogonStrategyController>(); }
  auto Made() { return std::pair(QVApi::DeviceId(), Logon().DeviceIdType()); }
  GeneralApplicationSettings& general = phone.settings->General;
};

TEST_F(LogonStrategies, EachSignsUpWithItsIdAndKeepsIt) {
  const auto anyGuid = ::testing::AllOf(::testing::SizeIs(36), ::testing::Ne(phone.device.UniqueId()));
  const struct {
    AvailableLogonStrategies strategy;
    const char* secondary;
    BaseLogonStrategy custom;
    ::testing::Matcher<std::string> id;
    DeviceIdType type;
    size_t errors = 0;
  } cases[] = {{DeviceBinding, "", {}, phone.device.UniqueId(), DeviceIdType::DID},
               {RandomSid, "", {}, anyGuid, DeviceIdType::RUID},
               {SpecificSecondary, "tester", {}, "tester", DeviceIdType::AVID},
               {SpecificSecondary, "", {}, anyGuid, DeviceIdType::RUID},
               {Custom, "", [] { return "mine"; }, "mine", DeviceIdType::CUSTOM},
               {Custom, "", []() -> std::string { throw std::runtime_error("no"); }, anyGuid, DeviceIdType::RUID, 1},
               {Custom, "", {}, anyGuid, DeviceIdType::RUID, 1},
               {AdvertisingBinding, "", {}, phone.device.UniqueId(), DeviceIdType::DID, 2}};  // this is no Android
  for (const auto& one : cases) {
    SCOPED_TRACE(&one - cases);
    general.LogonStrategy = one.strategy;
    general.SecondaryLogonId = {one.secondary, DeviceIdType::AVID, AliasIdType::Test};
    phone.Reinstall();
    phone.Open();
    QVApi::SetCustomLogonStrategy(one.custom);
    phone.Launch();
    const auto made = Made();
    EXPECT_THAT(made, ::testing::Pair(one.id, one.type));
    EXPECT_THAT(server.Player(QVApi::UserId()).At("identity").Write(), HasSubstr(made.first));
    EXPECT_EQ(IdentityHelper::FindAliasType(Logon().Alias().Id),
              *one.secondary ? AliasIdType::Test : AliasIdType::PlatformWindows);

    phone.Kill();
    phone.Start();
    EXPECT_EQ(Made(), made);
    EXPECT_EQ(TakeErrors().size(), one.errors);
  }
}

TEST_F(LogonStrategies, TheAliasIsOfThePlatformsKind) {
  for (const auto& [platform, kind] : {std::pair(Platform::MacOS, AliasIdType::PlatformMac),
                                       {Platform::Iphone, AliasIdType::PlatformIos},
                                       {Platform::Android, AliasIdType::PlatformAndroid},
                                       {Platform::WebGL, AliasIdType::PlatformWebgl}}) {
    phone.Reinstall();
    phone.device.platform = platform;
    phone.Start();
    EXPECT_EQ(IdentityHelper::FindAliasType(Logon().Alias().Id), kind);
  }
  TakeErrors();  // this is no phone
}

TEST_F(LogonStrategies, TheCustomOneIsSetBeforeAndTheIdReadAfterTheInitialisation) {
  phone.Open();
  EXPECT_EQ(QVApi::DeviceId(), "");
  phone.Start();
  QVApi::SetCustomLogonStrategy([] { return "late"; });
  EXPECT_FALSE(QVApi::CustomLogonStrategy());
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("before user init"), HasSubstr("after initialization")));
}

TEST_F(LogonStrategies, AndroidIsAskedForAnAdvertisingIdAndThenForItsOwn) {
  const std::string secure = "android.provider.Settings$Secure.", resolver = "(activity.getContentResolver(), ";
  const std::string info = "com.google.android.gms.ads.identifier.AdvertisingIdClient.getAdvertisingIdInfo(activity)";
  const std::string googleLimit = info + ".isLimitAdTrackingEnabled()", googleId = info + ".getId()";
  const std::string amazonLimit = secure + "getInt" + resolver + "limit_ad_tracking)";
  const std::string amazonId = secure + "getString" + resolver + "advertising_id)";
  const std::string ownId = secure + "getString" + resolver + "android_id)";
  const struct {
    bool isAmazon;
    std::map<std::string, Json> answers;
    std::pair<std::string, DeviceIdType> made;
  } cases[] = {
      {false, {{googleLimit, false}, {googleId, "g"}, {ownId, "own"}}, {"g", DeviceIdType::GAID}},
      {false, {{googleLimit, true}, {googleId, "g"}, {ownId, "own"}}, {"own", DeviceIdType::DID}},
      {false, {{googleLimit, false}, {googleId, nullptr}, {ownId, ""}}, {phone.device.UniqueId(), DeviceIdType::DID}},
      {true, {{amazonLimit, 0}, {amazonId, "z"}, {ownId, "own"}}, {"z", DeviceIdType::ZAID}},
      {true, {{amazonLimit, 1}, {amazonId, "z"}, {ownId, "own"}}, {"own", DeviceIdType::DID}},
      {true, {{ownId, "own"}}, {"own", DeviceIdType::DID}}};
  general.LogonStrategy = AdvertisingBinding;
  for (const auto& one : cases) {
    phone.Reinstall();
    phone.settings->Services.Store.AmazonAndroid = one.isAmazon;
    phone.device.android = std::make_shared<ScriptedAndroid>(one.answers);
    phone.Start();
    EXPECT_EQ(Made(), one.made) << &one - cases;
  }
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("limit_ad_tracking API not supported")));
}

TEST_F(LogonStrategies, TheInitialisationWaitsForAnAdvertisingIdThatComesLater) {
  general.LogonStrategy = AdvertisingBinding;
  std::function<void(const AdvertisingId&)> answer;
  phone.device.requestAdvertisingId = [&](auto done) { return answer = done, true; };
  const auto begin = [&] {
    phone.Reinstall();
    phone.Open();
    QVApi::Init(nullptr, outcomes.Done());
    phone.Wait();
    EXPECT_FALSE(QVApi::IsInit());
  };
  for (const AdvertisingId& given : {AdvertisingId{"g", true}, {"g", false}, {"g", true, "broken"}, {"", true}}) {
    begin();
    answer(given);
    EXPECT_EQ(QVApi::DeviceId(), outcomes.size() == 1 ? "g" : phone.device.UniqueId());
  }
  begin();
  phone.Kill();
  answer({"too late", true});
  EXPECT_EQ(outcomes.size(), 4u);
  TakeErrors();  // Android has no id of its own here
}

}  // namespace
}  // namespace lumora
