#include "engine/native/gles_display.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

namespace lumora {

// --- textures

static constexpr int RowsTogether = 4;  // of the largest version become one of the smallest

struct GlesDisplay::OnCard : Texture::OnDisplay {
  explicit OnCard(std::shared_ptr<bool> display) : display(std::move(display)) {}
  ~OnCard() override {
    if (*display) Clear();
  }
  void Clear() {
    glDeleteTextures(1, &texture);
    glDeleteFramebuffers(1, &frame);
    glDeleteRenderbuffers(1, &depth);
    texture = frame = depth = 0;
  }
  const std::shared_ptr<bool> display;
  GLuint texture = 0, frame = 0, depth = 0;  // the last two only for textures that a camera draws into
  int width = 0, height = 0;                 // of the texture; 0 before it is there
  struct Sizes {
    bool full = false, small = false;  // small: so that pixels would be skipped
  };
  Sizes shown, kept;  // what is only shown small is kept at half its size
  int Part() const { return kept.full ? 1 : 2; }
  // Each half as large as the one before. Pictures in an atlas stand few pixels apart: a fourth would mix neighbours.
  int Levels() const { return !kept.small || std::min(width, height) < RowsTogether ? 1 : kept.full ? 3 : 2; }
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
    // Most pixels are full or empty.
    to[i] = p.a == 255 ? p : p.a == 0 ? Pixel() : Pixel{times(p.r), times(p.g), times(p.b), p.a};
  }
}

// Each pixel becomes the mean of four, and two rows one; an odd last column or row is left out.
static void Halve(std::vector<Pixel>& rows, size_t width) {
  constexpr uint32_t EverySecondByte = 0xff00ff;
  const auto sum = [&rows](size_t at, int shift) {
    return (std::bit_cast<uint32_t>(rows[at]) >> shift & EverySecondByte) +
           (std::bit_cast<uint32_t>(rows[at + 1]) >> shift & EverySecondByte);
  };
  size_t to = 0;
  for (size_t row = 0; row + width < rows.size(); row += 2 * width)
    for (size_t x = 0; x + 1 < width; x += 2) {
      const auto mean = [&](int shift) {
        return (sum(row + x, shift) + sum(row + width + x, shift) + 0x20002) >> 2 & EverySecondByte;
      };
      rows[to++] = std::bit_cast<Pixel>(mean(0) | mean(8) << 8);
    }
  rows.resize(to);
}

void GlesDisplay::Reserve(const Texture& texture, OnCard& card) {
  card.Clear();
  card.width = texture.Width();
  card.height = texture.Height();
  const bool canBeHalved = card.width % 2 == 0 && card.height % 2 == 0;
  card.kept = {card.shown.full || !card.shown.small || !canBeHalved, card.shown.small};
  const GLint edge = texture.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
  const GLint close = texture.smooth ? GL_LINEAR : GL_NEAREST;
  glGenTextures(1, &card.texture);
  glBindTexture(GL_TEXTURE_2D, card.texture);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, close);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, card.Levels() > 1 ? GL_LINEAR_MIPMAP_NEAREST : close);
  glTexStorage2D(GL_TEXTURE_2D, card.Levels(), GL_RGBA8, card.width / card.Part(), card.height / card.Part());
  texture.changedFrom = 0;
  texture.changedTo = card.height;
}

// The smaller versions are made here, as a software driver would compile a program for it each time the game starts.
void GlesDisplay::Upload(const Texture& texture, OnCard& card) {
  if (card.width != texture.Width() || card.height != texture.Height()) Reserve(texture, card);
  constexpr int Strip = 64;  // rows at a time: a second copy of a whole page would cost more than the work
  const std::span<const Pixel> pixels = texture.PixelsOnce(page);
  const int end = std::min((texture.changedTo + RowsTogether - 1) / RowsTogether * RowsTogether, card.height);
  for (int from = texture.changedFrom / RowsTogether * RowsTogether; from < end; from += Strip) {
    int width = card.width, first = from;
    Multiply(pixels.subspan(size_t(from) * width, size_t(std::min(Strip, end - from)) * width), rows);
    for (int level = 1 - card.Part();; ++level) {  // below 0 it is too large to be kept
      if (level >= 0)
        glTexSubImage2D(GL_TEXTURE_2D, level, 0, first, width, static_cast<int>(rows.size()) / width, GL_RGBA,
                        GL_UNSIGNED_BYTE, rows.data());
      if (level + 1 == card.Levels()) break;
      Halve(rows, static_cast<size_t>(width));
      width /= 2;
      first /= 2;
    }
  }
  texture.changedFrom = texture.changedTo = 0;
}

