#include "engine/draw/texture.h"

#include <png.h>
#include <turbojpeg.h>

#include <algorithm>
#include <atomic>
#include <cstring>
#include <memory>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <utility>

#include "base/deflate.h"
#include "base/log.h"
#include "base/thread_pool.h"

namespace lumora {

// Larger pictures are refused: the graphics card could not hold them, and a small broken file could claim gigabytes.
static constexpr int LargestSide = 8192;

Pixel Pixel::Of(const Color& color) {
  const auto byte = [](float value) { return static_cast<uint8_t>(Clamp01(value) * 255 + 0.5f); };
  return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}

// --- textures

Texture::Texture(int width, int height, Pixel fill) : width(width), height(height), pixels(PixelCount(), fill) {}

Texture::~Texture() = default;

namespace {

std::string BigEndian(size_t number) {
  std::string bytes;
  for (const int shift : {24, 16, 8, 0}) bytes += static_cast<char>(number >> shift);
  return bytes;
}

// What stands in a PNG file with one long part for the pixels, before and after them.
std::string PlainHead(size_t width, size_t height, size_t packed) {
  const std::string facts = "IHDR" + BigEndian(width) + BigEndian(height) + std::string("\x8\6\0\0\0", 5);
  return "\x89PNG\r\n\x1a\n" + BigEndian(13) + facts + BigEndian(Crc32(facts)) + BigEndian(packed) + "IDAT";
}
// Nothing for another kind of file.
std::optional<std::pair<int, int>> PlainSize(std::string_view head) {
  const auto number = [head](size_t at) {
    size_t value = 0;
    for (const unsigned char byte : head.substr(at, 4)) value = value << 8 | byte;
    return value;
  };
  if (head.size() < PlainHead(1, 1, 0).size()) return std::nullopt;
  const size_t width = number(16), height = number(20), packed = number(33);
  if (!head.starts_with(PlainHead(width, height, packed))) return std::nullopt;
  return std::pair(static_cast<int>(width), static_cast<int>(height));
}
constexpr std::string_view PlainEnd("\0\0\0\0\0\0\0\0IEND\xae\x42\x60\x82", 16);  // with room for the pixels' sum

void MakeRoom(std::vector<Pixel>& pixels, size_t count) { pixels.resize(std::max(pixels.size(), count)); }

// A file on its way to pixels: first tells its size, then writes the rows, from the bottom up, to the beginning of a
// vector that may be longer afterwards.
class PngReader {
 public:
  explicit PngReader(std::string_view file) : file(file) {
    image.version = PNG_IMAGE_VERSION;
    Check(png_image_begin_read_from_memory(&image, file.data(), file.size()));
    image.format = PNG_FORMAT_RGBA;
  }
  ~PngReader() { png_image_free(&image); }
  PngReader(const PngReader&) = delete;
  PngReader& operator=(const PngReader&) = delete;

  int Width() const { return static_cast<int>(image.width); }
  int Height() const { return static_cast<int>(image.height); }
  void Read(std::vector<Pixel>& to) {
    if (ReadPlain(to)) return;
    MakeRoom(to, size_t(Width()) * Height());
    Check(png_image_finish_read(&image, nullptr, to.data(), -Width() * static_cast<int>(sizeof(Pixel)), nullptr));
  }

 private:
  // Several times faster, for those that EncodePng has written. False when this is none, or damaged.
  bool ReadPlain(std::vector<Pixel>& to) {
    const size_t packed = file.size() - std::min(file.size(), PlainHead(1, 1, 0).size() + PlainEnd.size());
    const std::string head = PlainHead(image.width, image.height, packed);
    if (!file.starts_with(head)) return false;

    const size_t width = image.width, height = image.height, row = width * sizeof(Pixel);
    MakeRoom(to, width * height + height / sizeof(Pixel) + 1);  // a byte before each row tells how it is written
    char* const bytes = reinterpret_cast<char*>(to.data());
    if (!Inflate(file.substr(head.size(), packed), Deflated::WithSum, {bytes, (1 + row) * height})) return false;
    for (size_t y = 0; y < height; ++y) {
      const char* const from = bytes + y * (1 + row);
      if (*from != 0) return false;
      std::memmove(bytes + y * row, from + 1, row);
    }
    for (auto low = to.begin(), high = low + width * height; low < (high -= width); low += width)
      std::swap_ranges(low, low + width, high);
    return true;
  }
  void Check(int good) {
    if (good) return;
    png_image_free(&image);
    throw std::runtime_error(std::string("broken PNG file: ") + image.message);
  }

