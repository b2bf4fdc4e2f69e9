// Whatever happens to one file of a device that is in use, the player loses no more than only that file has held.

#include <fstream>
#include <map>
#include <set>

#include "sdk/content/ladders/testing.h"
#include "sdk/core/persistence/cryptography.h"
#include "sdk/economy/coupons/qv_coupons.h"
#include "sdk/economy/payments/testing.h"
#include "sdk/session/analytics/qv_analytics_generated.h"
#include "sdk/session/analytics/qv_telemetry.h"
#include "sdk/session/analytics/qv_traits.h"
#include "sdk/session/exchange/exchange_controller.h"

namespace lumora {
namespace {

namespace fs = std::filesystem;
using Facts = std::map<std::string, std::string>;

// A phone and its server, both in one folder, which may begin as the copy of another.
struct UsedPhone {
  explicit UsedPhone(const UsedPhone* original = nullptr) {
    if (original) fs::copy(original->phone.folder.path, phone.folder.path, fs::copy_options::recursive);
    phone.device.KeepDataIn(phone.folder.path);
    phone.setup.backend = server.Address();
    phone.makeProfile = [] { return std::make_shared<LevelProfile>(); };
    phone.setup.aroundWrite = [this](const fs::path& path, const auto& write) {
      return !hasNoRoomFor(path.filename()) && write();
    };
  }
  ~UsedPhone() { phone.Kill(); }

  static int& Level() { return static_cast<LevelProfile&>(*QVApi::PlayerProfile()).level; }
  ExchangeController& Exchange() { return phone.Use().Get<ExchangeController>(); }
  fs::path PathOf(const std::string& file) const { return phone.device.persistentData / file; }
  void Pass() {
    for (int step = 0; step < 4; ++step) phone.Wait();
  }
  void Launch() {
    phone.Launch();
    QVPayments::InitStore({}, {});
    Pass();
  }

  // A bit of everything that the SDK saves.
  void Play(int level) {
    const std::string name = "level " + std::to_string(level);
    Level() = level;
    QVApi::SaveData();
    QVInventory::GrantItems(GoodsTest::Coins(level));
    QVTraitsGenerated::Progress::HighestLevel_Player.Set(level);
    QVAnalyticsGenerated::SubmitLevel({.LevelAttemptId = name});
    ladder.UpdateScore(level);
    Exchange().PutToExchange({QVApi::UserId(), QVApi::UserId(), name, "gifts"}, {{"lives", "1"}}, {}, {});
    Pass();
  }
  // The server knows of the first level. The second waits on the phone, and a purchase at the store.
  void PlayOnlineAndOffline() {
    Launch();
    QVTelemetry::SetSessionsCount(9);
    QVCoupons::Claim("WELCOME", {}, {});
    QVPayments::Purchase(PurchaseTest::DailyCrystals, "", {}, {});
    Play(1);
    CatchUp();
    server.GoDown();
    Play(2);
    phone.appStore->nextOutcomes = {LocalStore::Outcome::Late(30)};
    QVPayments::Purchase(PurchaseTest::SmallCrystals, "", {}, {});
    Pass();
    phone.Quit();
  }
  void VisitOffline() {
    server.GoDown();
    Launch();
    EXPECT_EQ(Level(), 2);
    QVApi::SaveData();
    phone.Quit();
    server.ComeBack();
  }
  void CatchUp() {
    GoodsTest::Drain(phone);
    phone.Wait(6);
  }

  Facts Look() {
    const Guid player = QVApi::UserId();
    const Json known = server.Player(player);
    const auto has = [&](const char* part, const char* text) {
      return known.Find(part) && known.At(part).Write().find(text) != std::string::npos ? "yes" : "no";
    };
    const auto amounts = [&](const char* item) {
      return std::to_string(GoodsTest::Shown(item)) + ", counted " + std::to_string(server.Amount(player, item));
    };
    const Json& levelRecord = known.At("records").At("records").At("CofferRecordId#Level");
    Facts facts{{"player", player.Text() + " of " + std::to_string(server.Players().size())},
                {"device", QVApi::DeviceId()},
                {"level", std::to_string(Level()) + ", stored " + levelRecord.At("values").At(":long").Text()},
                {"crystals", amounts("Crystal")},
                {"coins", amounts("Coin")},
                {"payments", std::to_string(QVPayments::LocalPurchaseHistory().size())},
                {"open", std::to_string(phone.appStore->OpenTransactions())},
                {"packages", std::to_string(QVPayments::Store().Packages.Size())},
                {"subscriptions", std::to_string(QVPayments::UserSubsAndDeliveries().Subscriptions.size())},
                {"coupons", std::to_string(QVCoupons::Coupons().СlaimedCoupons.size())},
                {"trait", std::to_string(QVTraitsGenerated::Progress::HighestLevel_Player.Get().value_or(0))},
                {"sessions", std::to_string(QVTelemetry::TotalSessionsPlayed())},
                {"event", has("events", "level 2")}};
    ladder.FetchTop(1, {}, [&](const auto& users) { facts["score"] = std::to_string(users.Me.value().Score); });
    Exchange().GetExchange(player, "gifts", [&](const auto& values) { facts["gifts"] = std::to_string(values.size()); },
                           {});
    phone.Wait();
    return facts;
  }

