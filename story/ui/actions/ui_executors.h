#pragma once
#include <memory>
#include <optional>

#include "engine/services/container.h"
#include "framework/contracts/views.h"
#include "story/missions/actions/executor.h"
#include "story/ui/actions/ui_action_models.h"

// The actions that put something on the screen. What they have put there stays when they end.
namespace lumora {

class DialogView;
class NpcView;
class StoryBubbleView;
class UINavigationService;
struct IPlayerCustomizationManager;

UINavigationService& NavigationOf(IStoryService& story);  // throws before the map has its user interface

template <class T>
class UiExecutor : public ExecutorOf<T> {
 public:
  using ExecutorOf<T>::ExecutorOf;

 protected:
  UINavigationService& Navigation() const { return NavigationOf(*this->storyService); }
  // Completes the action, unless that was reset or dropped meanwhile.
  Callback Completion() {
    return [self = Ref(this)] {
      if (self && self->ActionRunning()) self->OnComplete();
    };
  }
  // An action may outlast its mission. Then its panel can go with the map, and never call back.
  void EndWith(Alive& shown) { panel = Ref(shown); }
  void CheckOnComplete() override {
    if (panel && !*panel) this->OnComplete();
  }

 private:
  std::optional<Ref<Alive>> panel;
};

// One that tells the player something, in the player's language.
template <class T>
class SpeakingExecutor : public UiExecutor<T> {
 public:
  using UiExecutor<T>::UiExecutor;
  void Inject(Injector& needs) override { needs(localization); }

 protected:
  std::shared_ptr<ILocalizationManager> localization;
};

class ScreenFadeExecutor final : public UiExecutor<ScreenFadeActionModel> {
  using UiExecutor::UiExecutor;
  void Execute() override;
  void OnReset() override;  // a fade that is under way jumps to its end
};

class LetterBoxExecutor final : public UiExecutor<LetterBoxActionModel> {
  using UiExecutor::UiExecutor;
  void Execute() override;
};

class VignetteExecutor final : public UiExecutor<VignetteActionModel> {
 public:
  using UiExecutor::UiExecutor;
  void Inject(Injector& needs) override;

 private:
  void Execute() override;
  void OnReset() override;  // hides what it has shown

  std::shared_ptr<IVignetteViewManager> vignetteViewManager;
};

// Does not wait for the letters.
class TextExecutor final : public SpeakingExecutor<TextActionModel> {
  using SpeakingExecutor::SpeakingExecutor;
  void Execute() override;
  void OnReset() override;  // hides what it has shown
};

class ShowNotificationExecutor final : public SpeakingExecutor<ShowNotificationActionModel> {
  using SpeakingExecutor::SpeakingExecutor;
  void Execute() override;
};

// Lasts until its bubble has closed.
class BubbleNpcExecutor final : public SpeakingExecutor<BubbleNpcActionModel> {
  using SpeakingExecutor::SpeakingExecutor;
  void Execute() override;
  void OnReset() override;

  Ref<StoryBubbleView> bubbleUi;
};

// One line of a dialog, until the player has read it. Meanwhile a bubble shows who speaks, and the camera keeps him in
// the picture; the others, too, if there is room for all.
class ShowDialogExecutor final : public SpeakingExecutor<ShowDialogActionModel> {
 public:
  using SpeakingExecutor::SpeakingExecutor;
  void Inject(Injector& needs) override;

 private:
  void Execute() override;
  void CheckOnComplete() override;
  void OnReset() override;  // closes the dialog, if the line still shows
  void SetupSlot(DialogView& view, DialogCharacterSlot slot);
  void ShowBubbleForActiveNPC();
  void HideLastTextBubble();
  std::string NameOf(const NpcView& person) const;

  std::shared_ptr<IPlayerCustomizationManager> figures;
  Ref<DialogView> dialog;
  Ref<NpcView> activeNpc;
  std::vector<Ref<NpcView>> people;  // in the slots
  Ref<StoryBubbleView> lastActiveBuubleUI;
};

}  // namespace lumora
