#include "engine/native/gles_display.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>

namespace lumora {

// --- textures

struct GlesDisplay::OnCard : Texture::OnDisplay {
  explicit OnCard(std::shared_ptr<bool> display) : display(std::move(display)) { glGenTextures(1, &texture); }
  ~OnCard() override {
    if (!*display) return;
    glDeleteTextures(1, &texture);
    glDeleteFramebuffers(1, &frame);
    glDeleteRenderbuffers(1, &depth);
  }
  const std::shared_ptr<bool> display;
  GLuint texture = 0, frame = 0, depth = 0;  // the last two only for textures that a camera draws into
  int width = 0, height = 0;
  bool shrinks = false;  // smaller versions are there and in use
};

// Colours times alpha, as the shaders expect them.
static void Multiply(std::span<const Pixel> from, std::vector<Pixel>& to) {
  to.resize(from.size());
  for (size_t i = 0; i < from.size(); ++i) {
    const Pixel p = from[i];
    const auto times = [alpha = p.a](unsigned value) {  // divided by 255, rounded
      const unsigned product = value * alpha + 128;
      return static_cast<uint8_t>((product + (product >> 8)) >> 8);
    };
    to[i] = {times(p.r), times(p.g), times(p.b), p.a};
  }
}

void GlesDisplay::Upload(const Texture& texture, OnCard& card) {
  if (card.width != texture.Width() || card.height != texture.Height()) {
    card.width = texture.Width();
    card.height = texture.Height();
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, card.width, card.height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    texture.changedFrom = 0;
    texture.changedTo = card.height;
    const GLint edge = texture.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    const GLint close = texture.smooth ? GL_LINEAR : GL_NEAREST;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, close);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, close);
    // Pictures in an atlas stand few pixels apart: still smaller versions would mix neighbours.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 2);
  }
  constexpr int Strip = 64;  // rows at a time: a second copy of a whole page would cost more than the work
  const size_t width = static_cast<size_t>(card.width);
  for (int from = texture.changedFrom; from < texture.changedTo; from += Strip) {
    const int count = std::min(Strip, texture.changedTo - from);
    Multiply(texture.Pixels().subspan(from * width, count * width), rows);
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, from, card.width, count, GL_RGBA, GL_UNSIGNED_BYTE, rows.data());
  }
  if (card.shrinks) glGenerateMipmap(GL_TEXTURE_2D);
  texture.changedFrom = texture.changedTo = 0;
}

GlesDisplay::OnCard& GlesDisplay::Prepare(const Texture& texture, bool asTarget) {
  auto* card = static_cast<OnCard*>(texture.onDisplay.get());
  if (!card || card->display != alive) {
    texture.onDisplay = std::make_unique<OnCard>(alive);
    card = static_cast<OnCard*>(texture.onDisplay.get());
  }
  glBindTexture(GL_TEXTURE_2D, card->texture);
  if (texture.changedTo > texture.changedFrom || !card->width) Upload(texture, *card);
  if (!asTarget || card->frame) return *card;

  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glGenFramebuffers(1, &card->frame);
  glBindFramebuffer(GL_FRAMEBUFFER, card->frame);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, card->texture, 0);
  glGenRenderbuffers(1, &card->depth);
  glBindRenderbuffer(GL_RENDERBUFFER, card->depth);
  glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, card->width, card->height);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, card->depth);
  return *card;
}

// Whether some of the batch is drawn so small that pixels of the texture would be skipped.
static bool IsShrunk(const Texture& texture, const DrawList& list, const DrawList::Batch& batch, const View& view) {
  const Vec2 pixels{static_cast<float>(texture.Width()), static_cast<float>(texture.Height())};
  const Vec2 window = view.pixels.Size() / 2;
  const std::span<const uint32_t> order = list.Indices().subspan(batch.firstIndex, batch.indexCount);
  for (size_t i = 0; i + 1 < order.size(); i += 6) {  // one edge of every quad tells
    const Vertex &a = list.Vertices()[order[i]], &b = list.Vertices()[order[i + 1]];
    const Vec2 across = view.worldToView.Direction(b.position - a.position).XY() * window;
    const Vec2 over = (b.uv - a.uv) * pixels;
    if (Dot(over, over) > 2 * Dot(across, across)) return true;
  }
  return false;
}

// --- frames

GlesDisplay::GlesDisplay(std::function<void()> swap)
    : swap(std::move(swap)), white(std::make_shared<Texture>(1, 1, Pixel{255, 255, 255, 255})) {
  glGenVertexArrays(1, &layout);
  glBindVertexArray(layout);
  glGenBuffers(1, &corners);
  glGenBuffers(1, &order);
  glBindBuffer(GL_ARRAY_BUFFER, corners);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, order);
  const auto part = [](GLuint place, GLint count, GLenum type, GLboolean share, size_t offset) {
    glEnableVertexAttribArray(place);
    glVertexAttribPointer(place, count, type, share, sizeof(Vertex), reinterpret_cast<const void*>(offset));
  };
  part(0, 3, GL_FLOAT, GL_FALSE, offsetof(Vertex, position));
  part(1, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, uv));
  part(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Vertex, color));
  glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
  glDepthFunc(GL_LEQUAL);
}

GlesDisplay::~GlesDisplay() {
  white.reset();
  glDeleteBuffers(1, &corners);
  glDeleteBuffers(1, &order);
  glDeleteVertexArrays(1, &layout);
  *alive = false;
}

