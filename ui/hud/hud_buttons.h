#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/animation/animator.h"
#include "framework/utilities/variables.h"

namespace lumora {

class Button;
class Text;
struct IAssetsManagerAsync;
struct ILevelManager;
struct ILocalizationManager;
struct IPopupViewManager;
struct IShopViewDisplayHandler;

class JournalButton final : public Component {
 public:
  Ref<Object> icon;  // shows while new tasks wait
  void Describe(Fields& fields) override { fields("icon", icon); }
};

// The button that starts the next level.
class HudPlayButtonContainerView final : public Component {
 public:
  bool IsInviting() const { return isInviting; }  // unused in this game
  void SetInviting(bool inviting);                // the story waits for stars
  void UpdateLevelIndex();
  void EnablePlayBtn(bool on);

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;

 private:
  Ref<Object> checkmark;  // in the text's place when the last level is won
  Ref<Text> text;
  std::string prefix;  // of the level's number
  Ref<Button> playBtn;
  Ref<Animator> playButtonAnimator;
  std::string ToDefaultAnimationTriggerName, ToInvitingAnimationTriggerName;
  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<ILocalizationManager> localization;
  bool isInviting = false;
};

// For a button that opens a popup without data, after those that are open. Unused in this game.
class CallPopupOnClick : public Component {
 public:
  void Click();

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Inject(Injector& needs) override;

 private:
  virtual bool MayOpen() const { return true; }

  std::string popupId;
  std::shared_ptr<IAssetsManagerAsync> assetsManagerAsync;
  std::shared_ptr<IPopupViewManager> popupViewManager;
};

// Unused in this game.
class CallPopupOnClickWithConditions final : public CallPopupOnClick {
 public:
  void Describe(Fields& fields) override;

 private:
  bool MayOpen() const override;
  std::vector<SharedBooleanCondition> booleanConditions;  // empty ones do not count
};

// Not while the shop is open. Unused in this game.
class OpenPopupIfShopAllows final : public CallPopupOnClick {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;

 private:
  bool MayOpen() const override;
  std::shared_ptr<IShopViewDisplayHandler> shopViewDisplayHandler;
};

}  // namespace lumora
