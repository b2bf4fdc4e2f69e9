#include "engine/native/gles_display.h"

#include <GLES3/gl3.h>

#include <cmath>
#include <utility>

namespace lumora {

GlesDisplay::GlesDisplay(std::function<void()> swap)
    : swap(std::move(swap)), white(std::make_shared<Texture>(1, 1, Pixel{255, 255, 255, 255})) {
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

// --- a frame

// All parts of a body together, or one other batch.
template <class Visitor>
static void InOrder(std::span<const DrawList::Batch> batches, Visitor visit) {
  for (size_t i = 0, count; i < batches.size(); i += count) {
    const auto& body = batches[i].body;
    count = 1;
    while (body && i + count < batches.size() && batches[i + count].body && batches[i + count].body->id == body->id)
      ++count;
    visit(batches.subspan(i, count));
  }
}

void GlesDisplay::Draw(const View& view, const DrawList& list, const Properties& globals) {
  if (view.target && !view.target->Width()) return;  // unloaded
  shots.emplace_back(view, list, globals, Load(list));
}

unsigned GlesDisplay::Load(const DrawList& list) {
  if (triangles.size() == shots.size()) {
    auto& [layout, corners] = triangles.emplace_back();
    GLuint order = 0;
    glGenVertexArrays(1, &layout);
    glGenBuffers(1, &corners);
    glGenBuffers(1, &order);
    glBindVertexArray(layout);
    glBindBuffer(GL_ARRAY_BUFFER, corners);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, order);
    const auto part = [](GLuint place, GLint count, GLenum type, GLboolean share, size_t offset) {
      glEnableVertexAttribArray(place);
      glVertexAttribPointer(place, count, type, share, sizeof(Vertex), reinterpret_cast<const void*>(offset));
    };
    part(0, 3, GL_FLOAT, GL_FALSE, offsetof(Vertex, position));
    part(1, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, uv));
    part(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Vertex, color));
  }
  const auto& [layout, corners] = triangles[shots.size()];
  glBindVertexArray(layout);
  glBindBuffer(GL_ARRAY_BUFFER, corners);
  const auto fill = [](GLenum buffer, const auto& items) {
    glBufferData(buffer, static_cast<GLsizeiptr>(items.size_bytes()), items.data(), GL_STREAM_DRAW);
  };
  fill(GL_ARRAY_BUFFER, list.Vertices());
  fill(GL_ELEMENT_ARRAY_BUFFER, list.Indices());
  return layout;
}

void GlesDisplay::Present() {
  // All of this may be gone by the next frame, also when this one fails.
  auto seen = std::exchange(shots, {});
  const auto next = std::exchange(taken, {});
  textures.newPictures = newPictures;
  glEnable(GL_BLEND);
  glEnable(GL_SCISSOR_TEST);
  for (Shot& shot : seen) {
    glBindVertexArray(shot.layout);
    InOrder(shot.list.Batches(), [&](std::span<const DrawList::Batch> parts) {
      if (parts[0].body) shot.bodies.push_back(PaintBody(parts, shot));
    });
    if (shot.view.target) PaintPicture(shot);  // others may show it
  }
  Begin(nullptr);
  CutTo(PixelBox::Of({0, 0, size.x, size.y}));
  glClearColor(0, 0, 0, 1);
  glClear(GL_COLOR_BUFFER_BIT);
  for (const Shot& shot : seen)
    if (!shot.view.target) PaintPicture(shot);
  for (const Texture* texture : next) textures.Bind(0, *texture);
  if (shoot) {
    const int width = static_cast<int>(size.x), height = static_cast<int>(size.y);
    auto picture = std::make_shared<Texture>(width, height);
    const std::span<Pixel> pixels = picture->Change();
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    for (Pixel& pixel : pixels) pixel.a = 255;
    std::exchange(shoot, nullptr)(std::move(picture));
  }
  swap();
  if (sheets) sheets->EndFrame();
  if (textures.EndFrame()) wantsNextFrame();
  // What nobody has needed yet, in a frame that can spare the time.
  if (!shaders.MakeNext() && !sheets) sheets = std::make_unique<BodySheets>();
}

// --- its parts

void GlesDisplay::Begin(const Texture* target) {
  if (sheets) sheets->End();
  glBindFramebuffer(GL_FRAMEBUFFER, target ? textures.FrameOf(*target) : 0);
}

void GlesDisplay::PaintPicture(const Shot& shot) {
  const View& view = shot.view;
  Begin(view.target.get());
  const PixelBox box = PixelBox::Of(view.pixels);
  glViewport(box.x, box.y, box.width, box.height);
  CutTo(box);
  GLbitfield parts = 0;
  if (view.background) {
    const Color& color = *view.background;
    glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
    parts |= GL_COLOR_BUFFER_BIT;
  }
  const std::span<const DrawList::Batch> batches = shot.list.Batches();
  for (const DrawList::Batch& batch : batches)
    if (batch.material && batch.material->stencil != Stencil::Off) parts |= GL_STENCIL_BUFFER_BIT;
  if (parts) glClear(parts);

  glBindVertexArray(shot.layout);
  auto nextBody = shot.bodies.begin();
  InOrder(batches, [&](std::span<const DrawList::Batch> together) {
    const DrawList::Batch& first = together[0];
    const BodySheets::Place* const body = first.body ? &*nextBody++ : nullptr;
    const PixelBox open = body ? body->box : OpenPixels(first, view);
    if (open.Empty()) return;
    SetBlend(first.material);
    SetStencil(first.material, first.block);
    CutTo(open);
    body ? sheets->LayDown(*body, first.body->shade) : Paint(first, shot);
  });
}

void GlesDisplay::Paint(const DrawList::Batch& batch, const Shot& shot) {
  bool isThere = textures.Bind(0, batch.texture && batch.texture->Width() ? *batch.texture : *white);
  shaders.Use(batch.material, batch.block, shot.globals, shot.view.worldToView,
              [&](size_t unit, const Texture& other) { isThere &= textures.Bind(unit, other); });
  if (!isThere) return;
  glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(batch.indexCount), GL_UNSIGNED_INT,
                 reinterpret_cast<const void*>(batch.firstIndex * sizeof(uint32_t)));
}

BodySheets::Place GlesDisplay::PaintBody(std::span<const DrawList::Batch> parts, const Shot& shot) {
  Rect area = parts[0].body->area;
  for (const DrawList::Batch& part : parts) area = area.With(part.body->area);
  const PixelBox box = PixelsOf(area, shot.view).Grown(1).Within(OpenPixels(parts[0], shot.view));
  if (box.Empty()) return {};

  if (!sheets) sheets = std::make_unique<BodySheets>();
  const BodySheets::Place place = sheets->Begin(box, PixelBox::Of(shot.view.pixels));
  SetBlend(nullptr);
  SetStencil(nullptr, nullptr);
  const auto isFaint = [](const DrawList::Batch& part) {
    return NumberOf("_Intensivity", part.material, part.block, 1) < 1;
  };
  for (const DrawList::Batch& part : parts)
    if (!isFaint(part)) Paint(part, shot);
  for (const DrawList::Batch& part : parts) {
    if (!isFaint(part)) continue;
    // First its depth alone, or its far side would shine through.
    for (const GLboolean shows : {GL_FALSE, GL_TRUE}) {
      glColorMask(shows, shows, shows, shows);
      Paint(part, shot);
    }
  }
  return place;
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

}  // namespace lumora
