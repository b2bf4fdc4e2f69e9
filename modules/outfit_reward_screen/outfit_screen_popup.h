#pragma once
#include <functional>
#include <string>

#include "framework/contracts/customization.h"
#include "framework/popups/popup.h"

namespace lumora {

class Animator;
class Button;
class Text;

struct OutfitScreenDataEntity {
  std::string RewardText;                                                        // the title
  std::function<void(BasePlayerCustomizationInstance&)> InitializationCallback;  // dresses the figure
  std::function<void(bool apply)> ChoiceCallback;
};

// Shows the player's figure in clothes that were won. The choice is told at once, and the screen closes by itself.
class OutfitScreenPopup final : public Popup<"OutfitScreenPopup", OutfitScreenDataEntity> {
 public:
  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Created() override;

 private:
  void Initialized() override;
  void Choose(bool apply);
  Routine CloseAfterOutro();

  Ref<BasePlayerCustomizationInstance> previewInstance;
  Ref<Button> onApplyClicked, onRejectClicked;
  Ref<Text> title;
  Ref<Animator> animator;
  std::function<void(bool)> choiceCallback;
  bool choiceMade = false;
};

}  // namespace lumora
