#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/services/signals.h"
#include "framework/cache/cache_manager.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/views.h"
#include "ui/popups/fader_view_manager.h"
#include "ui/popups/popups_config.h"
#include "ui/popups/popups_queue.h"

namespace lumora {

using IPopupsCache = ICacheManager<std::string, Ref<BasePopup>>;

// Opens every popup of the game. Each lies over the one that had the focus, or waits until the screen is free; when it
// closes, the one below has the focus again, or the next one comes. None opens under a loading screen.
class PopupViewManager final : public Component, public IPopupViewManager {
 public:
  static constexpr const char* ObjectName = "PopupViewManager";
  static constexpr const char* CanvasTemplate = "PopupsCanvas";  // outlives the scenes

  void Inject(Injector& needs) override;
  void Describe(Fields&) override {}
  void Update() override;

  BasePopup* CurrentOpenedPopup() override { return focused.Get(); }
  bool IsPopups() override { return CurrentOpenedPopup() != nullptr; }
  void OpenPopup(PopupRequest request, OnFailure failure) override;
  void OpenPopup(PopupRequest request, const std::string& popupConfig, OnFailure failure) override;

  // --- unused in this game
  // Builds those popups ahead that ask for it.
  void PreSetup(const std::shared_ptr<IAssetsManagerAsync>& assetsManager,
                const std::vector<std::shared_ptr<PopupsConfigEntity>>& lists);

 private:
  using OnReady = std::function<void(BasePopup&)>;
  struct Opened {
    Ref<BasePopup> popup;
    Subscription opens, closes;
  };

  void Initialize(const std::shared_ptr<IAssetsManagerAsync>& assetsManager);

  // --- making
  void Create(const std::shared_ptr<PopupConfigEntity>& config, const std::shared_ptr<IAssetsManagerAsync>& assets,
              OnReady ready, OnFailure failure);
  BasePopup& Instantiate(const PopupConfigEntity& config, const Template& pattern);
  Object* FindParent(const PopupConfigEntity& config) const;
  BasePopup* TakeCached(const std::string& popupId);

  // --- opening and closing
  void Show(BasePopup& popup, const PopupRequest& request, const OnFailure& failure);
  void Activate(BasePopup& popup);
  bool ActivateNext();                     // false when none waits
  bool ActivateWaiting(BasePopup& popup);  // false when nobody needs it any more
  bool IsAllCovered() const;
  void OpenCovered();
  bool IsOpen(const BasePopup& popup) const;
  void FocusOn(BasePopup* popup);
  void FocusOnTopmost();
  void HandleOpened(BasePopup& popup);
  void HandleClosed(BasePopup& popup);
  void LeaveTheScreen(BasePopup& popup);
  void GoOn(BasePopup& last);
  void Dispose(BasePopup& popup);

  std::shared_ptr<IAudioManager> audioManager;
  std::shared_ptr<FaderViewManager> faderViewManager;
  std::shared_ptr<IPopupsCache> instantiatedPopups;
  std::shared_ptr<PopupManager> popupManager;
  std::shared_ptr<Container> container;
  std::shared_ptr<SignalBus> signalBus;
  Ref<Object> popupsCanvas;
  bool wasInitialized = false;
  PopupsQueue popupsQueue;
  std::vector<Ref<BasePopup>> covered;  // to be opened at once, but for a loading screen
  Ref<BasePopup> focused;
  std::vector<Opened> opened;  // in the order of their opening
};

}  // namespace lumora
