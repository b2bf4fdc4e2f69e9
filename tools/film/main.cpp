// Plays a level as a player sees it, and puts pictures of one move side by side:
//
//   film LEVEL OUT.png [--taps "3,4 0,7"] [--moves N] [--seed N]
//                      [--from SECONDS] [--every SECONDS] [--pictures N] [--size WIDTHxHEIGHT]
//
// LEVEL is the name of a built-in level or a level document. The greedy player makes the first N moves, then come the
// taps; without any, one more move of the greedy player. The pictures follow the last of them.
#include <cstdio>
#include <cstdlib>
#include <map>
#include <optional>
#include <sstream>

#include "base/files.h"
#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/device/device.h"
#include "engine/device/input.h"
#include "engine/draw/draw.h"
#include "engine/native/window.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "engine/widgets/widgets.h"
#include "framework/contracts/signals.h"
#include "framework/framework_modules.h"
#include "framework/module_frame/install_modules.h"
#include "framework/silent_audio.h"
#include "puzzle/pieces/animation_factory.h"
#include "puzzle/pieces/pieces.h"
#include "puzzle/play/game.h"
#include "puzzle/view/match3_controller.h"
#include "tools/levels/level_source.h"

using namespace lumora;

namespace {

constexpr double FrameTime = 1.0 / 60;

constexpr const char* Scene = R"({
  "name": "Board",
  "children": [
    {"name": "Camera", "position": [0, 0, -10],
     "components": [{"class": "Camera", "isMain": true, "background": "#6b9ec7"}]},
    {"name": "Field",
     "components": [{"class": "Match3FieldView", "field": "Field/Cells", "effectsLayer": "Field/Effects"}],
     "children": [{"name": "Cells"}, {"name": "Effects"}]},
    {"name": "Pool", "components": [{"class": "BehaviourPool"}]},
    {"name": "Canvas", "components": [{"class": "Canvas", "mode": "Camera", "referenceSize": [1080, 1920]}],
     "children": [
       {"name": "Bounds", "rect": {"anchors": [0, 0, 1, 1], "position": [0, -100], "size": [-80, -600]}},
       {"name": "Goals", "rect": {"anchors": [0, 1, 1, 1], "position": [0, -160], "size": [-200, 200]},
        "components": [
          {"class": "ScoresPanel", "originalItemSceneObject": "Canvas/Goals/Goal"},
          {"class": "RowLayout", "alignment": "MiddleCenter", "spacing": 40}],
        "children": [
          {"name": "Goal", "rect": {"size": [150, 150]},
           "components": [{"class": "ScoreItemZudaDer", "image": "Canvas/Goals/Goal/Image",
                           "amountLabel": "Canvas/Goals/Goal/Amount"}],
           "children": [
             {"name": "Image", "rect": {"size": [130, 130]}, "components": [{"class": "Image"}]},
             {"name": "Amount", "rect": {"position": [50, -50], "size": [120, 60]},
              "components": [{"class": "Text", "size": 50}]}]}]}]},
    {"name": "Player",
     "components": [{"class": "Match3Controller", "boardParent": "Field", "cam": "Camera",
                     "fieldBounds": "Canvas/Bounds", "gameBoardUI": "Canvas", "behaviourPool": "Pool"}]}
  ]})";

struct Options {
  std::string level, out, taps, size = "360x640";
  std::optional<int> seed;  // without one, that of the level
  int moves = 0, pictures = 16;
  double every = 0.05, from = 0;
};

// Rows of pictures, from the upper left.
std::shared_ptr<Texture> Arrange(const std::vector<std::shared_ptr<Texture>>& pictures) {
  constexpr int Columns = 8, Gap = 4;
  const int width = pictures[0]->Width() + Gap, height = pictures[0]->Height() + Gap;
  const int count = static_cast<int>(pictures.size()), columns = std::min(Columns, count);
  const int rows = (count + columns - 1) / columns;
  auto sheet = std::make_shared<Texture>(columns * width, rows * height, Pixel{255, 255, 255, 255});
  const std::span<Pixel> to = sheet->Change();
  for (int i = 0; i < count; ++i) {
    const Texture& from = *pictures[static_cast<size_t>(i)];
    const int left = i % columns * width, bottom = (rows - 1 - i / columns) * height;
    for (int y = 0; y < from.Height(); ++y)
      for (int x = 0; x < from.Width(); ++x)
        to[static_cast<size_t>((bottom + y) * sheet->Width() + left + x)] = from.Get(x, y);
  }
  return sheet;
}

