#pragma once
#include <string>

#include "engine/widgets/image.h"
#include "framework/popups/popup.h"

namespace lumora {

struct PreloaderCompletedPopupViewEntity {
  std::string ImageRawData;  // of a PNG or JPEG file; empty for the template's own picture
};

// Welcomes the player, once a launch.
class PreloaderCompletedPopupView final : public Popup<"PreloaderCompletedPopup", PreloaderCompletedPopupViewEntity> {
 public:
  Ref<Image> backgroundImage;

  void Describe(Fields& fields) override;
  void Created() override;

 private:
  void Initialized() override;
};

}  // namespace lumora