void GlesDisplay::Begin(const View& view, const DrawList& list) {
  if (view.target) {
    const GLuint frame = Prepare(*view.target, true).frame;
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
  } else {
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    if (!std::exchange(begun, true) && !(view.background && view.pixels == Rect{0, 0, size.x, size.y})) {
      glDisable(GL_SCISSOR_TEST);
      glClearColor(0, 0, 0, 1);
      glClear(GL_COLOR_BUFFER_BIT);
    }
  }
  const Rect& at = view.pixels;
  glViewport(std::lround(at.x), std::lround(at.y), std::lround(at.width), std::lround(at.height));
  glEnable(GL_SCISSOR_TEST);
  glScissor(std::lround(at.x), std::lround(at.y), std::lround(at.width), std::lround(at.height));
  GLbitfield parts = 0;
  if (view.background) {
    const Color& color = *view.background;
    glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
    parts |= GL_COLOR_BUFFER_BIT;
  }
  for (const DrawList::Batch& batch : list.Batches()) {
    if (batch.depthTest) parts |= GL_DEPTH_BUFFER_BIT;
    if (batch.material && batch.material->stencil != Stencil::Off) parts |= GL_STENCIL_BUFFER_BIT;
  }
  glDepthMask(GL_TRUE);
  glStencilMask(0xff);
  if (parts) glClear(parts);
}

void GlesDisplay::Draw(const View& view, const DrawList& list, const Properties& globals) {
  if (view.target && !view.target->Width()) return;  // unloaded
  Begin(view, list);
  if (list.Empty()) return;
  const auto fill = [](GLenum buffer, const auto& items) {
    glBufferData(buffer, static_cast<GLsizeiptr>(items.size_bytes()), items.data(), GL_STREAM_DRAW);
  };
  fill(GL_ARRAY_BUFFER, list.Vertices());
  fill(GL_ELEMENT_ARRAY_BUFFER, list.Indices());
  glEnable(GL_BLEND);
  for (const DrawList::Batch& batch : list.Batches()) {
    if (batch.clip && (batch.clip->width <= 0 || batch.clip->height <= 0)) continue;
    const Texture& texture = batch.texture && batch.texture->Width() ? *batch.texture : *white;
    glActiveTexture(GL_TEXTURE0);
    OnCard& card = Prepare(texture);
    if (texture.shrinks && texture.smooth && !card.shrinks && !card.frame && IsShrunk(texture, list, batch, view)) {
      card.shrinks = true;
      glGenerateMipmap(GL_TEXTURE_2D);
      glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_NEAREST);
    }
    Apply(batch, view, globals);
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(batch.indexCount), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(batch.firstIndex * sizeof(uint32_t)));
  }
}

void GlesDisplay::Apply(const DrawList::Batch& batch, const View& view, const Properties& globals) {
  shaders.Use(batch.material, batch.block, globals, view.worldToView, [this](size_t unit, const Texture& other) {
    glActiveTexture(static_cast<GLenum>(GL_TEXTURE0 + unit));
    Prepare(other);
  });
  const Blend blend = batch.material ? batch.material->blend : Blend::Normal;
  if (blend == Blend::Additive) {
    glBlendFunc(GL_ONE, GL_ONE);
  } else {
    glBlendFunc(blend == Blend::Multiply ? GL_DST_COLOR : GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  }
  (batch.depthTest ? glEnable : glDisable)(GL_DEPTH_TEST);
  SetStencil(batch.material, batch.block);
  SetClip(batch, view);
}

void GlesDisplay::SetStencil(const Material* material, const Properties* block) {
  const Stencil stencil = material ? material->stencil : Stencil::Off;
  if (stencil == Stencil::Off) {
    glDisable(GL_STENCIL_TEST);
    return;
  }
  const float* number = block ? block->numbers.Find("_StencilRef") : nullptr;
  if (!number) number = material->properties.numbers.Find("_StencilRef");
  const GLint reference = number ? static_cast<GLint>(std::lround(*number)) : 1;
  const bool writes = stencil == Stencil::Write;
  glEnable(GL_STENCIL_TEST);
  glStencilFunc(writes ? GL_ALWAYS : stencil == Stencil::Inside ? GL_EQUAL : GL_NOTEQUAL, reference, 0xff);
  glStencilOp(GL_KEEP, GL_KEEP, writes ? GL_REPLACE : GL_KEEP);
}

void GlesDisplay::SetClip(const DrawList::Batch& batch, const View& view) {
  Rect area = view.pixels;
  if (batch.clip) {
    const auto pixel = [&](Vec2 point) {
      const Vec3 at = view.worldToView.Point(point);
      return view.pixels.Min() + (at.XY() + Vec2{1, 1}) * view.pixels.Size() * 0.5f;
    };
    const Vec2 low = pixel(batch.clip->Min()), high = pixel(batch.clip->Max());
    area = {std::max(low.x, area.x), std::max(low.y, area.y), 0, 0};
    area.width = std::min(high.x, view.pixels.Max().x) - area.x;
    area.height = std::min(high.y, view.pixels.Max().y) - area.y;
  }
  const long x = std::lround(area.x), y = std::lround(area.y);
  glScissor(static_cast<GLint>(x), static_cast<GLint>(y),
            static_cast<GLsizei>(std::max(0l, std::lround(area.x + area.width) - x)),
            static_cast<GLsizei>(std::max(0l, std::lround(area.y + area.height) - y)));
}

void GlesDisplay::Present() {
  if (shoot) {
    const int width = static_cast<int>(size.x), height = static_cast<int>(size.y);
    auto picture = std::make_shared<Texture>(width, height);
    const std::span<Pixel> pixels = picture->Change();
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    for (Pixel& pixel : pixels) pixel.a = 255;
    std::exchange(shoot, nullptr)(std::move(picture));
  }
  swap();
  begun = false;
}

}  // namespace lumora
