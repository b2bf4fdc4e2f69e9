// Draws something of the content into a picture, for everybody who makes it. The game's services stand behind it, but
// for those that only a level has.
#include <cstdio>
#include <cstdlib>

#include "base/files.h"
#include "base/read_number.h"
#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "engine/native/window.h"
#include "engine/objects/template.h"
#include "engine/services/container.h"
#include "engine/widgets/canvas.h"
#include "framework/commands/command_sequence.h"
#include "framework/commands/install_scriptable_object_command.h"
#include "framework/contracts/services.h"
#include "framework/module_frame/modules_settings.h"
#include "game/game.h"

using namespace lumora;

namespace {

constexpr const char* Usage = R"(usage: show ASSET OUT.png [SECONDS [WIDTHxHEIGHT]]

ASSET is a template of the built-in resources, "bundle/template" of an asset bundle, or a scene:
SlotZudaDer, relic_trails/RelicTrail_NoEventPopup, scenes/ShellGame
)";
// In seconds. The preparing step and those before the picture all use it.
constexpr double FrameTime = 1.0 / 60;

// The built-in resources win over a bundle of the same name. Otherwise the first slash divides
// bundle from template: "relic_trails/RelicTrail_NoEventPopup" opens the bundle relic_trails. Null
// means that there is no slash or no such bundle file.
std::shared_ptr<Template> Find(Assets& assets, const std::filesystem::path& content, const std::string& name) {
  if (assets.Resources().Has(name)) return assets.Load<Template>(name);
  const size_t slash = name.find('/');
  const auto bundleFile = content / "AssetBundles" / name.substr(0, slash);
  if (slash == name.npos || !std::filesystem::exists(bundleFile)) return nullptr;
  return assets.OpenBundle(bundleFile)->Load<Template>(name.substr(slash + 1));
}

// What start-up would install, such as what the player's figure can wear.
void InstallConfigs(Container& project, Assets& assets, const std::filesystem::path& content) {
  // Goes through the commands bound for start-up and picks those that install a config. A bundle
  // that cannot be opened or a config that is not in it is passed over, and the rest are still
  // installed.
  for (const auto& bound : project.AllInto<ICommand, PreloaderCommandSequence>())
    if (const auto* const command = dynamic_cast<const BaseInstallScriptableObjectCommand*>(bound.get()))
      if (const auto bundle = assets.OpenBundle(content / "AssetBundles" / command->AssetBundlePath()))
        if (const auto config = bundle->Load<BaseScriptableObjectInstaller>(command->Name())) Install(*config, project);
}

// A copy without what needs more than the game's own services, such as those of a level. It is not active yet.
Object& CloneWithServices(Container& services, const Object& source) {
  World& world = source.GetWorld();
  Object& stage = world.Create("Stage");
  // The stage is switched off before anything is cloned onto it, so the copy does not become
  // active before its services are in place.
  stage.SetActive(false);
  std::vector<Component*> lost;
  Object& copy = world.Clone(source, &stage, [&](Component& component) {
    try {
      services.Inject(component);
    } catch (const ContainerError&) {
      // Only noted here, since the clone is still being made; the components are destroyed once it
      // is complete.
      lost.push_back(&component);
    }
  });
  for (Component* const component : lost) world.Destroy(*component);
  world.Step(FrameTime);
  return copy;
}

// Sets up the game without a scene, loads the asset, lets it run for the given time and writes the
// picture. Returns the exit code: 1 if there is no such template or the file could not be written.
// Errors thrown on the way are left to main.
int Show(const std::string& name, const std::string& file, double seconds, Vec2 size) {
  const std::filesystem::path content = Device::Current().shippedFiles = Device::FindShippedFiles();
  // With no first scene, nothing but the shown object and its helpers is in the world.
  Game game({.firstScene = ""});
  World& world = game.world;
  world.isPlaying = false;
  Container& project = *world.PersistentScene().container;
  QVApi::Init(project.Get<IPlayerProfileManager>()->GetInstance(), {});
  Assets& assets = world.Use<Assets>();
  Window window(world, {.title = name, .size = size});

  // Some use the pictures of others.
  for (const auto& bundle : std::filesystem::directory_iterator(content / "AssetBundles"))
    assets.OpenBundle(bundle.path());
  const auto asset = Find(assets, content, name);
  if (!asset) {
    std::fprintf(stderr, "There is no template \"%s\"\n", name.c_str());
    return 1;
  }
  // Must come before cloning, because a component whose service is not yet bound fails to be
  // injected and is removed from the copy.
  InstallConfigs(project, assets, content);
  Object& shown = CloneWithServices(project, asset->Top());
  // A widget needs a canvas to be drawn on. One that brings none gets a canvas with a portrait
  // reference size; everything else just leaves the stage for the top of the world.
  if (shown.HasRect() && !shown.InChildren<Canvas>()) {
    Canvas& canvas = world.Create("Canvas").Add<Canvas>();
    canvas.referenceSize = {1080, 1920};
    shown.SetParent(&canvas.Owner());
  } else {
    shown.SetParent(nullptr);
  }
  // Only now, under its final parent: on the stage it would have stayed inactive.
  shown.SetActive(true);
  if (!world.First<Camera>()) world.Create("Main Camera").Add<Camera>();
  // Steps as long as the time has not reached the end, so 0.04 seconds give three steps, at 0,
  // 0.017 and 0.033. Zero gives none, and the picture shows the object just after it was
  // activated.
  for (double time = 0; time < seconds; time += FrameTime) world.Step(FrameTime);
  return WriteFile(file, window.Shoot()->EncodePng()) ? 0 : 1;
}

}  // namespace

// Exits with 2 for wrong usage and with 1 if the drawing fails, so that scripts can tell them
// apart.
int main(int count, char** arguments) {
  // The count includes the program's own name, so more than 3 means that SECONDS was given. A
  // number that cannot be read or lies outside 0 to 3600 leaves this empty and leads to the usage
  // text.
  const auto seconds = count > 3 ? ReadNumber(arguments[3], 0.0, 3600.0) : 0.1;
  const auto size = count > 4 ? ReadWindowSize(arguments[4]) : Vec2{540, 960};
  if (count < 3 || count > 5 || !seconds || !size) {
    std::fputs(Usage, stderr);
    return 2;
  }
  // Must precede the window, which Show creates. The last argument 0 keeps a driver that the
  // caller has already set, for instance to watch on a real screen.
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  try {
    return Show(arguments[1], arguments[2], *seconds, *size);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
