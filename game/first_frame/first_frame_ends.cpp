// Loaded before SDL (LD_PRELOAD): a program ends as soon as its first frame is painted.
#include <GLES3/gl3.h>
#include <SDL.h>
#include <unistd.h>

void SDL_GL_SwapWindow(SDL_Window*) {
  glFinish();
  _exit(0);
}
