#include "engine/native/test_card/test_card.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "engine/native/gles_display.h"

namespace lumora {
namespace {

constexpr double Megabyte = 1e6;

struct Triangles {
  std::vector<Vertex> corners;
  std::vector<uint32_t> order;
};

// A call to paint some of them.
struct Painting {
  GLuint layout = 0;
  size_t first = 0, count = 0;
  std::array<float, 16> worldToView{};
  PixelBox viewport, open;
};

// The state of the card, as far as it counts.
struct {
  GLuint lastName = 0, unit = 0, buffer = 0, layout = 0, target = 0;
  std::map<GLuint, GLuint> bound;  // textures, by their unit
  std::map<GLuint, double> sizes;  // of textures and buffers, in bytes
  std::map<GLuint, Triangles> triangles;
  std::array<float, 16> worldToView{};
  PixelBox viewport, scissors;
  bool hasDepths = false;
  Vec2 screen;
  std::optional<GLuint> painted;  // the last target of this frame
  TestCard::Work now, last;
  std::vector<Painting> paintings, lastPaintings;  // whose layers nobody has asked for
} card;

double BytesOf(GLenum format) { return format == GL_R8 || format == GL_RED ? 1 : 4; }

// Keeps of a shape what lies where `inside` is not negative.
template <class Inside>
void Cut(std::vector<Vec2>& corners, Inside inside) {
  if (std::ranges::all_of(corners, [&](Vec2 p) { return inside(p) >= 0; })) return;
  std::vector<Vec2> kept;
  for (size_t i = 0; i < corners.size(); ++i) {
    const Vec2 a = corners[i], b = corners[(i + 1) % corners.size()];
    const float from = inside(a), to = inside(b);
    if (from >= 0) kept.push_back(a);
    if ((from >= 0) != (to >= 0)) kept.push_back(a + (b - a) * (from / (from - to)));
  }
  corners = std::move(kept);
}

// How many pixels of the open box a triangle paints.
double AreaOf(const PixelBox& open, std::vector<Vec2>& corners) {
  Cut(corners, [&](Vec2 p) { return p.x - open.x; });
  Cut(corners, [&](Vec2 p) { return open.x + open.width - p.x; });
  Cut(corners, [&](Vec2 p) { return p.y - open.y; });
  Cut(corners, [&](Vec2 p) { return open.y + open.height - p.y; });
  double twice = 0;
  for (size_t i = 0; i < corners.size(); ++i) {
    const Vec2 a = corners[i], b = corners[(i + 1) % corners.size()];
    twice += double(a.x) * b.y - double(b.x) * a.y;
  }
  return std::abs(twice) / 2;
}

Vec2 OnTarget(const Vec3& point, const Painting& painting) {
  const auto& m = painting.worldToView;
  const Vec2 view{m[0] * point.x + m[4] * point.y + m[8] * point.z + m[12],
                  m[1] * point.x + m[5] * point.y + m[9] * point.z + m[13]};
  const PixelBox& port = painting.viewport;
  return {port.x + (view.x + 1) / 2 * port.width, port.y + (view.y + 1) / 2 * port.height};
}

double LayersOf(const Painting& painting) {
  const auto& [all, order] = card.triangles[painting.layout];
  std::vector<Vec2> corners;
  double area = 0;
  for (size_t i = painting.first; i + 2 < painting.first + painting.count; i += 3) {
    corners.clear();
    for (size_t corner = i; corner < i + 3; ++corner)
      corners.push_back(OnTarget(all[order[corner]].position, painting));
    area += AreaOf(painting.open, corners);
  }
  return area / (card.screen.x * card.screen.y);
}

void EndFrame() {
  card.last = std::exchange(card.now, {});
  std::swap(card.lastPaintings, card.paintings);
  card.paintings.clear();
  card.painted.reset();
}

void Paint() { card.now.passes += std::exchange(card.painted, card.target) != card.target; }

void Name(GLsizei count, GLuint* names) {
  for (GLsizei i = 0; i < count; ++i) names[i] = ++card.lastName;
}
void Forget(GLsizei count, const GLuint* names) {
  for (GLsizei i = 0; i < count; ++i) card.sizes.erase(names[i]);
}
template <class T>
void Fill(std::vector<T>& items, GLsizeiptr size, const void* data) {
  const auto* const from = static_cast<const T*>(data);
  items.assign(from, from + static_cast<size_t>(size) / sizeof(T));
}

}  // namespace

std::shared_ptr<IDisplay> TestCard::Screen(Vec2 pixels) {
  card.sizes.clear();  // with the last context, all that it held has gone
  card.screen = pixels;
  auto display = std::make_shared<GlesDisplay>(EndFrame);
  display->size = pixels;
  return display;
}

double TestCard::Megabytes() {
  double bytes = 0;
  for (const auto& [name, size] : card.sizes) bytes += size;
  return bytes / Megabyte;
}

TestCard::Work TestCard::LastFrame() {
  for (const Painting& painting : card.lastPaintings) card.last.layers += LayersOf(painting);
  card.lastPaintings.clear();
  return card.last;
}

}  // namespace lumora

using namespace lumora;

