#include <GLES3/gl3.h>
#include <SDL.h>
#include <benchmark/benchmark.h>

#include "engine/draw/draw.h"
#include "engine/native/window.h"
#include "engine/objects/world.h"

// 10,000 moving sprites with four textures: our whole frame against SDL's own fastest way, one call for each texture.
// Both draw with the same OpenGL ES into memory.
namespace lumora {
namespace {

constexpr int Count = 10000, Textures = 4, Side = 16;
constexpr Vec2 Screen{1080, 1920};

Vec2 PlaceOf(int i, float time) {
  return {std::fmod(i * 97.3f + time * (i % 7), Screen.x), std::fmod(i * 41.7f + time * (i % 5), Screen.y)};
}

void Ours(benchmark::State& state) {
  World world;
  Window window(world, {"Benchmark", Screen});
  auto& camera = world.Create("Camera").Add<Camera>();
  camera.orthographicSize = Screen.y / 2;
  camera.Owner().SetPosition(Screen / 2);
  std::vector<std::shared_ptr<Sprite>> sprites;
  for (int i = 0; i < Textures; ++i)
    sprites.push_back(std::make_shared<Sprite>(std::make_shared<Texture>(Side, Side, Pixel{255, 200, 100, 128}), Rect(),
                                               Vec2(), 1.0f));
  std::vector<Object*> objects;
  for (int i = 0; i < Count; ++i) {
    auto& renderer = world.Create("Sprite").Add<SpriteRenderer>();
    renderer.sprite = sprites[i % Textures];
    renderer.sortingOrder = i % Textures;
    objects.push_back(&renderer.Owner());
  }
  float time = 0;
  for (auto _ : state) {
    time += 1;
    for (int i = 0; i < Count; ++i) objects[i]->SetLocalPosition(PlaceOf(i, time));
    world.Step(0.01);
    glFinish();
  }
}
BENCHMARK(Ours)->Name("engine/sprites_10000/frame")->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

void Sdl(benchmark::State& state) {
  SDL_InitSubSystem(SDL_INIT_VIDEO);
  SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengles2");
  SDL_Window* window = SDL_CreateWindow("Benchmark", 0, 0, Screen.x, Screen.y, SDL_WINDOW_OPENGL);
  SDL_Renderer* renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_ACCELERATED);
  if (!renderer) return state.SkipWithError(SDL_GetError());
  std::vector<SDL_Texture*> textures;
  for (int i = 0; i < Textures; ++i) {
    textures.push_back(SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, Side, Side));
    const std::vector<Pixel> pixels(Side * Side, Pixel{255, 200, 100, 128});
    SDL_UpdateTexture(textures[i], nullptr, pixels.data(), Side * sizeof(Pixel));
    SDL_SetTextureBlendMode(textures[i], SDL_BLENDMODE_BLEND);
    SDL_SetTextureScaleMode(textures[i], SDL_ScaleModeLinear);
  }
  std::vector<SDL_Vertex> vertices[Textures];
  std::vector<int> indices;
  for (int i = 0; i < Count / Textures; ++i)
    for (const int corner : {0, 1, 2, 0, 2, 3}) indices.push_back(i * 4 + corner);
  float time = 0;
  for (auto _ : state) {
    time += 1;
    for (auto& list : vertices) list.clear();
    for (int i = 0; i < Count; ++i) {
      const Vec2 at = PlaceOf(i, time);
      const SDL_Color white{255, 255, 255, 255};
      auto& list = vertices[i % Textures];
      list.push_back({{at.x, at.y}, white, {0, 0}});
      list.push_back({{at.x, at.y + Side}, white, {0, 1}});
      list.push_back({{at.x + Side, at.y + Side}, white, {1, 1}});
      list.push_back({{at.x + Side, at.y}, white, {1, 0}});
    }
    SDL_RenderClear(renderer);
    for (int i = 0; i < Textures; ++i)
      SDL_RenderGeometry(renderer, textures[i], vertices[i].data(), static_cast<int>(vertices[i].size()),
                         indices.data(), static_cast<int>(indices.size()));
    SDL_RenderPresent(renderer);
    glFinish();
  }
  SDL_DestroyRenderer(renderer);
  SDL_DestroyWindow(window);
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}
BENCHMARK(Sdl)->Name("engine/sprites_10000/SDL_RenderGeometry")->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

}  // namespace
}  // namespace lumora