  std::function<bool(const std::string& file)> hasNoRoomFor = [](const std::string&) { return false; };
  TestDevice phone;
  LocalBackend server{{.folder = phone.folder.path / "backend"}};
  const AllTimeLadder ladder;
};

struct Damage {
  std::string name;
  std::optional<std::string> bytes;  // none: the file is gone
  bool isHarmless = false;           // nothing may be lost
  bool isFoundOffline = false;
};

struct DamagedFiles : testing::Test {
  DamagedFiles() {
    original.PlayOnlineAndOffline();
    for (const auto& entry : fs::directory_iterator(original.PathOf("")))
      if (entry.is_regular_file()) files.insert(entry.path().filename());
    whole = {{"player", original.server.Players().at(0).Text() + " of 1"},
             {"device", original.phone.device.UniqueId()},
             {"level", "2, stored 2"},
             {"crystals", "95, counted 95"},
             {"coins", "3, counted 3"},
             {"payments", "2"},
             {"open", "0"},
             {"packages", std::to_string(original.phone.settings->Services.Store.BundledPackages.Items().size())},
             {"subscriptions", "1"},
             {"coupons", "1"},
             {"trait", "2"},
             {"sessions", "9"},
             {"event", "yes"},
             {"score", "2"},
             {"gifts", "2"}};
  }

  std::vector<Damage> DamagesOf(const std::string& file) const {
    const std::string good = ReadFile(original.PathOf(file)).value();
    const auto flipped = [&](size_t at) { return std::string(good).replace(at, 1, 1, good[at] ^ 1); };
    std::vector<Damage> damages{{"missing", std::nullopt},
                                {"empty", ""},
                                {.name = "empty, and no server at first", .bytes = "", .isFoundOffline = true},
                                {"cut short", good.substr(0, good.size() / 8 * 4 + 2)},
                                {"first bit flipped", flipped(0)},
                                {"middle bit flipped", flipped(good.size() / 2)}};
    if (file.ends_with(".version")) {
      for (Damage& damage : damages) damage.isHarmless = true;
      damages.push_back({"newer version", std::string("\2\0\0\0", 4)});
      return damages;
    }
    const General::Settings& settings = *original.phone.settings;
    const Cryptography cipher{settings.Keys.CryptographySalt, settings.Keys.CryptographyVector};
    const std::string &key = settings.General.AppIdString, text = cipher.Decrypt(good, key);
    damages.push_back({"another key", cipher.Encrypt(text, "another")});
    const char* const other = file == "telemetry.qv" ? "remotePlayerProfile.qv" : "telemetry.qv";
    damages.push_back({"another file's", ReadFile(original.PathOf(other))});
    damages.push_back({"newer, in another form", cipher.Encrypt('[' + text + ']', key)});
    damages.push_back({"newer, with more in it", cipher.Encrypt(R"({"Novelty":[1],)" + text.substr(1), key), true});
    return damages;
  }

  // What is left when the only copy of something is gone.
  const std::map<std::string, Facts> losses{
      {"laddersQueue.qv", {{"score", "1"}}}, {"exchangesQueue.qv", {{"gifts", "1"}}},
      {"analytics.qv", {{"event", "no"}}},   {"analytics.version", {{"event", "no"}}},
      {"context.qv", {{"trait", "0"}}},      {"telemetry.qv", {{"sessions", "1"}}}};

  log::Recorder quiet;
  UsedPhone original;
  std::set<std::string> files;
  Facts whole;
};

TEST_F(DamagedFiles, CostOnlyWhatNoOtherFileAndNoServerHolds) {
  for (const std::string& file : files) {
    for (const Damage& damage : DamagesOf(file)) {
      SCOPED_TRACE(file + ": " + damage.name);
      UsedPhone copy(&original);
      if (damage.bytes) {
        std::ofstream(copy.PathOf(file)) << *damage.bytes;
      } else {
        fs::remove(copy.PathOf(file));
      }
      if (damage.isFoundOffline) copy.VisitOffline();
      copy.Launch();
      copy.CatchUp();

      Facts left = !damage.isHarmless && losses.contains(file) ? losses.at(file) : Facts();
      left.insert(whole.begin(), whole.end());
      EXPECT_EQ(copy.Look(), left);
      if (file.ends_with(".qv") && !damage.isHarmless) {
        EXPECT_EQ(ReadFile(copy.PathOf(file + ".unreadable.1")), damage.bytes);
      }
    }
  }
}

TEST_F(DamagedFiles, AFullDiskCostsNothingOnceThereIsRoomAgain) {
  files.insert("");  // all of them
  for (const std::string& file : files) {
    SCOPED_TRACE(file);
    UsedPhone copy(&original);
    copy.hasNoRoomFor = [&](const std::string& name) { return name.starts_with(file); };
    copy.Launch();
    copy.phone.Wait(6);
    copy.hasNoRoomFor = [](const std::string&) { return false; };
    copy.CatchUp();
    copy.phone.Kill();

    copy.Launch();
    EXPECT_EQ(copy.Look(), whole);
  }
}

}  // namespace
}  // namespace lumora
