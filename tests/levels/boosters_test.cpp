#include "framework/config/list_repository.h"
#include "framework/contracts/inventory.h"
#include "game/testing.h"
#include "modules/puzzle/pregame_boosters_popup.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "tests/players/story_player.h"

namespace lumora {
namespace {

using ItemIds = QVInventoryItemsGenerated;

// Rockets and moves, three for 10 crystals. The other boosters are locked.
struct SomeBoosters : ListRepository<BoosterConfigEntity> {
  using ListRepository::GetAll;
  std::vector<Entity> GetAll() override {
    std::vector<Entity> boosters;
    for (const Guid& item : {ItemIds::RocketPreGameBooster_Id, ItemIds::PlusXMovesPreGameBooster_Id}) {
      auto booster = std::make_shared<BoosterConfigEntity>();
      booster->BoosterItemId = item;
      booster->BoosterAmount = 3;
      booster->PriceItem = ItemIds::Crystal_Id;
      booster->PriceAmount = 10;
      booster->IsEnabled = true;
      boosters.push_back(std::move(booster));
    }
    return boosters;
  }
};
struct SomeBoostersInstaller : BaseProjectInstaller {
  static constexpr int Order = 1000;
  void InstallBindings(Container& project) override {
    project.Rebind<IRepository<BoosterConfigEntity>>().To<SomeBoosters>().Single();
  }
};

class BoostersOnOffer : public GameTest {
 protected:
  BoostersOnOffer() {
    ModuleLibraries modules = GameModules();
    modules.push_back({"SomeBoosters", Installers<SomeBoostersInstaller>()});
    Launch(std::move(modules));
    player = std::make_unique<Player>(*game);
  }

  int Amount(const Guid& item) { return Get<IInventoryManager>()->AmountOf(item); }
  void Spend(const Guid& item, int amount) { Get<IItemsManager>()->DisposeItem({item, amount}, ""); }
  bool IsChosen(const std::string& booster) {
    return game->world.Find(booster)->Get<PregameBoosterButtonView>()->IsChecked();
  }

  std::unique_ptr<Player> player;
};

class PregameBoosters : public BoostersOnOffer {
 protected:
  PregameBoosters() { StoryPlayer(*player, game->world).Arrive(); }
};

// Also when the level is left at once.
TEST_F(PregameBoosters, AreSpentWhenTheLevelBegins) {
  player->Tap("Play");
  player->Tap("Got it!");  // the offer waits for the tutorial
  player->SeePopup("PregameBoosterPopup");
  for (const char* booster : {"Rocket", "Bomb", "PlusThreeMoves"}) player->Tap(booster);
  EXPECT_EQ(Amount(ItemIds::RocketPreGameBooster_Id), 1);
  player->Tap("Play");
  player->SeeMovesLeft(12 + 3);
  for (const char* button : {"Leave", "Leave"}) player->Tap(button);
  player->SeeScene("Region01Scene");
  EXPECT_EQ(Amount(ItemIds::RocketPreGameBooster_Id), 0);
  EXPECT_EQ(Amount(ItemIds::BombPreGameBooster_Id), 1);
  EXPECT_EQ(Amount(ItemIds::PlusXMovesPreGameBooster_Id), 0);
}

// Another device has spent the last rocket meanwhile.
TEST_F(PregameBoosters, AreSpentAlsoBesideOneThatIsGone) {
  player->Tap("Play");
  player->Tap("Got it!");
  player->SeePopup("PregameBoosterPopup");
  for (const char* booster : {"Rocket", "PlusThreeMoves"}) player->Tap(booster);
  Spend(ItemIds::RocketPreGameBooster_Id, 1);
  player->Tap("Play");
  ExpectError("Can't dispose item");
  player->SeeMovesLeft(12 + 3);
  EXPECT_EQ(Amount(ItemIds::PlusXMovesPreGameBooster_Id), 0);
}

TEST_F(PregameBoosters, CanBeBoughtWhenThereAreNone) {
  Spend(ItemIds::RocketPreGameBooster_Id, 1);
  Spend(ItemIds::Crystal_Id, Amount(ItemIds::Crystal_Id) - 9);
  player->Tap("Play");
  player->Tap("Got it!");  // the offer waits for the tutorial
  player->SeePopup("PregameBoosterPopup");
  player->Tap("Rocket");
  EXPECT_FALSE(IsChosen("Rocket"));

  player->Tap("More");
  player->SeePopup("BuyPregameBoosterPopup");
  player->Tap("Buy");
  player->SeePopup("ShopView");
  player->Tap("Close");
  player->SeePopup("BuyPregameBoosterPopup");
  Get<IItemsManager>()->GrantItem({ItemIds::Crystal_Id, 1}, "");
  player->Tap("Buy");
  player->SeePopup("PregameBoosterPopup");
  EXPECT_EQ(Amount(ItemIds::RocketPreGameBooster_Id), 3);
  EXPECT_EQ(Amount(ItemIds::Crystal_Id), 0);
  player->Tap("Rocket");
  EXPECT_TRUE(IsChosen("Rocket"));
}

// All popups of the game that may be dismissed lie on this road.
TEST_F(BoostersOnOffer, ATapBesideClosesEveryPopupThatAsksForNoDecision) {
  const auto dismiss = [&](const std::string& id) {
    player->SeePopup(id);
    player->TapBeside();
  };
  dismiss("PreloaderCompletedPopup");
  player->SeeScene("Region01Scene");
  StoryPlayer(*player, game->world).Listen();
  Get<IMessagePopupViewManager>()->ShowPopup({"Oops!", "Something went wrong."});
  dismiss("MessagePopup");
  player->SeeScene("Region01Scene");

  Spend(ItemIds::RocketPreGameBooster_Id, 1);
  Spend(ItemIds::Crystal_Id, Amount(ItemIds::Crystal_Id));
  for (const char* button : {"Play", "Got it!", "More", "Buy", "Close"}) player->Tap(button);
  dismiss("BuyPregameBoosterPopup");
  dismiss("PregameBoosterPopup");
  player->Wait(1);
  player->SeePopup("PregameBoosterPopup");  // it stays

  for (const char* button : {"Play", "Leave"}) player->Tap(button);
  dismiss("QuitGamePopup");
  player->SeeScene("ZudaDerGameScene");
}

}  // namespace
}  // namespace lumora