  const std::string_view file;
  png_image image{};
};

class JpegReader {
 public:
  explicit JpegReader(std::string_view file) : file(file) {
    int sampling = 0, colors = 0;
    Check(tjDecompressHeader3(decoder.get(), Bytes(), file.size(), &width, &height, &sampling, &colors));
  }

  int Width() const { return width; }
  int Height() const { return height; }
  void Read(std::vector<Pixel>& to) {
    MakeRoom(to, size_t(width) * height);
    Check(tjDecompress2(decoder.get(), Bytes(), file.size(), reinterpret_cast<unsigned char*>(to.data()), width, 0,
                        height, TJPF_RGBA, TJFLAG_BOTTOMUP));
  }

 private:
  const unsigned char* Bytes() const { return reinterpret_cast<const unsigned char*>(file.data()); }
  // Its last mark never stands among the pixels.
  bool IsCutOff() const { return file.find("\xff\xd9", file.rfind("\xff\xda")) == file.npos; }
  void Check(int result) const {
    if (result && (tjGetErrorCode(decoder.get()) != TJERR_WARNING || IsCutOff()))
      throw std::runtime_error(std::string("broken JPEG file: ") + tjGetErrorStr2(decoder.get()));
  }

  std::unique_ptr<void, decltype(&tjDestroy)> decoder{tjInitDecompress(), tjDestroy};
  std::string_view file;
  int width = 0, height = 0;
};

template <class Use>
void WithReaderOf(std::string_view file, Use use) {
  if (file.starts_with("\x89PNG"))
    use(PngReader(file));
  else if (file.starts_with("\xff\xd8"))
    use(JpegReader(file));
  else
    throw std::runtime_error("neither a PNG nor a JPEG file");
}

}  // namespace

std::shared_ptr<Texture> Texture::Empty(int width, int height) {
  if (width < 1 || height < 1 || width > LargestSide || height > LargestSide)
    throw std::runtime_error("a picture of " + std::to_string(width) + " x " + std::to_string(height) +
                             " pixels cannot be shown");
  auto texture = std::make_shared<Texture>();
  texture->width = width;
  texture->height = height;
  return texture;
}

std::shared_ptr<Texture> Texture::OfAlpha(int width, int height) {
  auto texture = Empty(width, height);
  texture->alphas.resize(texture->PixelCount());
  return texture;
}

std::shared_ptr<Texture> Texture::Decode(std::string file) {
  auto texture = DecodeLater(std::move(file));
  texture->Unpack();
  return texture;
}

std::shared_ptr<Texture> Texture::DecodeLater(std::string file) {
  const std::string head = file.substr(0, PlainHead(1, 1, 0).size());
  return DecodeLater([file = std::move(file)] { return file; }, head);
}

std::shared_ptr<Texture> Texture::DecodeLater(std::function<std::string()> read, std::string_view head) {
  std::shared_ptr<Texture> texture;
  if (const auto size = PlainSize(head))
    texture = Empty(size->first, size->second);
  else
    WithReaderOf(read(), [&](auto&& reader) { texture = Empty(reader.Width(), reader.Height()); });
  texture->packed = std::move(read);
  return texture;
}

static std::vector<Pixel> UnpackFile(const std::string& file, size_t count) {
  std::vector<Pixel> pixels;
  WithReaderOf(file, [&pixels](auto&& reader) { reader.Read(pixels); });
  pixels.resize(count);
  return pixels;
}

void Texture::Unpack() const { pixels = UnpackFile(packed(), PixelCount()); }

void Texture::Complete() const {
  if (!packed) return;
  fetching = nullptr;
  try {
    if (pixels.empty()) Unpack();
    packed = nullptr;
  } catch (const std::exception&) {
    packed = nullptr;
    pixels.assign(PixelCount(), Pixel());
    throw;
  }
}

void Texture::CompleteOrTell() const try { Complete(); } catch (const std::exception& error) {
  log::Error("Cannot load the picture \"" + name + "\": " + error.what());
}

// Done by the thread that comes first; another one waits for it. It is there for both, whichever needs it longer.
struct Texture::Fetching {
  const std::function<std::string()> read;
  const size_t count;
  std::once_flag once;
  std::atomic<bool> isDone = false;
  std::vector<Pixel> pixels;  // none of a broken file: who looks at them will tell

