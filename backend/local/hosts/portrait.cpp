#include "backend/local/hosts/portrait.h"

#include <png.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <vector>

namespace lumora::backend::social {
namespace {

struct Paint {
  uint8_t r, g, b;
};
constexpr Paint backgrounds[] = {{94, 178, 214}, {240, 158, 92}, {140, 196, 112}, {184, 140, 214}, {236, 124, 138}};
constexpr Paint clothes[] = {{52, 88, 138}, {122, 66, 108}, {62, 112, 84}, {158, 74, 52}};
constexpr Paint skins[] = {{250, 214, 184}, {226, 176, 136}, {166, 112, 78}, {112, 74, 52}};

uint8_t Mixed(uint8_t below, uint8_t above, float share) {
  return static_cast<uint8_t>(std::lround(below + (above - below) * share));
}

}  // namespace

std::string DrawPortrait(std::string_view name, int width, int height) {
  size_t number = 7;
  for (const char c : name) number = number * 31 + static_cast<unsigned char>(c);
  const auto chosen = [&](const auto& paints, size_t turn) { return paints[number / turn % std::size(paints)]; };
  const Paint background = chosen(backgrounds, 1), cloth = chosen(clothes, 5), skin = chosen(skins, 20);

  std::vector<Paint> pixels(static_cast<size_t>(width) * height, background);
  const float size = static_cast<float>(std::min(width, height));
  const auto disc = [&](float x, float y, float radius,
                        Paint paint) {  // in shares of the smaller side, from the middle
    for (int row = 0; row < height; ++row) {
      for (int column = 0; column < width; ++column) {
        const float distance =
            std::hypot(column + 0.5f - width / 2.0f - x * size, row + 0.5f - height / 2.0f - y * size);
        const float share = std::clamp(radius * size - distance + 0.5f, 0.0f, 1.0f);  // of the pixel that it covers
        Paint& pixel = pixels[static_cast<size_t>(row) * width + column];
        pixel = {Mixed(pixel.r, paint.r, share), Mixed(pixel.g, paint.g, share), Mixed(pixel.b, paint.b, share)};
      }
    }
  };
  disc(0, 0.56f, 0.36f, cloth);
  disc(0, -0.06f, 0.23f, skin);

  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = width;
  image.height = height;
  image.format = PNG_FORMAT_RGB;
  png_alloc_size_t length = PNG_IMAGE_PNG_SIZE_MAX(image);
  std::string file(length, '\0');
  if (!png_image_write_to_memory(&image, file.data(), &length, 0, pixels.data(), 0, nullptr))
    throw std::runtime_error(image.message);
  file.resize(length);
  return file;
}

}  // namespace lumora::backend::social
