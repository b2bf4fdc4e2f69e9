#include "ui/popups/popups_config.h"

#include <algorithm>

#include "base/zembla_logger.h"

namespace lumora {

void PopupConfigEntity::Describe(Fields& fields) {
  fields("popupId", PopupId);
  fields("templateToInstantiate", TemplateToInstantiate);
  fields("initializationBehaviour", InitializationBehaviour);
  fields("destroyBehaviour", DestroyBehaviour);
  fields("templatePath", TemplatePath);
  fields("pathToInstantiate", PathToInstantiate);
  fields("autoClose", CloseOnBackgroundClick);
}

PopupConfigEntity* PopupsConfigEntity::GetConfig(const std::string& popupId) {
  const auto found = std::ranges::find(Config, popupId, &PopupConfigEntity::PopupId);
  return found == Config.end() ? nullptr : &*found;
}

void PopupsConfigInstaller::InstallBindings(Container& container) {
  container.Bind<lumora::PopupsConfigEntity>().Value(PopupsConfigEntity);
}

void PopupManager::Inject(Injector& needs) {
  needs(popupsConfig);
  needs(container);
}

std::shared_ptr<PopupConfigEntity> PopupManager::GetConfig(const std::string& popupId) {
  for (const auto& list : popupsConfig->GetAll())
    if (PopupConfigEntity* const config = list->GetConfig(popupId)) return {list, config};
  ZemblaLogger::LogError("Popup config for popupId {0} not found!", {popupId});
  return nullptr;
}

void PopupManager::SetupConfig(const std::string& popupConfig, const std::shared_ptr<IAssetsManagerAsync>& assets,
                               Callback success, OnFailure failure) {
  assets->LoadAsync<PopupsConfigInstaller>(
      popupConfig,
      [=, container = container](std::shared_ptr<PopupsConfigInstaller> config) {
        LetGo(*assets);
        Install(*config, *container);
        Call(success);
      },
      std::move(failure));
}

}  // namespace lumora
