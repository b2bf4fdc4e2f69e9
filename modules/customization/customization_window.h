#pragma once
#include <memory>
#include <string>

#include "engine/animation/animator.h"
#include "framework/contracts/customization.h"
#include "framework/contracts/services.h"
#include "framework/popups/popup.h"

namespace lumora {

class CustomizationPopup;
class CustomizationsList;

// The screen on which the player makes the figure: two models, of which one is chosen and dressed.
class CustomizationWindowManager final : public Component {
 public:
  using WindowType = CustomizationPopupData::WindowType;
  WindowType Type{};

  void Init(WindowType type);

  // --- for the screen's buttons
  void SelectMale() { Choose(Gender::Male); }
  void SelectFemale() { Choose(Gender::Female); }
  void StartOver();     // back to the choice between the two
  void ResetPreview();  // both as they were proposed at first
  void Randomize();
  void PressDone();
  void Close();  // without a change

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Inject(Injector& needs) override;
  void Created() override;

 private:
  using Parts = IPlayerCustomizationManager::Shown;
  struct Figure {
    Ref<BasePlayerCustomizationInstance> instance;
    Ref<Animator> animator;
    Parts parts;  // as it was proposed
  };
  Figure& FigureOf(Gender gender) { return gender == Gender::Male ? male : female; }

  void Choose(Gender gender);
  void Show(const char* trigger);
  void OnItemSelected(const std::string& categoryId, const std::string& itemId, bool byPlayer);
  void React();
  void AskForName();
  void Save();

  Ref<Animator> animator;
  Ref<CustomizationPopup> popup;
  Ref<CustomizationsList> customizationList;
  Figure male, female;
  float impressedAnimationChance = 0, satisfiedAnimationChance = 0;

  PopupOpener popups;
  std::shared_ptr<IRandomNameSelector> randomNameSelector;
  std::shared_ptr<IPlayerCustomizationManager> customizationManager;
  std::shared_ptr<IRandomManager> randomManager;

  Ref<BasePlayerCustomizationInstance> modelInstance;  // the one that shows
  Ref<Animator> modelAnimator;
  bool isAnimatorIdle = true;
  Gender newGender{};
  std::string characterName;
  bool isRandomCustomization = false;
};

class CustomizationPopup final : public Popup<"LM_CustomizationScreen", CustomizationPopupData> {
 public:
  void StartClose();  // with its closing animation

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Inject(Injector& needs) override;
  void Created() override;
  void Open() override;
  void Close() override;

 private:
  Ref<Object> cross;
  Ref<CustomizationWindowManager> windowManager;
  Ref<Animator> animator;
  std::shared_ptr<SignalBus> signalBus;
  bool isClosing = false;
};

}  // namespace lumora