  void Work() {
    std::call_once(once, [this] {
      try {
        pixels = UnpackFile(read(), count);
      } catch (const std::exception&) {
      }
      isDone = true;
    });
  }
};

bool Texture::Fetch() const {
  if (!packed || !pixels.empty()) return true;
  if (!fetching) {
    fetching.reset(new Fetching{packed, PixelCount()});
    ThreadPool::Shared().Run([fetching = fetching] { fetching->Work(); });
  }
  if (!fetching->isDone) return false;
  pixels = std::move(std::exchange(fetching, nullptr)->pixels);
  return true;
}

std::span<const Pixel> Texture::PixelsForNow() const {
  if (fetching) {
    fetching->Work();
    Fetch();
  }
  if (!packed || !pixels.empty()) return pixels;
  try {
    Unpack();
  } catch (const std::exception&) {
    return Pixels();  // it is told there
  }
  return pixels;
}

void Texture::DropPixels() const {
  if (!packed) return;
  pixels = std::vector<Pixel>();  // "= {}" would keep their memory
  fetching = nullptr;             // who could not wait has unpacked them, too
}

std::string Texture::EncodePng() const {
  if (!PixelCount()) throw std::runtime_error("a picture without pixels makes no PNG file");
  std::string rows;
  const size_t size = width * sizeof(Pixel);
  rows.reserve((1 + size) * height);
  for (int y = height; y-- > 0;)
    (rows += '\0').append(reinterpret_cast<const char*>(&Pixels()[size_t(y) * width]), size);
  const std::string packed = Deflate(rows, Deflated::WithSum, 3);
  return PlainHead(width, height, packed.size()) + packed + BigEndian(Crc32("IDAT" + packed)) +
         std::string(PlainEnd.substr(4));
}

Pixel Texture::Get(int x, int y) const {
  const size_t at = static_cast<size_t>(y) * width + x;
  return alphas.empty() ? Pixels()[at] : Pixel{255, 255, 255, alphas[at]};
}

Color Texture::GetColor(Vec2 share) const {
  if (!PixelCount()) return {0, 0, 0, 0};
  const auto at = [](float share, int size) { return std::clamp(static_cast<int>(share * size), 0, size - 1); };
  return Get(at(share.x, width), at(share.y, height)).ToColor();
}

std::span<Pixel> Texture::Change(int firstRow, int rows) {
  Pixels();
  NoteChange({0, firstRow, width, rows});
  return std::span(pixels).subspan(static_cast<size_t>(firstRow) * width, static_cast<size_t>(rows) * width);
}

std::span<uint8_t> Texture::ChangeAlphas(const PixelBox& part) {
  NoteChange(part);
  return alphas;
}

void Texture::NoteChange(const PixelBox& part) {
  ++changes;
  if (!onDisplay) return;
  std::erase_if(onDisplay->changed, [&part](const PixelBox& old) { return old.Within(part) == old; });
  onDisplay->changed.push_back(part);
}

void Texture::Unload() {
  Asset::Unload();
  width = height = 0;
  pixels = std::vector<Pixel>();
  alphas = std::vector<uint8_t>();
  packed = nullptr;
  fetching = nullptr;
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
  fields("isOpaque", isOpaque);
}

void Sprite::Check(const Json&) {
  if (!texture) return;
  texture->repeats |= repeats;
  texture->isOpaque |= isOpaque;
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
  // Along one side: which share of the place and of the sprite a part takes. A place too small for both borders shrinks
  // them. What lies between them is never squeezed but shows less of itself, or it would look blurred beside them.
  struct Part {
    float start, length, from, taken;
  };
  const auto cut = [](float place, float own, float low, float high) -> std::array<Part, 3> {
    const float fit = std::min(1.0f, place / std::max(low + high, 1e-6f)), unit = 1 / std::max(place, 1e-6f);
    const float middle = place - (low + high) * fit, taken = std::min(middle, own - low - high);
    return {{{0, low * fit * unit, 0, low / own},
             {low * fit * unit, middle * unit, (own + low - high - taken) / 2 / own, taken / own},
             {1 - high * fit * unit, high * fit * unit, 1 - high / own, high / own}}};
  };
  const Rect whole = Uv();
  const Vec2 own = PixelSize();
  const auto columns = cut(pixels.x, own.x, border.x, border.z), rows = cut(pixels.y, own.y, border.y, border.w);
  std::array<Slice, 9> slices;
  for (int i = 0; i < 9; ++i) {
    const Part &x = columns[i % 3], &y = rows[i / 3];
    slices[i] = {{x.start, y.start, x.length, y.length},
                 {whole.x + whole.width * x.from, whole.y + whole.height * y.from, whole.width * x.taken,
                  whole.height * y.taken}};
  }
  return slices;
}

std::shared_ptr<Sprite> SpriteAtlas::Find(std::string_view name) const {
  const auto* found = sprites.Find(name);
  return found ? *found : nullptr;
}

}  // namespace lumora
