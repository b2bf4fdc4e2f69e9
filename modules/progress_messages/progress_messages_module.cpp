#include "framework/contracts/levels.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/services.h"
#include "framework/contracts/views.h"
#include "framework/module_frame/bindings.h"
#include "framework/profile/player_profile_entities_container.h"
#include "sdk/content/files/qv_files.h"
#include "sdk/whole/qv_api.h"
#include "ui/hud/map_rest.h"

namespace lumora {
namespace {

// Says what nobody expects of his progress: that the disk has no room for it, or that the server has brought it back.
// Each comes once a start, when the map is at rest.
class ProgressMessages : public ITickable {
 public:
  void Inject(Injector& needs) {
    needs(localization);
    needs(messages);
    needs(profiles);
    rest.Inject(needs);
    watchingDisk = QVFiles::OnWriteSdkStateFileOnDiskFailed().On([this](std::exception_ptr) { isDiskFull = true; });
  }

  void Tick() override {
    constexpr double EnoughRest = 1;
    if (!isDiskFull && !IsBack()) return rest.StartOver();
    if (rest.Seconds().value_or(0) >= EnoughRest) Tell();
  }
  void OnMapEntered() {
    if (!rest.Seconds()) Tell();  // on one without the story
  }

 private:
  void Tell() {
    if (IsBack()) {
      hasToldOfReturn = true;
      return messages->ShowPopup(
          {localization->GetTranslation("Good news!"),
           localization->GetTranslation("Your progress is back. You can go on where you left off.")});
    }
    if (!isDiskFull) return;
    const bool isSaved = QVApi::SaveUnsaved();  // then it was full for a moment only
    isDiskFull = false;
    if (isSaved) return;
    watchingDisk.End();
    messages->ShowPopup(
        {localization->GetTranslation("Not saved yet"),
         localization->GetTranslation("Your device seems to be full. Keep the game open: it saves everything as "
                                      "soon as there is some room.")});
  }

  // Who has reinstalled the game without the server has begun anew, and seen nothing of what he had.
  bool IsBack() {
    const auto* const own = dynamic_cast<PlayerProfileEntitiesContainer*>(profiles->GetInstance().get());
    return !hasToldOfReturn && own && own->WasBehind() && QVApi::HasBegunAlone();
  }

  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<IMessagePopupViewManager> messages;
  std::shared_ptr<IPlayerProfileManager> profiles;
  MapRest rest;
  Subscription watchingDisk;
  bool isDiskFull = false, hasToldOfReturn = false;
};

struct ProgressMessagesInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<ProgressMessages>().ToSelf().Single();
    project.Bind<ITickable>().From<ProgressMessages>(module).Single();
    const auto onMapEntered = [](Container& module, const auto&) { module.Get<ProgressMessages>()->OnMapEntered(); };
    Handle<OnRegionsEnteredSignal>(module, onMapEntered);  // each kind of map has regions
    Handle<OnLevelsEnteredSignal>(module, onMapEntered);
  }
};

}  // namespace

ModuleLibrary ProgressMessagesModule() { return Library<ProgressMessagesInstaller>("Lumora-ProgressMessages"); }

}  // namespace lumora
