#include "engine/device/device.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/shop.h"
#include "framework/module_frame/bindings.h"
#include "modules/social_network/facebook_error_handling_manager.h"
#include "modules/social_network/facebook_friends_manager.h"
#include "modules/social_network/facebook_identity_manager.h"
#include "modules/social_network/facebook_messages_manager.h"
#include "modules/social_network/facebook_profile_photo_manager.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {
namespace {

// Tells the social network how the game is used.
struct FacebookAnalyticsManager {
  void OnLevelCompleted(int levelNumber) {
    const Json parameters = Json::Object({{"fb_level", levelNumber}});
    Device::Current().socialNetwork->LogAppEvent("fb_mobile_level_achieved", {}, parameters);
  }
  void OnPurchaseSuccess(const std::string& /*packageId*/) {}  // the network hears of purchases from the stores
};

// The game does not wait for the network.
class FacebookCommand : public SimpleCommand {
 public:
  int Order() const override { return -10; }
  std::string Description() const override { return "Facebook Setup"; }
  void Inject(Injector& needs) { needs(identity); }
  void Run() override {
    SdkRuntime::Required()
        .behaviour.FocusChanged
        .On([weak = std::weak_ptr(identity)](bool hasFocus) {
          if (const auto identity = weak.lock()) identity->OnGameFocusChanged(hasFocus);
        })
        .Forever();
    identity->InitializePlatform([] {});
  }

 private:
  std::shared_ptr<ISocialIdentity> identity;
};

void FacebookSignalsInstaller(Container& module) {
  Handle<OnLevelCompletedSignal>(module, [](Container& module, const auto& signal) {
    module.Get<FacebookAnalyticsManager>()->OnLevelCompleted(signal.LevelNum);
  });
  Handle<OnHardCurrencyPurchaseInitiatedSignal>(module, [](Container& module, const auto& signal) {
    const Offer& offer = signal.PurchasedOffer.OfferConfigEntity;
    module.Get<FacebookAnalyticsManager>()->OnPurchaseSuccess(offer ? offer->TallyholdPackageId.Text() : "");
  });
}

struct FacebookProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    project.Bind<ISocialErrorHandling>().To<FacebookErrorHandlingManager>().Single();
    project.Bind<ISocialIdentity>().To<FacebookIdentityManager>().Single();
    project.Bind<ISocialFriends>().To<FacebookFriendsManager>().Single();
    project.Bind<ISocialProfilePhoto>().To<FacebookProfilePhotoManager>().Single();
    project.Bind<ISocialMessages>().To<FacebookMessagesManager>().Single();
    project.Bind<FacebookAnalyticsManager>().ToSelf().Single();
    AddCommand<FacebookCommand>(module);
    FacebookSignalsInstaller(module);
  }
};

}  // namespace

// The player's account at the social network, the friends and the requests among them. This game has no button for
// that, and only tells the network of starts and won levels.
ModuleLibrary SocialNetworkModule() { return Library<FacebookProjectInstaller>("Zembla-Modules-Facebook"); }

}  // namespace lumora
