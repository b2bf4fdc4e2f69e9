#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/time/tween.h"
#include "ui/hud/variant_view.h"

namespace lumora {

class Container;
class Template;

// The panel in which the player selects one of some options and confirms it. They are named "Look1", "Look2" ... It
// comes in from the side, so that no option passes where the button will be: whoever taps one place confirms nothing.
class HudVariantsContainerView final : public Component {
 public:
  std::function<void(const std::string& id)> OnVariantConfirmed;
  Event<const std::string& /*id*/> OnSelectedEvent;
  Event<> OnFadeComplete;

  // True: the answer that was just tried in vain fades now, and the panel stays locked until SetDefaultVariant.
  bool SetVariants(const HudVariants& variants);
  void SetDefaultVariant();  // the first look, or the one that is worn; the button comes once no finger taps
  void SetTrophy(TrophyStatus status) { trophyStatus = status; }
  void Reset();
  void ClearVariantsToAnimate() { variantsToAnimateFade.clear(); }
  void Hide();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Created() override;
  void Update() override;

 private:
  void Add(const std::shared_ptr<HudVariantViewEntity>& variant);
  void OnSelectedHandler(const HudVariantView* selected);
  void OnConfirmHandler();
  void LetConfirm(bool may);
  void Hop();

  Ref<Button> confirmButton, confirmButtonDesaturated;
  Ref<HudVariantDescription> hudVariantDescription;
  std::shared_ptr<Template> hudVariantView;
  Ref<Object> variantsRootObject;
  std::shared_ptr<Container> container;
  std::shared_ptr<IPlayerProfileManager> playerProfileManager;

  std::vector<Ref<HudVariantView>> hudVariantViews;
  Ref<HudVariantView> selectedView, expectedDefaultSelectedVariant;
  std::vector<std::string> variantsToAnimateFade;
  TrophyStatus trophyStatus = TrophyStatus::Golden;
  double calmSince = 0;
  Tween hop;
  bool isLocked = false;
};

}  // namespace lumora