extern "C" {

// --- what takes room

void glGenTextures(GLsizei count, GLuint* names) { Name(count, names); }
void glGenRenderbuffers(GLsizei count, GLuint* names) { Name(count, names); }
void glDeleteTextures(GLsizei count, const GLuint* names) { Forget(count, names); }
void glDeleteRenderbuffers(GLsizei count, const GLuint* names) { Forget(count, names); }
void glActiveTexture(GLenum unit) { card.unit = unit; }
void glBindTexture(GLenum, GLuint texture) { card.bound[card.unit] = texture; }
void glBindRenderbuffer(GLenum, GLuint buffer) { card.buffer = buffer; }
void glTexStorage2D(GLenum, GLsizei levels, GLenum format, GLsizei width, GLsizei height) {
  double& size = card.sizes[card.bound[card.unit]] = 0;
  for (GLsizei level = 0; level < levels; ++level)
    size += BytesOf(format) * std::max(1, width >> level) * std::max(1, height >> level);
}
void glTexImage2D(GLenum, GLint, GLint, GLsizei width, GLsizei height, GLint, GLenum format, GLenum, const void*) {
  card.sizes[card.bound[card.unit]] = BytesOf(format) * width * height;
}
void glRenderbufferStorageMultisample(GLenum, GLsizei samples, GLenum, GLsizei width, GLsizei height) {
  card.sizes[card.buffer] = 4.0 * samples * width * height;
}
void glRenderbufferStorage(GLenum target, GLenum format, GLsizei width, GLsizei height) {
  glRenderbufferStorageMultisample(target, 1, format, width, height);
}

// --- what takes time

void glTexSubImage2D(GLenum, GLint, GLint, GLint, GLsizei width, GLsizei height, GLenum format, GLenum, const void*) {
  card.now.sent += BytesOf(format) * width * height / Megabyte;
}
void glLinkProgram(GLuint) { ++card.now.programs; }
void glBufferData(GLenum buffer, GLsizeiptr size, const void* data, GLenum) {
  auto& [corners, order] = card.triangles[card.layout];
  buffer == GL_ARRAY_BUFFER ? Fill(corners, size, data) : Fill(order, size, data);
}
void glUniformMatrix4fv(GLint, GLsizei, GLboolean, const GLfloat* values) {
  std::copy_n(values, card.worldToView.size(), card.worldToView.begin());
}
void glViewport(GLint x, GLint y, GLsizei width, GLsizei height) { card.viewport = {x, y, width, height}; }
void glScissor(GLint x, GLint y, GLsizei width, GLsizei height) { card.scissors = {x, y, width, height}; }
void glBindVertexArray(GLuint layout) { card.layout = layout; }
void glBindFramebuffer(GLenum as, GLuint frame) {
  if (as != GL_READ_FRAMEBUFFER && std::exchange(card.target, frame) != frame)
    card.now.depths += std::exchange(card.hasDepths, false);
}
void glClear(GLbitfield parts) {
  Paint();
  card.hasDepths |= (parts & GL_DEPTH_BUFFER_BIT) != 0;
}
void glInvalidateFramebuffer(GLenum, GLsizei count, const GLenum* parts) {
  card.hasDepths &= std::find(parts, parts + count, GL_DEPTH_ATTACHMENT) == parts + count;
}
void glDrawElements(GLenum, GLsizei count, GLenum, const void* offset) {
  Paint();
  ++card.now.calls;
  card.paintings.push_back({card.layout, reinterpret_cast<size_t>(offset) / sizeof(uint32_t),
                            static_cast<size_t>(count), card.worldToView, card.viewport,
                            card.scissors.Within(card.viewport)});
}
void glDrawArrays(GLenum, GLint, GLsizei) {  // always over all that is open
  Paint();
  ++card.now.calls;
  card.now.layers += double(card.scissors.width) * card.scissors.height / (card.screen.x * card.screen.y);
}

// --- all else

void glGenBuffers(GLsizei count, GLuint* names) { Name(count, names); }
void glGenFramebuffers(GLsizei count, GLuint* names) { Name(count, names); }
void glGenVertexArrays(GLsizei count, GLuint* names) { Name(count, names); }
GLuint glCreateShader(GLenum) { return ++card.lastName; }
GLuint glCreateProgram() { return ++card.lastName; }
void glGetShaderiv(GLuint, GLenum, GLint* value) { *value = GL_TRUE; }
GLint glGetUniformLocation(GLuint, const GLchar*) { return 0; }
void glDeleteFramebuffers(GLsizei, const GLuint*) {}
void glTexParameteri(GLenum, GLenum, GLint) {}
void glBindBuffer(GLenum, GLuint) {}
void glBlendFunc(GLenum, GLenum) {}
void glBlitFramebuffer(GLint, GLint, GLint, GLint, GLint, GLint, GLint, GLint, GLbitfield, GLenum) {}
void glClearColor(GLfloat, GLfloat, GLfloat, GLfloat) {}
void glColorMask(GLboolean, GLboolean, GLboolean, GLboolean) {}
void glDepthFunc(GLenum) {}
void glDisable(GLenum) {}
void glEnable(GLenum) {}  // the scissors always cut
void glEnableVertexAttribArray(GLuint) {}
void glFramebufferRenderbuffer(GLenum, GLenum, GLenum, GLuint) {}
void glFramebufferTexture2D(GLenum, GLenum, GLenum, GLuint, GLint) {}
void glPixelStorei(GLenum, GLint) {}
void glReadPixels(GLint, GLint, GLsizei, GLsizei, GLenum, GLenum, void*) {}
void glStencilFunc(GLenum, GLint, GLuint) {}
void glStencilOp(GLenum, GLenum, GLenum) {}
void glUniform1i(GLint, GLint) {}
void glUniform2f(GLint, GLfloat, GLfloat) {}
void glUniform4f(GLint, GLfloat, GLfloat, GLfloat, GLfloat) {}
void glUseProgram(GLuint) {}
void glVertexAttribPointer(GLuint, GLint, GLenum, GLboolean, GLsizei, const void*) {}
void glShaderSource(GLuint, GLsizei, const GLchar* const*, const GLint*) {}
void glCompileShader(GLuint) {}
void glGetShaderInfoLog(GLuint, GLsizei, GLsizei*, GLchar*) {}
void glAttachShader(GLuint, GLuint) {}
void glDeleteShader(GLuint) {}
}
