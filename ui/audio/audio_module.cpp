#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "framework/module_frame/bindings.h"
#include "framework/module_frame/main_installer.h"
#include "ui/audio/sound_signals.h"

namespace lumora {
namespace {

// Puts a template's sounds below the project's object, where they play on through all scenes.
std::function<std::shared_ptr<SoundContainer>(const Request&)> FromTemplate(std::shared_ptr<Template> pattern) {
  return [pattern = std::move(pattern)](const Request& request) -> std::shared_ptr<SoundContainer> {
    Object& sounds = Instantiate(request.from, *pattern, &NewProjectObject(request.from, "Sounds"));
    sounds.name = pattern->Top().name;
    return {std::shared_ptr<void>(), sounds.Get<SoundContainer>()};
  };
}

struct AudioProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<AudioProjectInstaller> FullName = "Zembla.Modules.Audio.Installers.AudioProjectInstaller";
  static constexpr int Order = 1;
  void InstallModuleBindings(Container& module, Container& project) override {
    Assets& assets = project.Get<World>()->Use<Assets>();
    if (const auto list = assets.Load<SoundContainerList>("ContainerList"))
      for (const auto& pattern : list->SoundContainers)
        if (pattern && pattern->Top().Get<SoundContainer>())
          module.Bind<SoundContainer>().By(FromTemplate(pattern)).Single();
    module.Bind<DefaultTracks>().Instance(OrDefault(FindTracks(assets)));
    module.Bind<SoundTransitionSettings>().Instance(
        OrDefault(assets.Load<SoundTransitionSettings>("SoundTransitionSettings")));
    Provide<SoundManager, IAudioManager>(module);
    project.Bind<ILateTickable>().From<SoundManager>(module);
    SoundSignalsInstaller::Install(module);
  }

  static std::shared_ptr<DefaultTracks> FindTracks(Assets& assets) {
    const auto music = assets.Load<Template>("SoundContainerMusic");
    return music ? std::shared_ptr<DefaultTracks>(music, music->Top().Get<DefaultTracks>()) : nullptr;
  }
  template <class T>
  static std::shared_ptr<T> OrDefault(std::shared_ptr<T> found) {
    return found ? found : std::make_shared<T>();
  }
};

}  // namespace

ModuleLibrary AudioModule() {
  return Library<AudioProjectInstaller, AudioPlayerProfile, DefaultTracks, SoundContainer, SoundContainerList,
                 SoundTransitionSettings>("Zembla-Modules-Audio");
}

}  // namespace lumora
