#include "engine/draw/texture.h"

#include <png.h>
#include <turbojpeg.h>

#include <stdexcept>

namespace lumora {

// Larger pictures are refused: the graphics card could not hold them, and a small broken file could claim gigabytes.
static constexpr int LargestSide = 8192;

Pixel Pixel::Of(const Color& color) {
  const auto byte = [](float value) { return static_cast<uint8_t>(Clamp01(value) * 255 + 0.5f); };
  return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}

// --- textures

Texture::Texture(int width, int height, Pixel fill)
    : changedTo(height), width(width), height(height), pixels(static_cast<size_t>(width) * height, fill) {}

Texture::~Texture() = default;

static std::shared_ptr<Texture> MakeFor(int width, int height) {
  if (width < 1 || height < 1 || width > LargestSide || height > LargestSide)
    throw std::runtime_error("a picture of " + std::to_string(width) + " x " + std::to_string(height) +
                             " pixels cannot be shown");
  return std::make_shared<Texture>(width, height);
}

static std::shared_ptr<Texture> DecodePng(std::string_view file) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  const auto check = [&image](int good) {
    if (good) return;
    const std::string message = image.message;
    png_image_free(&image);
    throw std::runtime_error("broken PNG file: " + message);
  };
  check(png_image_begin_read_from_memory(&image, file.data(), file.size()));
  image.format = PNG_FORMAT_RGBA;
  std::shared_ptr<Texture> texture;
  try {
    texture = MakeFor(static_cast<int>(image.width), static_cast<int>(image.height));
  } catch (...) {
    png_image_free(&image);
    throw;
  }
  const int bottomUp = -texture->Width() * static_cast<int>(sizeof(Pixel));
  check(png_image_finish_read(&image, nullptr, texture->Change().data(), bottomUp, nullptr));
  return texture;
}

static std::shared_ptr<Texture> DecodeJpeg(std::string_view file) {
  const std::unique_ptr<void, decltype(&tjDestroy)> decoder(tjInitDecompress(), tjDestroy);
  const auto* bytes = reinterpret_cast<const unsigned char*>(file.data());
  const auto check = [&decoder](int result) {
    if (result && tjGetErrorCode(decoder.get()) != TJERR_WARNING)
      throw std::runtime_error(std::string("broken JPEG file: ") + tjGetErrorStr2(decoder.get()));
  };
  int width = 0, height = 0, sampling = 0, colors = 0;
  check(tjDecompressHeader3(decoder.get(), bytes, file.size(), &width, &height, &sampling, &colors));
  auto texture = MakeFor(width, height);
  check(tjDecompress2(decoder.get(), bytes, file.size(), reinterpret_cast<unsigned char*>(texture->Change().data()),
                      width, 0, height, TJPF_RGBA, TJFLAG_BOTTOMUP));
  return texture;
}

std::shared_ptr<Texture> Texture::Decode(std::string_view file) {
  if (file.starts_with("\x89PNG")) return DecodePng(file);
  if (file.starts_with("\xff\xd8")) return DecodeJpeg(file);
  throw std::runtime_error("neither a PNG nor a JPEG file");
}

std::string Texture::EncodePng() const {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.format = PNG_FORMAT_RGBA;
  image.width = width;
  image.height = height;
  image.flags = PNG_IMAGE_FLAG_FAST;  // a tenth larger, several times faster
  const int bottomUp = -width * static_cast<int>(sizeof(Pixel));
  std::string file(PNG_IMAGE_PNG_SIZE_MAX(image), '\0');
  png_alloc_size_t size = file.size();
  if (!png_image_write_to_memory(&image, file.data(), &size, 0, pixels.data(), bottomUp, nullptr))
    throw std::runtime_error(std::string("cannot write a PNG file: ") + image.message);
  file.resize(size);
  return file;
}

Color Texture::GetColor(Vec2 share) const {
  if (pixels.empty()) return {0, 0, 0, 0};
  const auto at = [](float share, int size) { return std::clamp(static_cast<int>(share * size), 0, size - 1); };
  return Get(at(share.x, width), at(share.y, height)).ToColor();
}

std::span<Pixel> Texture::Change(int firstRow, int rows) {
  const bool isFirst = changedFrom == changedTo;
  changedFrom = isFirst ? firstRow : std::min(changedFrom, firstRow);
  changedTo = isFirst ? firstRow + rows : std::max(changedTo, firstRow + rows);
  return std::span(pixels).subspan(static_cast<size_t>(firstRow) * width, static_cast<size_t>(rows) * width);
}

void Texture::GrowUp(int newHeight, Pixel fill) {
  height = newHeight;
  pixels.resize(static_cast<size_t>(width) * height, fill);
  Change();
}

void Texture::Unload() {
  Asset::Unload();
  width = height = 0;
  pixels = {};
  onDisplay.reset();
}

// --- sprites

Sprite::Sprite(std::shared_ptr<Texture> texture) : texture(std::move(texture)) {}

void Sprite::Describe(Fields& fields) {
  fields("texture", texture);
  fields("part", part);
  fields("pivot", pivot);
  fields("pixelsPerUnit", pixelsPerUnit);
  fields("border", border);
  fields("repeats", repeats);
}

void Sprite::Check(const Json&) {
  if (repeats && texture) texture->repeats = true;
}

Vec2 Sprite::PixelSize() const {
  if (part.width > 0 || !texture) return part.Size();
  return {static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
}

Rect Sprite::Uv() const {
  if (part.width <= 0 || !texture || !texture->Width()) return {0, 0, 1, 1};
  const float x = 1.0f / texture->Width(), y = 1.0f / texture->Height();
  return {part.x * x, part.y * y, part.width * x, part.height * y};
}

std::array<Sprite::Slice, 9> Sprite::Slices(Vec2 pixels) const {
  // Where the cuts lie along one side: in the place and in the texture. A place too small for both borders shrinks
  // them.
  struct Cuts {
    float share[4], uv[4];
    Cuts(float length, float own, float low, float high, float uvStart, float uvLength) {
      const float fit = std::min(1.0f, length / std::max(low + high, 1e-6f)) / std::max(length, 1e-6f);
      const float shares[] = {0, low * fit, 1 - high * fit, 1}, uvs[] = {0, low / own, 1 - high / own, 1};
      for (int i = 0; i < 4; ++i) {
        share[i] = shares[i];
        uv[i] = uvStart + uvLength * uvs[i];
      }
    }
  };
  const Rect whole = Uv();
  const Vec2 own = PixelSize();
  const Cuts x(pixels.x, own.x, border.x, border.z, whole.x, whole.width);
  const Cuts y(pixels.y, own.y, border.y, border.w, whole.y, whole.height);
  std::array<Slice, 9> slices;
  for (int i = 0; i < 9; ++i) {
    const int column = i % 3, row = i / 3;
    slices[i] = {
        {x.share[column], y.share[row], x.share[column + 1] - x.share[column], y.share[row + 1] - y.share[row]},
        {x.uv[column], y.uv[row], x.uv[column + 1] - x.uv[column], y.uv[row + 1] - y.uv[row]}};
  }
  return slices;
}

std::shared_ptr<Sprite> SpriteAtlas::Find(std::string_view name) const {
  const auto* found = sprites.Find(name);
  return found ? *found : nullptr;
}

}  // namespace lumora
