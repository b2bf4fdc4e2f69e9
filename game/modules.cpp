#include "framework/framework_modules.h"
#include "game/game.h"

namespace lumora {

// A line for each module. A profile (content/resources/profiles) says which of them it leaves out.
ModuleLibraries GameModules() {
  const ModuleLibraries own{
      // the shell
      LUMORA_MODULE(CrashReportsModule),
      LUMORA_MODULE(PlayerNotificationsModule),
      LUMORA_MODULE(AssetBundlesModule),
      LUMORA_MODULE(SpriteAtlasesModule),
      LUMORA_MODULE(CameraModule),
      LUMORA_MODULE(FrameRateModule),
      LUMORA_MODULE(IconMapModule),
      LUMORA_MODULE(UserInfoModule),
      LUMORA_MODULE(LocalizationModule),
      LUMORA_MODULE(PopupModule),
      LUMORA_MODULE(PopupViewModule),
      LUMORA_MODULE(MessagePopupsModule),
      LUMORA_MODULE(AudioModule),
      LUMORA_MODULE(HudModule),
      LUMORA_MODULE(SettingsModule),
      LUMORA_MODULE(LumoraSettingsModule),
      LUMORA_MODULE(TopPanelModule),
      LUMORA_MODULE(BottomStatePanelModule),
      LUMORA_MODULE(CurrencyTextsModule),
      LUMORA_MODULE(NewStartModule),
      LUMORA_MODULE(ProgressMessagesModule),
      // around the levels
      LUMORA_MODULE(InventoryModule),
      LUMORA_MODULE(InventoryPopupModule),
      LUMORA_MODULE(InventoryScreenModule),
      LUMORA_MODULE(StartCurrencyModule),
      LUMORA_MODULE(LootBoxesModule),
      LUMORA_MODULE(RewardsModule),
      LUMORA_MODULE(ShowableRewardsModule),
      LUMORA_MODULE(CouponsModule),
      LUMORA_MODULE(CustomizationShopModule),
      LUMORA_MODULE(ShopModule),
      LUMORA_MODULE(OfferProviderModule),
      LUMORA_MODULE(ShopViewModule),
      LUMORA_MODULE(LevelProgressModule),
      LUMORA_MODULE(RelicTrailsModule),
      LUMORA_MODULE(LivesModule),
      LUMORA_MODULE(HudLivesModule),
      LUMORA_MODULE(GenericRewardScreenModule),
      LUMORA_MODULE(ChestsModule),
      LUMORA_MODULE(ChestOpeningFlowModule),
      LUMORA_MODULE(ChestNotificationsModule),
      LUMORA_MODULE(LocalNotificationsModule),
      LUMORA_MODULE(ReEngagementModule),
      LUMORA_MODULE(PlayerCustomizationModule),
      LUMORA_MODULE(OutfitRewardScreenModule),
      LUMORA_MODULE(TimeBonusModule),
      // outside services
      LUMORA_MODULE(SocialNetworkModule),
      // the story
      LUMORA_MODULE(VarovUvazedeModule),
      LUMORA_MODULE(BrackwaterModule),
      LUMORA_MODULE(VarovUvazedeUIModule),
      LUMORA_MODULE(VignetteModule),
      LUMORA_MODULE(TextShowModule),
      LUMORA_MODULE(TasksModule),
      LUMORA_MODULE(ObjectBubblesModule),
      LUMORA_MODULE(NarrativesModule),
      LUMORA_MODULE(AchievementsModule),
      LUMORA_MODULE(StoryMapEntranceModule),
      // around the map
      LUMORA_MODULE(LevelMapModule),
      LUMORA_MODULE(WholeMapModule),
      LUMORA_MODULE(SeparatedMapModule),
      LUMORA_MODULE(RegionListModule),
      LUMORA_MODULE(MapReturnModule),
      LUMORA_MODULE(MapScreenModule),
      LUMORA_MODULE(ComingSoonModule),
      LUMORA_MODULE(MapIconsModule),
      LUMORA_MODULE(GameEventsModule),
      LUMORA_MODULE(GameEventsWithLevelsModule),
      LUMORA_MODULE(GameEventsWithSalesModule),
      LUMORA_MODULE(MissionRewardsModule),
      LUMORA_MODULE(RewardParticlesModule),
      LUMORA_MODULE(MiniGamesModule),
      LUMORA_MODULE(ShellGameModule),
      LUMORA_MODULE(TutorialEngineModule),
      LUMORA_MODULE(MapTutorialsModule),
      // the puzzle
      LUMORA_MODULE(BoardViewModule),
      LUMORA_MODULE(PuzzleLevelsModule),
      LUMORA_MODULE(PuzzleModule),
      LUMORA_MODULE(GameplayTutorialsModule),
      LUMORA_MODULE(LevelToolsModule),
      LUMORA_MODULE(SimpleFieldModule),
      LUMORA_MODULE(DiceGameModule),
      // for the makers
      LUMORA_MODULE(AnalyticsModule),
      LUMORA_MODULE(BrackwaterAnalyticsModule),
  };
  ModuleLibraries modules = FrameworkModules();
  modules.insert(modules.end(), own.begin(), own.end());
  return modules;
}

}  // namespace lumora