GlesDisplay::OnCard& GlesDisplay::CardOf(const Texture& texture) {
  auto* card = static_cast<OnCard*>(texture.onDisplay.get());
  if (!card || card->display != alive) {
    texture.onDisplay = std::make_unique<OnCard>(alive);
    card = static_cast<OnCard*>(texture.onDisplay.get());
  }
  return *card;
}

GlesDisplay::OnCard& GlesDisplay::Prepare(const Texture& texture, bool asTarget) {
  OnCard& card = CardOf(texture);
  glBindTexture(GL_TEXTURE_2D, card.texture);
  card.shown.full |= asTarget;
  const bool lacksSize = (card.shown.full && !card.kept.full) || (card.shown.small && !card.kept.small);
  if (lacksSize && card.width) {
    // All that a camera sees changes at once when it comes closer or goes away: in one frame, that would be felt.
    const bool isTurn = !std::exchange(hasRenewed, true);
    if (isTurn || asTarget || shoot)
      card.width = 0;
    else
      wantsNextFrame();
  }
  if (texture.changedTo > texture.changedFrom || !card.width) Upload(texture, card);
  if (!asTarget || card.frame) return card;

  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glGenFramebuffers(1, &card.frame);
  glBindFramebuffer(GL_FRAMEBUFFER, card.frame);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, card.texture, 0);
  glGenRenderbuffers(1, &card.depth);
  glBindRenderbuffer(GL_RENDERBUFFER, card.depth);
  glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, card.width, card.height);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, card.depth);
  return card;
}

// Notes how large the textures are shown, before any of them goes to the card.
void GlesDisplay::Measure(const DrawList& list, const View& view) {
  const Vec2 window = view.pixels.Size() / 2;
  for (const DrawList::Batch& batch : list.Batches()) {
    if (!batch.texture || !batch.texture->shrinks || !batch.texture->smooth) continue;
    OnCard& card = CardOf(*batch.texture);
    if (card.frame) continue;
    const Vec2 pixels{static_cast<float>(batch.texture->Width()), static_cast<float>(batch.texture->Height())};
    const std::span<const uint32_t> order = list.Indices().subspan(batch.firstIndex, batch.indexCount);
    for (size_t i = 0; i + 1 < order.size() && !(card.shown.small && card.shown.full); i += 6) {
      const Vertex &a = list.Vertices()[order[i]], &b = list.Vertices()[order[i + 1]];  // one edge of every quad tells
      const Vec2 across = view.worldToView.Direction(b.position - a.position).XY() * window;
      const Vec2 over = (b.uv - a.uv) * pixels;
      (Dot(over, over) > 2 * Dot(across, across) ? card.shown.small : card.shown.full) = true;
    }
  }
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

GlesDisplay::~GlesDisplay() { *alive = false; }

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
  glBindFramebuffer(GL_FRAMEBUFFER, view.target ? Prepare(*view.target, true).frame : 0);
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
  Begin(view, list);
  if (list.Empty()) return;
  const auto fill = [](GLenum buffer, const auto& items) {
    glBufferData(buffer, static_cast<GLsizeiptr>(items.size_bytes()), items.data(), GL_STREAM_DRAW);
  };
  Measure(list, view);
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
  const Texture& texture = batch.texture && batch.texture->Width() ? *batch.texture : *white;
  glActiveTexture(GL_TEXTURE0);
  Prepare(texture);
  shaders.Use(batch.material, batch.block, globals, view.worldToView, [this](size_t unit, const Texture& other) {
    glActiveTexture(static_cast<GLenum>(GL_TEXTURE0 + unit));
    Prepare(other);
  });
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
  begun = hasRenewed = false;
  shaders.MakeNext();
}

}  // namespace lumora
