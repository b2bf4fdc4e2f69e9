#pragma once
#include "story/ui/actions/ui_action_models.h"
#include "story/ui/views/base_view.h"

namespace lumora {

class ChangeViewAnimationController;
class Image;
class Text;
class UINavigationService;

// A note that comes, stays for its time or until it is tapped, goes, and then calls back.
class NotificationPanel final : public BaseDataContextPanel<ShowNotificationActionModel> {
 public:
  void Initialize(UINavigationService& navigation, const ShowNotificationActionModel& note, Callback onHide);
  using BaseDataContextView::Initialize;

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void OnCreate() override;
  void OnInitialize() override;
  void StartWait();
  bool EndWait();  // false: it was not waiting

  Ref<Image> backgroundImage, iconImage;
  Ref<Text> titleText, descriptionText;
  Ref<Button> panelButton;
  Ref<ChangeViewAnimationController> changeViewAnimationController;

  Ref<UINavigationService> uiNavigation;
  Callback onHideCallback;
  bool wait = false;
};

}  // namespace lumora
