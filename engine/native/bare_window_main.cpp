// What the system itself takes until something shows: SDL's own window and renderer, one empty frame, and the end.
#include <SDL.h>

#include <cstdlib>

int main(int, char**) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengles2");
  if (SDL_Init(SDL_INIT_VIDEO) != 0) return 1;
  SDL_Window* const window = SDL_CreateWindow("", 0, 0, 1080, 1920, SDL_WINDOW_OPENGL);
  SDL_Renderer* const renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_ACCELERATED);
  if (!renderer) return 1;
  SDL_RenderClear(renderer);
  SDL_RenderPresent(renderer);
  SDL_DestroyRenderer(renderer);
  SDL_DestroyWindow(window);
  SDL_Quit();
}
