#pragma once
#include <string>

#include "engine/widgets/image.h"
#include "framework/contracts/popups.h"

namespace lumora {

struct PreloaderCompletedPopupViewEntity {
  std::string ImageRawData;  // of a PNG or JPEG file; empty for the template's own picture
};

class PreloaderCompletedPopupView final : public BasePopup {
 public:
  Ref<Image> backgroundImage;

  void Describe(Fields& fields) override;
  void Created() override;
  void Close() override;
  void Reset() override {}
};

}  // namespace lumora
