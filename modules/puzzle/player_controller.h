#pragma once
#include <memory>

#include "engine/services/container.h"
#include "engine/widgets/image.h"
#include "framework/contracts/assets.h"
#include "framework/popups/popup.h"
#include "puzzle/view/level_end.h"

namespace lumora {

// The picture behind the board, and the way out of the level.
class PlayerController final : public Component {
 public:
  Ref<Image> background;

  void OnLevelExitHandler();  // asks first

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Created() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  PopupOpener popups;
  std::shared_ptr<ZudaDerLevelConfigEntity> level;
  std::shared_ptr<Sprite> boundSprite;  // that of the story's chapter
};

}  // namespace lumora
