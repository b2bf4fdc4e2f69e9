#include "engine/native/card_textures.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <bit>
#include <utility>

namespace lumora {

static constexpr int RowsTogether = 4;  // of the largest version become one of the smallest

struct CardTextures::OnCard : Texture::OnDisplay {
  explicit OnCard(std::shared_ptr<bool> isThere) : isThere(std::move(isThere)) {}
  ~OnCard() override {
    if (*isThere) Clear();
  }
  void Clear() {
    glDeleteTextures(1, &texture);
    glDeleteFramebuffers(1, &frame);
    glDeleteRenderbuffers(1, &depth);
    texture = frame = depth = 0;
  }
  const std::shared_ptr<bool> isThere;
  GLuint texture = 0, frame = 0, depth = 0;  // the last two only for textures that a camera draws into
  int width = 0, height = 0;                 // 0 before it is there
  // Each half as large as the one before. Pictures in an atlas stand few pixels apart: a fourth would mix neighbours.
  int levels = 1;
};

// Colours times alpha, as the shaders expect them.
static void Multiply(std::span<const Pixel> from, Pixel* to) {
  for (const Pixel p : from) {
    const auto times = [alpha = p.a](unsigned value) {  // divided by 255, rounded
      const unsigned product = value * alpha + 128;
      return static_cast<uint8_t>((product + (product >> 8)) >> 8);
    };
    // Most pixels are full or empty.
    *to++ = p.a == 255 ? p : p.a == 0 ? Pixel() : Pixel{times(p.r), times(p.g), times(p.b), p.a};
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

void CardTextures::Reserve(const Texture& texture, OnCard& card, bool asTarget) {
  card.Clear();
  card.width = texture.Width();
  card.height = texture.Height();
  const bool isWhite = !texture.Alphas().empty();
  const bool shrinks = texture.shrinks && texture.smooth && !asTarget && !isWhite;
  card.levels = shrinks && std::min(card.width, card.height) >= RowsTogether ? 3 : 1;
  card.changed = {{0, 0, card.width, card.height}};
  const GLint edge = texture.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
  const GLint close = texture.smooth ? GL_LINEAR : GL_NEAREST;
  glGenTextures(1, &card.texture);
  glBindTexture(GL_TEXTURE_2D, card.texture);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, close);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, card.levels > 1 ? GL_LINEAR_MIPMAP_NEAREST : close);
  if (isWhite)  // times alpha, its colours are the same as that
    for (const GLenum color : {GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B, GL_TEXTURE_SWIZZLE_A})
      glTexParameteri(GL_TEXTURE_2D, color, GL_RED);
  glTexStorage2D(GL_TEXTURE_2D, card.levels, isWhite ? GL_R8 : GL_RGBA8, card.width, card.height);
}

CardTextures::OnCard& CardTextures::Find(const Texture& texture, bool asTarget) {
  auto* card = static_cast<OnCard*>(texture.onDisplay.get());
  if (!card || card->isThere != isThere) {
    texture.onDisplay = std::make_unique<OnCard>(isThere);
    card = static_cast<OnCard*>(texture.onDisplay.get());
  }
  if (card->width != texture.Width() || card->height != texture.Height()) {
    Reserve(texture, *card, asTarget);
  } else {
    glBindTexture(GL_TEXTURE_2D, card->texture);
  }
  return *card;
}

bool CardTextures::Bind(size_t unit, const Texture& texture) {
  glActiveTexture(static_cast<GLenum>(GL_TEXTURE0 + unit));
  OnCard& card = Find(texture);
  return card.changed.empty() || Send(texture, card);
}

// So many rows at a time go through little memory, and a large picture can stop between two of them.
bool CardTextures::Send(const Texture& texture, OnCard& card) {
  constexpr int Strip = 64;
  constexpr size_t MostAtOnce = 3'000'000;  // bytes: what a cheap phone takes along within one frame
  using enum IDisplay::NewPictures;
  const bool mayStop = newPictures != AtOnce && texture.IsFile();
  while (!card.changed.empty()) {
    if (mayStop && ((newPictures == PartByPart && sent >= MostAtOnce) || !texture.Fetch())) {
      isLate = true;
      return false;
    }
    PixelBox& box = card.changed.back();
    const int height = std::min(box.height, Strip);
    Send(texture, card, {box.x, box.y, box.width, height});
    box.y += height;
    box.height -= height;
    if (!box.height) card.changed.pop_back();
  }
  texture.DropPixels();
  return true;
}

// The smaller versions are made here, as a software driver would compile a program for it each time the game starts.
void CardTextures::Send(const Texture& texture, const OnCard& card, PixelBox part) {
  if (const std::span<const uint8_t> alphas = texture.Alphas(); !alphas.empty()) {
    glPixelStorei(GL_UNPACK_ROW_LENGTH, card.width);
    glTexSubImage2D(GL_TEXTURE_2D, 0, part.x, part.y, part.width, part.height, GL_RED, GL_UNSIGNED_BYTE,
                    &alphas[size_t(part.y) * card.width + part.x]);
    glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    sent += size_t(part.width) * part.height;
    return;
  }
  if (card.levels > 1) {  // they are made of whole rows
    const int top = (part.y + part.height + RowsTogether - 1) / RowsTogether * RowsTogether;
    part = {0, part.y / RowsTogether * RowsTogether, card.width, 0};
    part.height = std::min(top, card.height) - part.y;
  }
  const std::span<const Pixel> pixels = texture.PixelsForNow();
  rows.resize(size_t(part.width) * part.height);
  for (int y = 0; y < part.height; ++y)
    Multiply(pixels.subspan(size_t(part.y + y) * card.width + part.x, part.width), &rows[size_t(y) * part.width]);
  for (int level = 0;; ++level) {
    glTexSubImage2D(GL_TEXTURE_2D, level, part.x, part.y, part.width, static_cast<int>(rows.size()) / part.width,
                    GL_RGBA, GL_UNSIGNED_BYTE, rows.data());
    sent += rows.size() * sizeof(Pixel);
    if (level + 1 == card.levels) break;
    Halve(rows, static_cast<size_t>(part.width));
    part.width /= 2;
    part.y /= 2;
  }
}

unsigned CardTextures::FrameOf(const Texture& target) {
  OnCard& card = Find(target, true);
  if (!card.changed.empty()) Send(target, card);
  if (card.frame) return card.frame;

  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glGenFramebuffers(1, &card.frame);
  glBindFramebuffer(GL_FRAMEBUFFER, card.frame);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, card.texture, 0);
  glGenRenderbuffers(1, &card.depth);
  glBindRenderbuffer(GL_RENDERBUFFER, card.depth);
  glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, card.width, card.height);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, card.depth);
  return card.frame;
}

bool CardTextures::EndFrame() {
  sent = 0;
  return std::exchange(isLate, false);
}

}  // namespace lumora
