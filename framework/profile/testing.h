#pragma once
#include <gmock/gmock.h>

#include <algorithm>

#include "base/text.h"
#include "framework/profile/claim.h"
#include "framework/profile/player_profile_entities_container.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/testing_online.h"

namespace lumora {

// A small game for tests: missions cost a coin, and levels pay ten.
template <ProfileLine line>
struct DoneThings : ProfilePartOf<line> {
  std::vector<std::string> done;
  void Describe(Fields& fields) override { fields("Done", done); }
  bool Counts(const std::string& one) const override { return std::ranges::count(done, one) > 0; }
  bool IsFurtherThan(const BasePlayerProfile& other) const override {
    return done.size() > dynamic_cast<const DoneThings&>(other).done.size();
  }
};
struct WonLevels : DoneThings<ProfileLine::Levels> {
  static constexpr NameOf<WonLevels> FullName = "Tests.WonLevels";
};
struct PlayedMissions : DoneThings<ProfileLine::Story> {
  static constexpr NameOf<PlayedMissions> FullName = "Tests.PlayedMissions";
  IPlayerProfile::Payments Costs() const override {
    IPlayerProfile::Payments costs;
    for (const std::string& mission : done) costs[mission][QVInventoryItemsGenerated::Coin_Id] += 1;
    return costs;
  }
};

struct ProfileOfSmallGame {
  ProfileOfSmallGame() {
    classes.Add<ClaimsPlayerProfile>();
    classes.Add<WonLevels>();
    classes.Add<PlayedMissions>();
  }
  std::shared_ptr<IPlayerProfile> operator()() const {
    auto profile = std::make_shared<PlayerProfileEntitiesContainer>();
    profile->FindPartsAmong(&classes);
    return profile;
  }
  ClassTable classes;
};

struct CurrentProfile : IPlayerProfileManager {
  std::shared_ptr<IPlayerProfile> GetInstance() override { return QVApi::PlayerProfile(); }
  std::shared_ptr<BasePlayerProfile> GetPart(const ClassInfo& part) override {
    return static_cast<PlayerProfileEntitiesContainer&>(*GetInstance()).Get(part);
  }
  void Save() override { QVApi::SaveData(); }
};

// It can come back from a backup.
class ServerWithBackup {
 public:
  LocalBackend* operator->() const { return server.get(); }
  void KeepBackup() {
    server->GoDown();
    Copy(today, backup);
    server->ComeBack();
  }
  void Revert() {
    if (std::filesystem::is_empty(backup.path)) return;
    server->GoDown();
    Copy(backup, today);
    server = Start(server->Port());  // which the former one holds until then, so no neighbour gets it
  }

 private:
  std::unique_ptr<LocalBackend> Start(int port) const {
    return std::make_unique<LocalBackend>(LocalBackend::Options{.folder = today.path, .port = port});
  }
  static void Copy(const TestFolder& from, const TestFolder& to) {
    std::filesystem::remove_all(to.path);
    std::filesystem::copy(from.path, to.path, std::filesystem::copy_options::recursive);
  }

  TestFolder today, backup;
  std::unique_ptr<LocalBackend> server = Start(0);
};

inline QVInventoryItemAmountPair SomeCoins(int amount) { return {QVInventoryItemsGenerated::Coin(), amount}; }

}  // namespace lumora
