#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/views.h"
#include "framework/profile/player_profile_entities_container.h"
#include "game/testing.h"
#include "sdk/core/persistence/persistence_manager.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "ui/audio/audio_player_profile.h"

namespace lumora {
namespace {

class SavedPlayer : public GameTest {};

TEST_F(SavedPlayer, PartsThatAreSavedAsNullBeginEmptyAndAreKeptFromThenOn) {
  Launch();
  Json saved = Json::Object();
  for (const ClassInfo* part : Get<ClassTable>()->DerivedFrom<BasePlayerProfile>())
    saved["$ed.PlayerProfileEntities." + PlayerProfileEntitiesContainer::GetKey(*part)] = Json();
  ASSERT_GE(saved.Members().size(), 3u);
  game->Sdk().LoadSettings();
  PersistenceManager file(game->Sdk(), {game->Sdk().paths.User.SaveControllerState});
  ASSERT_TRUE(file.Save(Json::Object({{"Local", saved}, {"LocalIgnore", Json::Object()}})));

  Restart();
  const Guid& coin = QVInventoryItemsGenerated::Coin_Id;
  EXPECT_EQ(Get<ILevelManager>()->GetCurrentLevelIndex(), 1);
  Get<ILevelManager>()->CompleteLevel(Get<ILevelManager>()->GetCurrentLevel());
  Get<IItemsManager>()->GrantItem({coin, 7}, "");
  const int coins = Get<IInventoryManager>()->AmountOf(coin);
  Get<IAudioManager>()->ChangeFxVolumeAndSave(AudioVolume::Disabled);
  EXPECT_EQ(Get<IPlayerProfileManager>()->GetOrEmpty<AudioPlayerProfile>()->FXVolume, AudioVolume::Disabled);
  game->Quit();

  Restart();
  EXPECT_EQ(Get<ILevelManager>()->GetCurrentLevelIndex(), 2);
  EXPECT_EQ(Get<IInventoryManager>()->AmountOf(coin), coins);
}

}  // namespace
}  // namespace lumora
