#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/template.h"
#include "framework/config/list_repository.h"
#include "framework/contracts/assets.h"
#include "framework/module_frame/modules_settings.h"

namespace lumora {

enum class PopupOpenType {
  Immediate,  // built ahead of time, by PopupViewManager::PreSetup
  Lazy        // built when it is first opened
};
template <>
inline constexpr std::string_view EnumNames<PopupOpenType>[] = {"Immediate", "Lazy"};

enum class PopupCloseType {
  Destroy,
  Cache,     // kept for the next time
  DoNothing  // left as it is
};
template <>
inline constexpr std::string_view EnumNames<PopupCloseType>[] = {"Destroy", "Cache", "DoNothing"};

// Where the view of one popup comes from, and where it goes.
struct PopupConfigEntity {
  std::string PopupId;
  std::shared_ptr<Template> TemplateToInstantiate;
  std::string TemplatePath;  // in the bundle of whoever opens it; for entries that name no template themselves
  PopupOpenType InitializationBehaviour = PopupOpenType::Immediate;  // for PreSetup alone
  PopupCloseType DestroyBehaviour = PopupCloseType::Destroy;
  std::string PathToInstantiate = "Canvas";  // name of the object that it is put under
  bool CloseOnBackgroundClick = true;

  void Describe(Fields& fields);
};

// The popups of one module.
struct PopupsConfigEntity {
  std::vector<PopupConfigEntity> Config;
  void Describe(Fields& fields) { fields("Config", Config); }
  PopupConfigEntity* GetConfig(const std::string& popupId);  // null for none
};

// The asset that brings them into the game:
//
//   {"class": "PopupsConfigInstaller", "PopupsConfig": {"Config": [
//     {"popupId": "LivesPopup", "templateToInstantiate": "LivesPopup"}]}}
class PopupsConfigInstaller : public BaseScriptableObjectInstaller {
 public:
  lumora::PopupsConfigEntity PopupsConfigEntity;
  void Describe(Fields& fields) override { fields("PopupsConfig", PopupsConfigEntity); }
  void InstallBindings(Container& container) override;
};

// All lists that are bound where it is made.
class PopupsConfigRepository : public ListRepository<PopupsConfigEntity> {
 public:
  using ListRepository<PopupsConfigEntity>::GetAll;
  void Inject(Injector& needs) { needs(container); }
  std::vector<Entity> GetAll() override { return container->All<PopupsConfigEntity>(); }

 private:
  std::shared_ptr<Container> container;
};

class PopupManager {
 public:
  void Inject(Injector& needs);

  // The first entry of this id in all lists; null, and a line in the log, when there is none.
  std::shared_ptr<PopupConfigEntity> GetConfig(const std::string& popupId);
  // Installs one more list.
  void SetupConfig(const std::string& popupConfig, const std::shared_ptr<IAssetsManagerAsync>& assetsManager,
                   Callback success, OnFailure failure);

 private:
  std::shared_ptr<IRepository<PopupsConfigEntity>> popupsConfig;
  std::shared_ptr<Container> container;
};

}  // namespace lumora
