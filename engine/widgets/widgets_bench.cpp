#include <benchmark/benchmark.h>

#include "base/files.h"
#include "engine/animation/animator.h"
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "engine/widgets/widgets.h"

namespace lumora {
namespace {

// A frame of a full head-up display: 40 panels, each with a frame, an icon, a label and a button in a row.
void UiFrame(benchmark::State& state) {
  World world;
  world.Use<Ui>().defaultFont = Font::Decode(*ReadFile("/usr/share/fonts/truetype/quicksand/Quicksand-Bold.ttf"));
  Object& canvas = world.Create("canvas");
  canvas.Add<Canvas>();
  for (int i = 0; i < 40; ++i) {
    Object& panel = world.Create("panel", &canvas);
    panel.SetPlace({{0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, {}, {200, 100}});
    panel.Add<Image>();
    panel.Add<RowLayout>().setsWidth = true;
    Object* parts[3];
    for (Object*& part : parts) {
      part = &world.Create("part", &panel);
      part->SetPlace({{}, {}, {}, {}, {50, 50}});
    }
    parts[0]->Add<Image>();
    parts[1]->Add<Text>().text = "1,250";
    parts[2]->Add<Image>();
    parts[2]->Add<Button>();
  }
  DrawList list;
  for (auto _ : state) {
    world.Step(0.016);
    list.Clear();
    world.Use<Drawing>().CollectScreen(list);
  }
}
BENCHMARK(UiFrame)->Name("engine/ui/frame");

// 200 pieces that breathe.
void AnimatorFrame(benchmark::State& state) {
  World world;
  const auto clip = std::make_shared<AnimationClip>();
  clip->loop = true;
  clip->length = 1;
  clip->tracks.push_back({"", "", "scale", -1, {Curve::Linear(), Curve::Linear(), Curve::Linear()}, {}});
  const auto controller = std::make_shared<AnimatorController>();
  AnimatorController::Layer& layer = controller->layers.emplace_back();
  layer.states.push_back({"Idle", {}, clip, 1, true, 1, {}, {}});
  for (int i = 0; i < 200; ++i) world.Create("piece").Add<Animator>().controller = controller;
  for (auto _ : state) world.Step(0.016);
}
BENCHMARK(AnimatorFrame)->Name("engine/animator/frame");

}  // namespace
}  // namespace lumora
