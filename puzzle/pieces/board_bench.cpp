#include <benchmark/benchmark.h>

#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/device/device.h"
#include "engine/draw/draw.h"
#include "engine/native/test_card/test_card.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "puzzle/core/board/level.h"
#include "puzzle/pieces/bonuses/bonus_views.h"
#include "puzzle/pieces/pieces.h"
#include "puzzle/view/board/slot_view.h"
#include "puzzle/view/pool/initialize_pool_helper.h"

namespace lumora {
namespace {

// A board of 9 by 9 pieces as the game shows it.
struct FullBoard {
  FullBoard() {
    Assets& assets = world.Use<Assets>();
    AddEngineContent(assets);
    AddBoardViewClasses(assets.classes);
    hasContent = OpenContent(world, Device::FindShippedFiles());
    if (!hasContent) return;
    world.Use<Drawing>().display = TestCard::Screen({1080, 1920});
    world.Create("Camera").Add<Camera>().orthographicSize = 10;
    pool = &AddInjected<BehaviourPool>(*container, world.Create("Pool"));
    puzzle::Match3Level level;
    using enum puzzle::ChipMatching;
    level.AvailableRandomPieces = {Blue, Green, Orange, Purple, Red, White, Yellow};
    container->Make<InitializePoolHelper>()->Init(*pool, level);

    for (int i = 0; i < 81; ++i) {
      const Vec3 place(i % 9 - 4.0f, i / 9 - 4.0f);
      pool->GetFromPool<Match3SlotView>(Match3SlotView::POOL_KEY)->Owner().SetPosition(place);
      const std::string colour(ToString(level.AvailableRandomPieces[i % 7]));
      pieces.push_back(pool->GetFromPool<RegularPieceView>(RegularPieceView::POOL_KEY + colour));
      pieces.back()->Owner().SetPosition(place);
      pieces.back()->UpdateIndicator(RegularPieceView::IndicatorType::Rocket, false, true);
    }
    world.Step(0.01);
  }
  void Report(benchmark::State& state) {
    if (!hasContent) return state.SkipWithError("there is no content: build it first");
    state.counters["sprites"] = world.Use<Drawing>().LastFrame().vertices / 4;
    state.counters["drawCalls"] = world.Use<Drawing>().LastFrame().batches;
  }

  World world;
  std::shared_ptr<Container> container = Container::New();
  BehaviourPool* pool = nullptr;
  std::vector<RegularPieceView*> pieces;
  bool hasContent = false;
};

void Falling(benchmark::State& state) {
  FullBoard board;
  float time = 0;
  for (auto _ : state) {
    time += 0.01f;
    for (RegularPieceView* piece : board.pieces) piece->Model->SetLocalPosition({0, std::sin(time)});
    board.world.Step(0.01);
  }
  board.Report(state);
}
BENCHMARK(Falling)->Name("board/falling")->Unit(benchmark::kMillisecond);

// What the player waits for when a level opens, beside the loading of its pictures.
void LevelStart(benchmark::State& state) {
  FullBoard board;
  if (!board.hasContent) return board.Report(state);
  for (auto _ : state) {
    auto& pool = AddInjected<BehaviourPool>(*board.container, board.world.Create("Another pool"));
    board.container->Make<InitializePoolHelper>()->Init(pool, puzzle::Match3Level());
    state.PauseTiming();
    board.world.Destroy(pool.Owner());
    board.world.Step(0.01);
    state.ResumeTiming();
  }
}
BENCHMARK(LevelStart)->Name("board/filling_the_pool")->Unit(benchmark::kMillisecond);

// Half of all pieces burst again and again, while rockets, bombs and lightning go off.
void AllEffects(benchmark::State& state) {
  FullBoard board;
  std::vector<BonusView*> bonuses;
  const auto add = [&](BonusView* bonus) {
    bonus->Owner().SetPosition({0, 3.0f - bonuses.size()});
    bonuses.push_back(bonus);
  };
  if (board.hasContent) {
    add(board.pool->GetFromPool<RocketView>(RocketView::POOL_KEY));
    add(board.pool->GetFromPool<BombPlusBombView>(BombPlusBombView::POOL_KEY));
    auto* bulb = board.pool->GetFromPool<BulbView>(BulbView::POOL_KEY);
    bulb->behaviourPool = board.pool;
    bulb->Init({{{-4, 4}}, {{4, 4}}, {{3, 1}}, {{-2, -3}}, {{4, -4}}, {{-4, -2}}, {{1, 4}}, {{2, -4}}});
    add(bulb);
  }
  for (int frame = 0; auto _ : state) {
    if (frame++ % 60 == 0) {
      for (size_t i = 0; i < board.pieces.size(); i += 2) {
        board.pieces[i]->Owner().SetActive(false);
        board.pieces[i]->OnRemoveFromPool();
        board.pieces[i]->StartPlayDestroy();
      }
      for (BonusView* bonus : bonuses) bonus->PlayActivateAnimation();
    }
    board.world.Step(1.0 / 60);
  }
  board.Report(state);
}
BENCHMARK(AllEffects)->Name("board/all_effects")->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace lumora
