#pragma once
#include <array>
#include <optional>
#include <vector>

#include "engine/objects/bound_event.h"
#include "story/ui/dialog/dialog_slot.h"
#include "story/ui/views/base_view.h"

// The portraits of a dialog.
namespace lumora {

class Animator;
class Image;
class LocalizedText;

// A name plate, which its animator shows while "Visible" is set.
class CharacterSlotTitleView final : public Component {
 public:
  void Setup(const CharacterSlotViewModel& model);
  void SetVisible(bool visible);
  void Describe(Fields& fields) override;

 private:
  Ref<Animator> animator;
  Ref<LocalizedText> titleText;
  Ref<Image> titleImage;
  bool isLeftNamePlate = false;
};

// One portrait. Its object stays active: what the template binds to its four events makes it come, speak, listen and
// go.
class CharacterSlotView final : public BaseView {
 public:
  enum class SLotState { None, Active, Deactive };
  SLotState SLotStateValue = SLotState::None;
  bool IsActive() const { return SLotStateValue == SLotState::Active; }

  void SetupSlot(const CharacterSlotViewModel& model);  // the portrait stands on its pivot, in its own size
  void Show() override;
  void Hide() override;
  void Activate();  // in front of the others
  void DeActivate();
  void ShowHelpViews();  // its name plate, if it speaks
  void HideHelpViews();

  void Describe(Fields& fields) override;
  void Created() override {}
  void LateUpdate() override;

 private:
  void ShowFigure();

  CharacterSlotViewModel cachedSlotModel;
  Ref<Image> characterImage;
  Ref<Object> figure;  // beside the image, in its colour
  std::shared_ptr<Template> figureSource;
  Ref<CharacterSlotTitleView> title;
  BoundEvent<> OnShowSlot, OnHideSlot, OnActivatedSlot, OnDeactivatedSlot;
};

class CharacterSlotsView final : public Component {
 public:
  // --- for the next ShowCharactersInSlots()
  void SetupCharacterInSlot(DialogCharacterSlot slot, bool enabled, CharacterSlotViewModel model);
  DialogCharacterSlot activeCharacterSlot = DialogCharacterSlot::Slot1;

  void ShowCharactersInSlots();
  void HideCharactersInSlots();
  void ShowTitles();  // the speaker's, and no other
  void HideTitles();

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  struct Slot {
    std::optional<CharacterSlotViewModel> model;
    bool isShown = false;
  };
  std::vector<Ref<CharacterSlotView>> characterSlots;
  std::array<Slot, CHARECTER_SLOT_COUNT> slots;
};

}  // namespace lumora
