#include "framework/popups/popup.h"

#include <stdexcept>

#include "engine/services/container.h"

namespace lumora {

const PopupDataEntity& RequestOf(const BasePopup& popup) {
  if (popup.PopupDataEntity()) return *popup.PopupDataEntity();
  throw std::logic_error("The " + popup.Class().fullName + " has no data, as nobody has opened it");
}

void PopupOpener::Inject(Injector& needs) {
  needs(manager);
  needs(assets);
  owner = needs.request.from.weak_from_this();
}

void PopupOpener::InjectOptional(Injector& needs) {
  needs.Optional(manager);
  needs.Optional(assets);
  owner = needs.request.from.weak_from_this();
}

void PopupOpener::Open(PopupDataEntity request, const std::string& popupConfig, OnFailure failure) const {
  if (!manager) return;
  if (!request.BundlesManagerAsync) request.BundlesManagerAsync = assets;
  request.IsObsolete = [owner = owner] { return owner.expired(); };
  if (popupConfig.empty()) return manager->OpenPopup(std::move(request), std::move(failure));
  manager->OpenPopup(std::make_shared<PopupDataEntity>(std::move(request)), popupConfig, std::move(failure));
}

}  // namespace lumora
