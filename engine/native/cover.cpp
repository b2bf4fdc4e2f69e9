#include "engine/native/cover.h"

#include <GLES3/gl3.h>

// clang-format off
#include <GLES2/gl2ext.h>  // needs the other first
// clang-format on
#include <SDL.h>

#include <algorithm>
#include <span>
#include <vector>

#include "engine/draw/texture.h"

namespace lumora {
namespace {

// For each pixel of the window, the one of the picture: both have the same middle.
std::vector<size_t> Places(int count, int countOfPicture, float step) {
  std::vector<size_t> places(count);
  for (int i = 0; i < count; ++i) {
    const float place = (i + 0.5f - count * 0.5f) * step + countOfPicture * 0.5f;
    places[i] = static_cast<size_t>(std::clamp(static_cast<int>(place), 0, countOfPicture - 1));
  }
  return places;
}

}  // namespace

void CoverWindow(const Texture& picture, int width, int height) {
  const std::span<const Pixel> pixels = picture.Pixels();
  if (pixels.empty() || width < 1 || height < 1) return;
  const float step =
      std::min(static_cast<float>(picture.Width()) / width, static_cast<float>(picture.Height()) / height);
  const std::vector<size_t> columns = Places(width, picture.Width(), step);
  const std::vector<size_t> lines = Places(height, picture.Height(), step);

  // Windows mostly keep their colours in this order, and take such rows as they are.
  const bool blueFirst = SDL_GL_ExtensionSupported("GL_EXT_texture_format_BGRA8888");
  const GLenum format = blueFirst ? GL_BGRA_EXT : GL_RGBA;
  constexpr int Strip = 64;  // rows at a time, through little memory
  std::vector<Pixel> rows(static_cast<size_t>(width) * Strip);
  GLuint texture = 0, frame = 0;
  glGenTextures(1, &texture);
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
  glTexImage2D(GL_TEXTURE_2D, 0, static_cast<GLint>(format), width, Strip, 0, format, GL_UNSIGNED_BYTE, nullptr);
  glGenFramebuffers(1, &frame);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, frame);
  glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
  glClear(GL_COLOR_BUFFER_BIT);  // the driver's threads touch the window's memory first, faster than this one could
  for (int top = height; top > 0; top -= Strip) {
    const int count = std::min(Strip, top);
    auto to = rows.begin();
    for (int y = top - 1; y >= top - count; --y) {
      const Pixel* const line = &pixels[lines[y] * picture.Width()];
      for (const size_t x : columns) {
        const Pixel p = line[x];
        *to++ = blueFirst ? Pixel{p.b, p.g, p.r, 255} : Pixel{p.r, p.g, p.b, 255};
      }
    }
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, width, count, format, GL_UNSIGNED_BYTE, rows.data());
    // Windows begin at the top, in truth: rows that do so, too, are copied without being turned.
    glBlitFramebuffer(0, count, width, 0, 0, top - count, width, top, GL_COLOR_BUFFER_BIT, GL_NEAREST);
  }
  glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
  glDeleteFramebuffers(1, &frame);
  glDeleteTextures(1, &texture);
}

}  // namespace lumora
