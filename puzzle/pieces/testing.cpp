#include "puzzle/pieces/testing.h"

#include "framework/framework_modules.h"
#include "framework/module_frame/install_modules.h"
#include "puzzle/pieces/animation_factory.h"

namespace lumora {

void TestBoard::GameAnimations(Container& scene) { scene.Bind<IAnimationFactory>().To<AnimationFactory>().Single(); }

void TestBoard::Register(const std::string& view) {
  pool->RegisterInPool(ReadTemplate(world, Json::Parse(view), world.Use<Assets>().Sources()), 1);
}

void TestBoard::RegisterView(const std::string& className, const std::string& fields) {
  Register(R"({"name": "View", "components": [{"class": ")" + className + "\", " + fields +
           R"(}], "children": [{"name": "Base"}, {"name": "FX"}]})");
}

bool TestBoard::Rest() {
  for (int frames = 0; frames < 60 * 60 && controller->CoreIsBusy(); ++frames) Step();
  return !controller->CoreIsBusy();
}

void TestBoard::Tap(Vec2Int slot) {
  Input& input = world.Use<Input>();
  while (input.IsDown()) Step();
  const Vec2 at = Camera::Main(world)->WorldToScreen(Field().SlotPositionToWorldPosition(slot));
  input.TouchDown(1, at);
  Step();
  input.TouchUp(1, at);
}

void TestBoard::Leave() {
  world.Destroy(*std::exchange(controller, nullptr)->Owner().Parent());
  pool = nullptr;
  Step();
  std::exchange(container, nullptr)->Dispose();
}

void TestBoard::End() {
  world.DestroyNow(std::exchange(controller, nullptr)->Owner());
  std::exchange(container, nullptr)->Dispose();
}

std::shared_ptr<World> TestBoard::WorldWithContent() {
  auto world = std::make_shared<World>();
  Assets& assets = world->Use<Assets>();
  AddEngineContent(assets);
  AddClasses(FrameworkModules(), assets.classes);
  AddBoardViewClasses(assets.classes);
  if (!OpenContent(*world, Device::FindShippedFiles())) throw std::runtime_error("The content must be built first");
  return world;
}

TestBoard::TestBoard(std::shared_ptr<puzzle::Match3Level> level, const Bindings& bind, std::shared_ptr<World> place,
                     bool withContent)
    : sharedWorld(std::move(place)) {
  Assets& assets = world.Use<Assets>();
  if (!withContent) {
    AddEngineContent(assets);
    AddBoardViewClasses(assets.classes);
  }
  const auto signals = std::make_shared<SignalBus>();
  DeclareContractSignals(*signals);
  signals->Declare<OnZudaDerLevelInitedSignal>();
  container->Bind<SignalBus>().Instance(signals);
  container->Bind<IMatch3FieldMediator>().To<Match3FieldMediator>().Single();
  container->Bind<puzzle::Match3Level>().Instance(std::move(level));
  if (bind) bind(*container);
  if (!container->Has<IAudioManager>()) container->Bind<IAudioManager>().To<SilentAudio>().Single();
  if (!container->Has<IAnimationFactory>()) container->Bind<IAnimationFactory>().To<NoAnimations>().Single();

  const auto read = ReadTemplate(world, Json::Parse(withContent ? GameScene : Scene), assets.Sources());
  Object& root = Instantiate(*container, *read);
  root.name = "Board";
  controller = root.InChildren<Match3Controller>();
  controller->shouldInitializePoolOnStart = withContent;
  pool = root.InChildren<BehaviourPool>();
}

void TestBoard::AddPlainViews(const char* slotTemplate) {
  Register(slotTemplate);
  Register(Chip);
  for (const char* view :
       {"RocketView", "BombView", "BulbView", "RocketPlusRocketView", "BombPlusBombView", "BombPlusRocketView",
        "BulbPlusRocketView", "BulbPlusBombView", "BulbPlusBulbView", "CrateChipView", "GoldenOreChipView"})
    RegisterView(view);
  for (int tier = 1; tier <= 5; ++tier)
    for (const char* view : {"CrateObstacleTier", "GoldenOreTier"})
      RegisterView(view, R"("tier": "Tier)" + std::to_string(tier) + '"');
  for (const char* colour : {"Blue", "Green", "Orange", "Purple", "Red", "White", "Yellow", "Fruit"})
    for (const char* view : {"RegularPieceView", "EnchancedPieceView"})
      RegisterView(view, R"("colorID": ")" + std::string(colour) + '"');
  RegisterView("BarrelPieceView", R"("fruit": "Base")");
}

}  // namespace lumora
