#pragma once
#include <functional>
#include <vector>

#include "engine/services/container.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/services.h"
#include "framework/contracts/shop.h"
#include "framework/contracts/views.h"
#include "framework/popups/popup.h"
#include "sdk/economy/store/qv_store.h"
#include "ui/hud/map_rest.h"

// An event that sells store packages in a popup whose look comes with it, in an asset bundle of the configuration.
namespace lumora {

struct GameEventsWithSalesConstants {
  static constexpr const char* EVENT_TYPE = "game-event-with-sales";
};

struct GameEventWithSalesEntity : BaseGameEventEntity {
  std::string Title;
  DateTime Ends;                     // in UTC
  std::vector<QVPackage> PackageId;  // those that the store knows
  std::string PopupId, PopupConfigId, AssetBundleName;
};
using Sale = std::shared_ptr<GameEventWithSalesEntity>;

struct GameEventWithSalesMapper : IGameEventMapper<BaseGameEventEntity> {
  GameEvent Map(const QVGameEvent& event) override;
};

// Base of all looks of a sale. One asks for a purchase, and hears what became of it.
class BaseSkinnableSalePopup : public PopupWith<Sale> {
 public:
  std::function<void(BaseSkinnableSalePopup&, const Guid& package)> OnPurchaseStarted;
  std::function<void(BaseSkinnableSalePopup&, bool success)> OnPurchaseCompleted;

  virtual void OnPurchaseStartedHandler() = 0;  // it is open, and may be used
  virtual void OnPurchaseCompletedHandler(bool success) = 0;
};

class GameEventsWithSalesViewManager final : public ITickable {
 public:
  void Inject(Injector& needs);
  // When the player is next on the map: events begin while a loading screen shows, perhaps on the way into a level, and
  // a new player's first minutes belong to the story. At a start the game says hello first.
  void TryToShow(const GameEvent& event);
  void OnMapEntered();
  void OnWelcomed();
  void Tick() override;  // on the story's map they also wait until nothing else wants the player

 private:
  void ShowWaiting();
  void Show(const Sale& sale);
  void Purchase(BaseSkinnableSalePopup& popup, const Guid& package);
  void OnPurchaseCompletedHandler(BaseSkinnableSalePopup& popup, bool success);

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IShopPurchaser> purchaser;
  std::shared_ptr<IMessagePopupViewManager> messages;
  std::shared_ptr<ILocalizationManager> localization;
  PopupOpener popups;
  MapRest rest;
  std::vector<Sale> waiting;
  std::optional<OnPurchaseFailSignal> harmlessEnd;  // of the last purchase
  bool wasOnMap = false, wasWelcomed = false;
};

struct GameEventsWithSalesSubject : IGameEventSubject {
  void Inject(Injector& needs) { needs(view); }
  std::string GameEventType() override { return GameEventsWithSalesConstants::EVENT_TYPE; }
  void Notify(const GameEvent& event) override { view->TryToShow(event); }
  void NotifyEnd(const GameEvent&) override {}  // its popup looks at the clock itself
  std::shared_ptr<GameEventsWithSalesViewManager> view;
};

}  // namespace lumora
