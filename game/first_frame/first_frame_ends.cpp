// Loaded before SDL (LD_PRELOAD): a program ends as soon as its first frame is painted, or as many as LAST_FRAME says.
#include <GLES3/gl3.h>
#include <SDL.h>
#include <unistd.h>

#include <cstdlib>

void SDL_GL_SwapWindow(SDL_Window*) {
  static int left = std::atoi(std::getenv("LAST_FRAME"));
  glFinish();
  if (--left == 0) _exit(0);
}
