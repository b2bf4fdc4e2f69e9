/*
 * Plants, damages or deletes the credentials and device id files of a simulated phone, restarts
 * it, and checks which player and device come back. Start loads what is stored without logging in,
 * and Launch goes on to a login where one is needed, so what a migration made is checked between
 * the two. The server's list of players tells a login from a second signup, which would add a
 * player.
 */
#include "sdk/session/identity/credential_manager.h"
#include "sdk/session/identity/logon_strategy_controller.h"
#include "sdk/session/identity/testing.h"

namespace lumora {
namespace {

namespace fs = std::filesystem;
using ::testing::ElementsAre;
using ::testing::HasSubstr;

struct IdentityFiles : IdentityFixture {
  CredentialManager& Credentials() { return phone.Use().Get<CredentialManager>(); }
  LogonStrategyController& Logon() { return phone.Use().Get<LogonStrategyController>(); }

  std::string OldCredentials(const Guid& player, int timesTheAppIsListed = 1) {
    const std::string app = R"({"appId": "APP", "firstLoginAt": "2019-03-04T05:06:07Z"})";
    const std::string text = R"({
      "CurrentKey": "k", "CurrentJwt": "old.token.text", "PrimaryIdType": 5,
      "LastKnownCofferVersion": "00000000-0000-0000-0000-000000000000",
      "CurrentIdentity": {"identity": {"id": "PLAYER", "data": {
        "secondaryIds": {"android:and:1": {"meta": {}}, "facebook:fb-1": {"meta": {"facebook_token": "fb-token"}}},
        "contexts": {
          "identity": {"roMeta": {"createdByApp": "APP", "createdAt": "2019-03-04T07:06:07+02:00", "apps": [LISTED]}},
          "notes": {"roMeta": {}, "rwMeta": {"name": "Ada", "age": 36, "pets": ["cat"]}}}}}, "keys": {}},
      "JwtIdentity": {"Exp": 1, "GeoData": {"Ip": "10.0.0.1", "Country": {"Code": "NL"},
                      "City": {"Name": "Delft", "Location": {"Latitude": 52.0, "Longitude": 4.5}, "PostalCode": "2611"}}},
      "Keys": {"PLAYER": "secret"}})";
    // LISTED is filled in first, since the entries it brings contain APP themselves, which the
    // last Replace fills in. PLAYER stands for both the identity's id and the owner of its key.
    const std::string listed = Replace(text, "LISTED", Join(std::vector(timesTheAppIsListed, app), ","));
    return Replace(Replace(listed, "PLAYER", player.Text()), "APP", phone.settings->General.AppIdString);
  }
};

TEST_F(IdentityFiles, OldCredentialsAreCarriedOverAndLogIn) {
  // Another device signs up first, so that the server knows the player whose id is planted.
  TestDevice earlier(server.Address());
  earlier.Launch();
  const Guid player = QVApi::UserId();
  Plant("credentials.qv", OldCredentials(player));
  phone.Start();

  EXPECT_EQ(ReadFile(PathOf("credentials.version")), std::string("\1\0\0\0", 4));
  EXPECT_EQ(Credentials().Jwt(), "old.token.text");
  const signet::PrivateIdentity identity = Credentials().Identity().value();
  EXPECT_EQ(identity.Identity.Value, player);
  EXPECT_EQ(identity.Keys.at(0).Secret.SharedSecret, "secret");
  EXPECT_EQ(IdentityHelper::GetIdFromAliasId(Credentials().AliasesOf(AliasIdType::PlatformAndroid).at(0).Id), "and:1");
  EXPECT_THAT(backend::ToJson(Credentials().AliasesOf(AliasIdType::Facebook).at(0)), HasSubstr("fb-token"));
  // The file gives the context's time as 07:06:07+02:00, the same moment as 05:06:07Z.
  const DateTime first(2019, 3, 4, 5, 6, 7, 0, DateTime::Kind::Utc);
  const backend::shared::AppId app{QVApi::AppId()};
  EXPECT_EQ(identity.Applications.Find(app.ToString())->AddedTimestamp, first);
  EXPECT_EQ(identity.Contexts.at(0).CreatedAt, first);
  EXPECT_EQ(identity.Contexts.at(0).CreatedByApp, app);
  // The number 36 becomes the text "36", and "pets", a list, is left out.
  EXPECT_EQ(backend::ToJson(signet::ContextData{identity.Contexts.at(1).Data}),
            R"({"data":{"name":"Ada","age":"36"}})");
  const auto geo = backend::FromJson<signet::ExtraGeoIP>(Saved("credentials.qv").At("GeoData").Write());
  EXPECT_EQ(geo.Ip + geo.Country->Code + geo.City->Name + geo.City->Postcode, "10.0.0.1NLDelft2611");
  EXPECT_EQ(geo.City->Location.Lon, 4.5);
  EXPECT_EQ(Credentials().GetStatus(), CredentialsStatus::TokenOutdated);

  phone.Launch();
  EXPECT_EQ(CallsOf("loginWithPrimaryId"), 1u);
  EXPECT_EQ(server.Players(), std::vector{QVApi::UserId()});
}

