#include "engine/native/body_sheets.h"

#include <GLES3/gl3.h>

#include <algorithm>

#include "engine/native/shaders.h"

namespace lumora {

// One triangle over everything; the scissors leave the box of it.
static constexpr const char* SheetVertexSource = R"(#version 300 es
void main() { gl_Position = vec4(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0, 0.0, 1.0); })";

static constexpr const char* SheetFragmentSource = R"(#version 300 es
precision highp float;
uniform sampler2D sheet;
uniform vec2 corner;
uniform vec4 shade;
out vec4 result;
void main() {
  result = texelFetch(sheet, ivec2(gl_FragCoord.xy - corner), 0) * shade;
  if (result.a == 0.0) discard;
})";

BodySheets::BodySheets()
    : program(MakeProgram(SheetVertexSource, SheetFragmentSource)),
      corner(glGetUniformLocation(program, "corner")),
      shade(glGetUniformLocation(program, "shade")) {
  glGenFramebuffers(1, &samples);
  glGenRenderbuffers(1, &colors);
  glGenRenderbuffers(1, &depths);
}

BodySheets::Place BodySheets::Begin(const PixelBox& box, const PixelBox& viewport) {
  if (x + box.width > width) {
    x = 0;
    y = nextRow;
  }
  if (!nextRow || box.width > width || y + box.height > height) Open(box, viewport);
  const Place place{box, x, y, sheets[used - 1].picture};
  constexpr int Gap = 1;  // some drivers paint a little beyond the scissors, where a pixel has several samples
  x += box.width + Gap;
  nextRow = std::max(nextRow, y + box.height + Gap);

  glViewport(viewport.x - box.x + place.x, viewport.y - box.y + place.y, viewport.width, viewport.height);
  glScissor(place.x, place.y, box.width, box.height);
  glClearColor(0, 0, 0, 0);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
  return place;
}

void BodySheets::Open(const PixelBox& box, const PixelBox& viewport) {
  End();
  if (box.width > width || box.height > height) {
    // On so much of the screen the people of a map have room beside each other.
    const auto grow = [](int& side, int wanted, int ofViewport) {
      constexpr int Step = 128;
      side = std::max({side, (wanted + Step - 1) / Step * Step, ofViewport * 2 / 5});
    };
    grow(width, box.width, viewport.width);
    grow(height, box.height, viewport.height);
    glBindFramebuffer(GL_FRAMEBUFFER, samples);
    const auto attach = [this](GLuint buffer, GLenum format, GLenum as) {
      constexpr int Samples = 4;  // every OpenGL ES 3 has so many
      glBindRenderbuffer(GL_RENDERBUFFER, buffer);
      glRenderbufferStorageMultisample(GL_RENDERBUFFER, Samples, format, width, height);
      glFramebufferRenderbuffer(GL_FRAMEBUFFER, as, GL_RENDERBUFFER, buffer);
    };
    attach(colors, GL_RGBA8, GL_COLOR_ATTACHMENT0);
    attach(depths, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);
  }

  if (used == sheets.size()) {
    sheets.emplace_back();
    glGenFramebuffers(1, &sheets.back().frame);
    glGenTextures(1, &sheets.back().picture);
  }
  if (Sheet& sheet = sheets[used++]; sheet.width != width || sheet.height != height) {
    sheet.width = width;
    sheet.height = height;
    glBindFramebuffer(GL_FRAMEBUFFER, sheet.frame);
    glBindTexture(GL_TEXTURE_2D, sheet.picture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, sheet.picture, 0);
  }
  glBindFramebuffer(GL_FRAMEBUFFER, samples);
  glEnable(GL_DEPTH_TEST);
}

void BodySheets::End() {
  if (!nextRow) return;
  glDisable(GL_DEPTH_TEST);
  // Each before a phone would store it, or load it, for nothing: the depths as soon as another frame is bound.
  const auto giveUp = [](GLenum frame, GLenum part) { glInvalidateFramebuffer(frame, 1, &part); };
  giveUp(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, sheets[used - 1].frame);
  giveUp(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0);
  const int rows = std::min(nextRow, height);
  glScissor(0, 0, width, rows);
  glBlitFramebuffer(0, 0, width, rows, 0, 0, width, rows, GL_COLOR_BUFFER_BIT, GL_NEAREST);
  giveUp(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0);
  x = y = nextRow = 0;
}

void BodySheets::LayDown(const Place& place, const Color& by) {
  glUseProgram(program);
  glUniform2f(corner, static_cast<float>(place.box.x - place.x), static_cast<float>(place.box.y - place.y));
  glUniform4f(shade, by.r * by.a, by.g * by.a, by.b * by.a, by.a);
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, place.sheet);
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

void BodySheets::EndFrame() {
  for (; sheets.size() > used; sheets.pop_back()) {
    glDeleteFramebuffers(1, &sheets.back().frame);
    glDeleteTextures(1, &sheets.back().picture);
  }
  used = 0;
}

}  // namespace lumora
