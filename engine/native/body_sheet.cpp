#include "engine/native/body_sheet.h"

#include <GLES3/gl3.h>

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

BodySheet::BodySheet()
    : program(MakeProgram(SheetVertexSource, SheetFragmentSource)),
      corner(glGetUniformLocation(program, "corner")),
      shade(glGetUniformLocation(program, "shade")) {
  glGenFramebuffers(1, &painted);
  glGenFramebuffers(1, &finished);
  glGenRenderbuffers(1, &colors);
  glGenRenderbuffers(1, &depths);
  glGenTextures(1, &picture);
}

void BodySheet::Reserve() {
  if (box.width <= width && box.height <= height) return;
  constexpr int Step = 128, Samples = 4;  // every OpenGL ES 3 has so many
  width = std::max(width, (box.width + Step - 1) / Step * Step);
  height = std::max(height, (box.height + Step - 1) / Step * Step);

  glBindFramebuffer(GL_FRAMEBUFFER, painted);
  const auto attach = [this](GLuint buffer, GLenum format, GLenum as) {
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, Samples, format, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, as, GL_RENDERBUFFER, buffer);
  };
  attach(colors, GL_RGBA8, GL_COLOR_ATTACHMENT0);
  attach(depths, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);

  glBindFramebuffer(GL_FRAMEBUFFER, finished);
  glBindTexture(GL_TEXTURE_2D, picture);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture, 0);
}

void BodySheet::Begin(const PixelBox& wanted, const PixelBox& viewport) {
  box = wanted;
  Reserve();
  glBindFramebuffer(GL_FRAMEBUFFER, painted);
  glViewport(viewport.x - box.x, viewport.y - box.y, viewport.width, viewport.height);
  glScissor(0, 0, box.width, box.height);
  glClearColor(0, 0, 0, 0);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
  glEnable(GL_DEPTH_TEST);
}

void BodySheet::End() {
  glDisable(GL_DEPTH_TEST);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, finished);
  glBlitFramebuffer(0, 0, box.width, box.height, 0, 0, box.width, box.height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void BodySheet::LayDown(const Color& by) {
  glScissor(box.x, box.y, box.width, box.height);
  glUseProgram(program);
  glUniform2f(corner, static_cast<float>(box.x), static_cast<float>(box.y));
  glUniform4f(shade, by.r * by.a, by.g * by.a, by.b * by.a, by.a);
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, picture);
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

}  // namespace lumora
