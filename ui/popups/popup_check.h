#pragma once
#include <string>
#include <string_view>

#include "engine/services/container.h"
#include "framework/config/config_check.h"
#include "ui/popups/popups_config.h"

namespace lumora {

// For checks of content: refuses a value that names no popup of this class. The lists are those of the container.
template <class View>
void ExpectPopup(Container& container, const QVConfigGroup& node, std::string_view path) {
  const std::string id = node.GetString(path);
  for (const auto& list : container.All<PopupsConfigEntity>()) {
    const PopupConfigEntity* const popup = list->GetConfig(id);
    if (popup && popup->TemplateToInstantiate && popup->TemplateToInstantiate->Top().Get<View>()) return;
  }
  Refuse(node, path, "there is no such window \"" + id + '"');
}

}  // namespace lumora