TEST_F(IdentityFiles, OldCredentialsThatCannotBeCarriedOverAreKeptAside) {
  // Each of the two breaks one rule of the conversion: an app may be listed only once, and an
  // identifier must begin with a known kind, which "fax" is not.
  for (const std::string& old :
       {OldCredentials(Guid::New(), 2), Replace(OldCredentials(Guid::New()), "android:", "fax:")}) {
    // Clears what the round before left, so that the file set aside gets number 1 again.
    phone.Reinstall();
    Plant("credentials.qv", old);
    phone.Start();
    EXPECT_EQ(Credentials().GetStatus(), CredentialsStatus::NoCredentials);
    EXPECT_EQ(Saved("credentials.qv.unreadable.1"), Json::Parse(old));
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("State migration failed")));
  }
}

TEST_F(IdentityFiles, AnOldDeviceIdStaysUnlessItHasNoIdentifier) {
  const std::string rest = R"("Type": 3, "Id": "ad-1", "Space": "00000000-0000-0000-0000-000000000000"})";
  Plant("deviceIdData.qv", R"({"Identifier": {"id": "android:ad-1", "data": {"meta": {}}}, )" + rest);
  phone.Start();
  EXPECT_FALSE(Logon().IsNewInstallation());
  EXPECT_EQ(QVApi::DeviceId(), "ad-1");
  EXPECT_EQ(Saved("deviceIdData.qv").At("Type"), Json(3));
  EXPECT_EQ(IdentityHelper::GetAliasTypeFromAliasId(Logon().Alias().Id), AliasIdType::PlatformAndroid);

  phone.Reinstall();
  Plant("deviceIdData.qv", "{" + rest);
  phone.Start();
  EXPECT_FALSE(Logon().IsNewInstallation());
  // Without an identifier, "ad-1" gives way to the device's own id, yet the installation does not
  // count as new.
  EXPECT_EQ(QVApi::DeviceId(), phone.device.UniqueId());

  phone.Reinstall();
  phone.Start();
  EXPECT_TRUE(Logon().IsNewInstallation());
}

TEST_F(IdentityFiles, WithoutTheirVersionFilesTheCurrentOnesLoadAsTheyAre) {
  phone.settings->General.LogonStrategy = AvailableLogonStrategies::RandomSid;
  phone.Launch();
  const auto before = std::pair(QVApi::UserId(), QVApi::DeviceId());
  phone.Kill();
  // Without a version number a file is known as current by its member "PrivateIdentity" or
  // "Alias". Converted as version 0, the credentials would lose their identity.
  fs::remove(PathOf("credentials.version"));
  fs::remove(PathOf("deviceIdData.version"));
  phone.Start();
  EXPECT_EQ(std::pair(QVApi::UserId(), QVApi::DeviceId()), before);
  EXPECT_TRUE(Credentials().HasAllCredentialsValid());
}

TEST_F(IdentityFiles, ThePlayerKeepsTheIdentityWhateverHappensToOneOfThem) {
  phone.Launch();
  const Guid player = QVApi::UserId();
  const std::string deviceId = QVApi::DeviceId();
  for (const char* name : {"credentials.qv", "credentials.version", "deviceIdData.qv", "deviceIdData.version"}) {
    const std::string good = ReadFile(PathOf(name)).value();
    std::vector<std::optional<std::string>> damaged = {std::nullopt, "", good.substr(0, good.size() / 2),
                                                       Cipher().Encrypt("{}", "another key"),
                                                       std::string("\7\0\0\0", 4)};
    // Flips the lowest bit of one byte at each eighth of the file. A version file has 4 bytes, so
    // there the places are 0, 0, 1, 1, 2, 2, 3, 3.
    for (int eighth = 0; eighth < 8; ++eighth) damaged.emplace_back(good).value()[good.size() * eighth / 8] ^= 1;
    for (size_t i = 0; i < damaged.size(); ++i) {
      SCOPED_TRACE(name + (" " + std::to_string(i)));
      phone.Kill();
      damaged[i] ? WriteFile(PathOf(name), *damaged[i]) : fs::remove(PathOf(name));
      phone.Launch();
      EXPECT_EQ(QVApi::UserId(), player);
      EXPECT_EQ(QVApi::DeviceId(), deviceId);
      // Losing one file must not lead to a new signup; a second player here would mean that the
      // old one was given up.
      EXPECT_EQ(server.Players().size(), 1u);
    }
  }
  TakeErrors();
}

TEST_F(IdentityFiles, OnAFullDiskThePlayerLogsInAndIsSavedOnceThereIsRoom) {
  bool isFull = true;
  // While the disk is full, a write is reported as failed without being tried; afterwards it goes
  // through.
  phone.setup.aroundWrite = [&](auto&, auto& write) { return !isFull && write(); };
  phone.Launch();
  const Guid player = QVApi::UserId();
  EXPECT_EQ(server.Players(), std::vector{player});
  isFull = false;
  // Six seconds are enough for the save to be tried again with nobody asking.
  phone.Wait(6);
  phone.Kill();
  TakeErrors();

  // No launch here: the player has to come from the file, since a login could hide that nothing
  // was saved.
  phone.Start();
  EXPECT_EQ(QVApi::UserId(), player);
  EXPECT_FALSE(Logon().IsNewInstallation());
  phone.Kill();
}

}  // namespace
}  // namespace lumora