int Film(const Options& options) {
  World world;
  Assets& assets = world.Use<Assets>();
  AddEngineContent(assets);
  AddClasses(FrameworkModules(), assets.classes);
  AddBoardViewClasses(assets.classes);
  if (!OpenContent(world, Device::FindShippedFiles())) return 1;
  Vec2 size;
  std::sscanf(options.size.c_str(), "%fx%f", &size.x, &size.y);
  Window window(world, {.title = "Film", .size = size});

  const puzzle::LevelSource source(options.level);
  const int seed = options.seed.value_or(source.OwnSeed().value_or(1));
  const auto level = source.Make(seed);
  level->UseCustomSeed = true;
  level->CustomSeed = seed;
  puzzle::Game game(source.Make(seed), seed);  // the same without a screen, for the greedy player
  const auto container = Container::New();
  const auto signals = std::make_shared<SignalBus>();
  DeclareContractSignals(*signals);
  signals->Declare<OnZudaDerLevelInitedSignal>();
  container->Bind<SignalBus>().Instance(signals);
  container->Bind<IMatch3FieldMediator>().To<Match3FieldMediator>().Single();
  container->Bind<IAnimationFactory>().To<AnimationFactory>().Single();
  container->Bind<puzzle::Match3Level>().Instance(level);
  container->Bind<IAudioManager>().To<SilentAudio>().Single();
  const auto scene = ReadTemplate(world, Json::Parse(Scene), assets.Sources());
  const auto* player = Instantiate(*container, *scene).InChildren<Match3Controller>();

  const auto tap = [&](Vec2Int cell) {
    for (int frame = 0; frame < 3600 && (frame < 5 || player->CoreIsBusy()); ++frame) world.Step(FrameTime);
    game.Tap(cell);
    player->FieldMediator()->ActionApplied.Fire(std::make_shared<puzzle::ChipClickAction>(cell));
  };
  for (int move = 0; move < options.moves; ++move) tap(puzzle::GreedyPlayer(game));
  std::istringstream taps(options.taps);
  Vec2Int cell;
  for (char comma; taps >> cell.X >> comma >> cell.Y;) tap(cell);
  if (options.taps.empty()) tap(puzzle::GreedyPlayer(game));

  std::vector<std::shared_ptr<Texture>> pictures;
  double time = 0, next = options.from;
  while (static_cast<int>(pictures.size()) < options.pictures) {
    world.Step(FrameTime);
    time += FrameTime;
    if (time + FrameTime / 2 < next) continue;
    pictures.push_back(window.Shoot());
    next += options.every;
  }
  return WriteFile(options.out, Arrange(pictures)->EncodePng()) ? 0 : 1;
}

}  // namespace

int main(int count, char** arguments) {
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  Options options;
  const std::map<std::string, std::function<void(const char*)>> settings = {
      {"--taps", [&](const char* value) { options.taps = value; }},
      {"--moves", [&](const char* value) { options.moves = std::atoi(value); }},
      {"--seed", [&](const char* value) { options.seed = std::atoi(value); }},
      {"--every", [&](const char* value) { options.every = std::atof(value); }},
      {"--pictures", [&](const char* value) { options.pictures = std::atoi(value); }},
      {"--from", [&](const char* value) { options.from = std::atof(value); }},
      {"--size", [&](const char* value) { options.size = value; }}};
  bool isRight = count >= 3 && count % 2 == 1;
  for (int i = 3; isRight && i < count; i += 2) {
    const auto setting = settings.find(arguments[i]);
    isRight = setting != settings.end();
    if (isRight) setting->second(arguments[i + 1]);
  }
  if (!isRight) {
    std::fprintf(stderr,
                 "usage: film LEVEL OUT.png [--taps \"3,4 0,7\"] [--moves N] [--seed N]\n"
                 "       [--from SECONDS] [--every SECONDS] [--pictures N] [--size WIDTHxHEIGHT]\n");
    return 2;
  }
  options.level = arguments[1];
  options.out = arguments[2];
  try {
    return Film(options);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
