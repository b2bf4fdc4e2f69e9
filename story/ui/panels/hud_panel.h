#pragma once
#include <memory>

#include "story/ui/views/base_view.h"

namespace lumora {

class AnimatedPosition;
class Container;
class DialogView;
class LetterBoxView;
class ScreenFadeView;
class SignalBus;
class Template;
class UINavigationService;
struct ScreenFadeActionModel;

// What missions draw over a map: bars, the fade and dialogs. Counters and buttons are those of the game's own HUD.
class HudPanel final : public BasePanel {
 public:
  void Initialize(UINavigationService& navigation);

  void SetBarVisibility(bool top, bool left, bool right);
  void ShowLetterBox(float seconds, Vec2 size, Callback onFinish);
  void HideLetterBox(float seconds, Vec2 size, Callback onFinish);
  void ShowScreenFade(const ScreenFadeActionModel& fade, Callback onHide);
  void CompleteFade();
  DialogView& GetDialogView();  // is made at the first call

  // --- for buttons
  void OnMissionClick();
  void LoadLevel();

  void Inject(Injector& needs) override;
  void Describe(Fields& fields) override;

 private:
  void OnCreate() override;

  Ref<AnimatedPosition> topBar, leftBar, rightBar;
  Ref<LetterBoxView> letterBoxView;
  Ref<ScreenFadeView> screenFadeView;
  Ref<Button> missionButton;  // may be left out
  std::shared_ptr<Template> dialogViewTemplate;

  Ref<DialogView> dialogView;
  std::shared_ptr<Container> container;
  std::shared_ptr<SignalBus> signalBus;
  Ref<UINavigationService> uiNavigationService;
};

}  // namespace lumora
