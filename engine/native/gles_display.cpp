#include "engine/native/gles_display.h"

#include <GLES3/gl3.h>

#include <cmath>
#include <utility>

namespace lumora {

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
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glDepthFunc(GL_LEQUAL);
}

// The pixels of the target that show this part of the world.
static PixelBox PixelsOf(const Rect& area, const View& view) {
  const Rect seen = view.worldToView.Around(area);
  const Vec2 half = view.pixels.Size() / 2, low = view.pixels.Center() + seen.Min() * half;
  return PixelBox::Of({low.x, low.y, seen.width * half.x, seen.height * half.y});
}

static PixelBox OpenPixels(const DrawList::Batch& batch, const View& view) {
  const PixelBox all = PixelBox::Of(view.pixels);
  return batch.clip ? PixelsOf(*batch.clip, view).Within(all) : all;
}

static float NumberOf(std::string_view name, const Material* material, const Properties* block, float otherwise) {
  const float* number = block ? block->numbers.Find(name) : nullptr;
  if (!number && material) number = material->properties.numbers.Find(name);
  return number ? *number : otherwise;
}

static void CutTo(const PixelBox& box) { glScissor(box.x, box.y, box.width, box.height); }

void GlesDisplay::Aim(const View& view) {
  glBindFramebuffer(GL_FRAMEBUFFER, view.target ? textures.FrameOf(*view.target) : 0);
  const PixelBox box = PixelBox::Of(view.pixels);
  glViewport(box.x, box.y, box.width, box.height);
}

void GlesDisplay::Begin(const View& view, const DrawList& list) {
  Aim(view);
  if (!view.target && !std::exchange(begun, true) && !(view.background && view.pixels == Rect{0, 0, size.x, size.y})) {
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
  }
  glEnable(GL_SCISSOR_TEST);
  CutTo(PixelBox::Of(view.pixels));
  GLbitfield parts = 0;
  if (view.background) {
    const Color& color = *view.background;
    glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
    parts |= GL_COLOR_BUFFER_BIT;
  }
  for (const DrawList::Batch& batch : list.Batches())
    if (batch.material && batch.material->stencil != Stencil::Off) parts |= GL_STENCIL_BUFFER_BIT;
  glStencilMask(0xff);
  if (parts) glClear(parts);
}

void GlesDisplay::Draw(const View& view, const DrawList& list, const Properties& globals) {
  if (view.target && !view.target->Width()) return;  // unloaded
  textures.newPictures = shoot ? NewPictures::AtOnce : newPictures;
  Begin(view, list);
  if (list.Empty()) return;
  const auto fill = [](GLenum buffer, const auto& items) {
    glBufferData(buffer, static_cast<GLsizeiptr>(items.size_bytes()), items.data(), GL_STREAM_DRAW);
  };
  fill(GL_ARRAY_BUFFER, list.Vertices());
  fill(GL_ELEMENT_ARRAY_BUFFER, list.Indices());
  glEnable(GL_BLEND);
  const std::span<const DrawList::Batch> batches = list.Batches();
  for (size_t i = 0, count; i < batches.size(); i += count) {
    const DrawList::Batch& batch = batches[i];
    count = 1;
    if (batch.body) {
      while (i + count < batches.size() && batches[i + count].body && batches[i + count].body->id == batch.body->id)
        ++count;
      PaintBody(batches.subspan(i, count), view, globals);
    } else if (const PixelBox open = OpenPixels(batch, view); !open.Empty()) {
      SetBlend(batch.material);
      SetStencil(batch.material, batch.block);
      CutTo(open);
      Paint(batch, view, globals);
    }
  }
}

void GlesDisplay::Paint(const DrawList::Batch& batch, const View& view, const Properties& globals) {
  bool isThere = textures.Bind(0, batch.texture && batch.texture->Width() ? *batch.texture : *white);
  shaders.Use(batch.material, batch.block, globals, view.worldToView,
              [&](size_t unit, const Texture& other) { isThere &= textures.Bind(unit, other); });
  if (!isThere) return;
  glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(batch.indexCount), GL_UNSIGNED_INT,
                 reinterpret_cast<const void*>(batch.firstIndex * sizeof(uint32_t)));
}

void GlesDisplay::PaintBody(std::span<const DrawList::Batch> parts, const View& view, const Properties& globals) {
  const DrawList::Batch& first = parts.front();
  Rect area = first.body->area;
  for (const DrawList::Batch& part : parts) area = area.With(part.body->area);
  const PixelBox box = PixelsOf(area, view).Grown(1).Within(OpenPixels(first, view));
  if (box.Empty()) return;

  if (!sheet) sheet = std::make_unique<BodySheet>();
  sheet->Begin(box, PixelBox::Of(view.pixels));
  SetBlend(nullptr);
  SetStencil(nullptr, nullptr);
  const auto isFaint = [](const DrawList::Batch& part) {
    return NumberOf("_Intensivity", part.material, part.block, 1) < 1;
  };
  for (const DrawList::Batch& part : parts)
    if (!isFaint(part)) Paint(part, view, globals);
  for (const DrawList::Batch& part : parts) {
    if (!isFaint(part)) continue;
    // First its depth alone, or its far side would shine through.
    for (const GLboolean shows : {GL_FALSE, GL_TRUE}) {
      glColorMask(shows, shows, shows, shows);
      Paint(part, view, globals);
    }
  }
  sheet->End();

  Aim(view);
  SetBlend(first.material);
  SetStencil(first.material, first.block);
  sheet->LayDown(first.body->shade);
}

void GlesDisplay::SetBlend(const Material* material) {
  const Blend blend = material ? material->blend : Blend::Normal;
  if (blend == Blend::Additive) {
    glBlendFunc(GL_ONE, GL_ONE);
  } else {
    glBlendFunc(blend == Blend::Multiply ? GL_DST_COLOR : GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  }
}

void GlesDisplay::SetStencil(const Material* material, const Properties* block) {
  const Stencil stencil = material ? material->stencil : Stencil::Off;
  if (stencil == Stencil::Off) {
    glDisable(GL_STENCIL_TEST);
    return;
  }
  const auto reference = static_cast<GLint>(std::lround(NumberOf("_StencilRef", material, block, 1)));
  const bool writes = stencil == Stencil::Write;
  glEnable(GL_STENCIL_TEST);
  glStencilFunc(writes ? GL_ALWAYS : stencil == Stencil::Inside ? GL_EQUAL : GL_NOTEQUAL, reference, 0xff);
  glStencilOp(GL_KEEP, GL_KEEP, writes ? GL_REPLACE : GL_KEEP);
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
  if (textures.EndFrame()) wantsNextFrame();
  // What nobody has needed yet, in a frame that can spare the time.
  if (!shaders.MakeNext() && !sheet) sheet = std::make_unique<BodySheet>();
}

}  // namespace lumora
