#include "engine/draw/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

#include <algorithm>
#include <atomic>
#include <cmath>
#include <stdexcept>
#include <unordered_map>
#include <utility>

#include "base/text.h"

namespace lumora {

// --- the texture of all letters

namespace {
// Letters stand in rows, each as high as its first letter; a new one goes into the lowest row that it nearly fills. The
// texture is always the same one: lists of this frame may name it already.
class LetterSheet {
 public:
  LetterSheet() { texture->shrinks = false; }

  // The lower left corner of a free place; the sheet starts anew when there is none.
  std::pair<int, int> Reserve(int width, int height) {
    while (true) {
      Row* best = nullptr;
      for (Row& row : rows)
        if (row.height >= height && row.height <= height * 5 / 4 + 4 && row.used + width <= Width &&
            (!best || row.height < best->height))
          best = &row;
      if (!best && top + height <= Height) {
        best = &rows.emplace_back(Row{top, height, 0});
        top += height;
      }
      if (best) {
        const int x = best->used;
        best->used += width;
        return {x, best->bottom};
      }
      StartAnew();
    }
  }

  void StartAnew() {
    rows.clear();
    top = 0;
    ++generation;
  }

  // Of the size that an evening on a large phone takes: what grows would have to go to the card anew.
  static constexpr int Width = 2048, Height = 4096;
  const std::shared_ptr<Texture> texture = Texture::OfAlpha(Width, Height);
  unsigned generation = 0;  // counts whenever all letters went

 private:
  struct Row {
    int bottom, height, used;
  };

  std::vector<Row> rows;
  int top = 0;
};

LetterSheet& Sheet() {
  static LetterSheet sheet;
  return sheet;
}

FT_Library Library() {
  static const FT_Library library = [] {
    FT_Library made = nullptr;
    if (FT_Init_FreeType(&made)) throw std::runtime_error("FreeType does not start");
    return made;
  }();
  return library;
}

// Texts that grow and shrink must not fill the sheet with every size on the way.
int PixelSize(float wanted) {
  const int size = std::clamp(static_cast<int>(std::ceil(wanted - 0.01f)), 6, 256);
  const int step = size <= 40 ? 1 : size <= 96 ? 4 : 16;
  return (size + step - 1) / step * step;
}
}  // namespace

const std::shared_ptr<Texture>& Font::Letters() { return Sheet().texture; }
unsigned Font::Generation() { return Sheet().generation; }

// --- fonts

struct Font::Face {
  std::string file;
  FT_Face face = nullptr;
  struct Measure {
    float advance = 0;
    unsigned index = 0;  // 0: not in this font
  };
  std::unordered_map<char32_t, Measure> measures;
  struct Cut {
    int x = 0, y = 0, width = 0, height = 0;  // in the sheet
    float left = 0, bottom = 0;               // from the letter's place, in pixels
  };
  std::unordered_map<uint64_t, Cut> cuts;  // by letter, size and outline
  unsigned generation = 0;

  // With the last font go the letters, or the next game's would come to stand beside them.
  static inline std::atomic<int> count = 0;
  Face() { ++count; }
  ~Face() {
    if (face) FT_Done_Face(face);
    if (--count == 0) Sheet().StartAnew();
  }
  const Measure& Of(char32_t letter) {
    const auto [found, isNew] = measures.try_emplace(letter);
    if (isNew) {
      found->second.index = FT_Get_Char_Index(face, letter);
      if (!FT_Load_Glyph(face, found->second.index, FT_LOAD_NO_SCALE))
        found->second.advance = static_cast<float>(face->glyph->metrics.horiAdvance) / face->units_per_EM;
    }
    return found->second;
  }
  // The outline is in half pixels.
  const Cut& CutOut(char32_t letter, int pixels, int outline);
};

namespace {
// A letter's picture, thickened by so many half pixels.
class Bitmap {
 public:
  Bitmap(FT_Face face, unsigned index, int outline) {
    if (FT_Load_Glyph(face, index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) || FT_Get_Glyph(face->glyph, &glyph)) return;
    if (outline > 0) {
      FT_Stroker stroker = nullptr;
      FT_Stroker_New(Library(), &stroker);
      FT_Stroker_Set(stroker, outline * 32, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
      FT_Glyph_StrokeBorder(&glyph, stroker, false, true);
      FT_Stroker_Done(stroker);
    }
    FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true);
  }
  ~Bitmap() { FT_Done_Glyph(glyph); }
  Bitmap(const Bitmap&) = delete;

  const FT_BitmapGlyphRec* Get() const {  // null when there is nothing to see
    const bool good = glyph && glyph->format == FT_GLYPH_FORMAT_BITMAP;
    const auto* bitmap = good ? reinterpret_cast<const FT_BitmapGlyphRec*>(glyph) : nullptr;
    return bitmap && bitmap->bitmap.width ? bitmap : nullptr;
  }

 private:
  FT_Glyph glyph = nullptr;
};
}  // namespace

const Font::Face::Cut& Font::Face::CutOut(char32_t letter, int pixels, int outline) {
  const auto forget = [this] {
    if (std::exchange(generation, Sheet().generation) != Sheet().generation) cuts.clear();
  };
  forget();
  const uint64_t key = static_cast<uint64_t>(letter) << 32 | pixels << 16 | outline;
  if (const auto found = cuts.find(key); found != cuts.end()) return found->second;

  Cut cut;
  FT_Set_Pixel_Sizes(face, 0, pixels);
  const Bitmap picture(face, Of(letter).index, outline);
  if (const FT_BitmapGlyphRec* glyph = picture.Get()) {
    const FT_Bitmap& bitmap = glyph->bitmap;
    const int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
    // A clear pixel all around, so that its edge stays soft when it is drawn between pixels.
    cut = {0, 0, width + 2, height + 2, glyph->left - 1.0f, glyph->top - height - 1.0f};
    std::tie(cut.x, cut.y) = Sheet().Reserve(cut.width, cut.height);
    forget();
    const std::span<uint8_t> sheet = Sheet().texture->ChangeAlphas({cut.x, cut.y, cut.width, cut.height});
    for (int y = 0; y < cut.height; ++y) {
      uint8_t* const row = &sheet[size_t(cut.y + y) * LetterSheet::Width + cut.x];
      std::fill_n(row, cut.width, uint8_t{0});
      if (y > 0 && y <= height) std::copy_n(bitmap.buffer + (height - y) * bitmap.pitch, width, row + 1);
    }
  }
  return cuts[key] = cut;
}

Font::Font() : face(std::make_unique<Face>()) {}
Font::~Font() = default;

std::shared_ptr<Font> Font::Decode(std::string file) {
  auto font = std::make_shared<Font>();
  font->face->file = std::move(file);
  const std::string& bytes = font->face->file;
  if (FT_New_Memory_Face(Library(), reinterpret_cast<const FT_Byte*>(bytes.data()), static_cast<FT_Long>(bytes.size()),
                         0, &font->face->face) ||
      !FT_IS_SCALABLE(font->face->face))
    throw std::runtime_error("not a TrueType or OpenType font");
  return font;
}

const Font* Font::For(char32_t letter) const {
  for (const Font* font = this; font; font = font->fallback.get())
    if (font->Has(letter)) return font;
  return face->face ? this : nullptr;
}

bool Font::Has(char32_t letter) const { return face->face && face->Of(letter).index; }

bool Font::CanShow(char32_t letter) const {
  const Font* const font = For(letter);
  return !font || font->Has(letter);
}

float Font::Advance(char32_t letter, float size) const {
  const Font* font = For(letter);
  return font ? font->face->Of(letter).advance * size : 0;
}

float Font::Kerning(char32_t left, char32_t right, float size) const {
  if (!face->face || !FT_HAS_KERNING(face->face)) return 0;
  const unsigned a = face->Of(left).index, b = face->Of(right).index;
  FT_Vector between{};
  if (!a || !b || FT_Get_Kerning(face->face, a, b, FT_KERNING_UNSCALED, &between)) return 0;
  return static_cast<float>(between.x) / face->face->units_per_EM * size;
}

float Font::Ascent(float size) const {
  return face->face ? static_cast<float>(face->face->ascender) / face->face->units_per_EM * size : size;
}
float Font::Descent(float size) const {
  return face->face ? -static_cast<float>(face->face->descender) / face->face->units_per_EM * size : 0;
}
float Font::LineHeight(float size) const {
  return face->face ? static_cast<float>(face->face->height) / face->face->units_per_EM * size : size;
}

float Font::Width(std::string_view line, float size) const {
  float width = 0;
  char32_t last = 0;
  for (size_t at = 0; at < line.size();) {
    const char32_t letter = NextLetter(line, at);
    if (last) width += Kerning(last, letter, size);
    width += Advance(letter, size);
    last = letter;
  }
  return width;
}

Font::Glyph Font::GetGlyph(char32_t letter, float size, float scale, float outline) const {
  const Font* font = For(letter);
  if (!font || size <= 0) return {};
  const int pixels = PixelSize(size * scale);
  const int halfPixels = std::clamp(static_cast<int>(std::lround(outline / size * pixels * 2)), 0, pixels);
  const Face::Cut& cut = font->face->CutOut(letter, pixels, halfPixels);
  if (!cut.width) return {};
  const float unit = size / pixels;  // units that a pixel of the sheet takes
  constexpr float x = 1.0f / LetterSheet::Width, y = 1.0f / LetterSheet::Height;
  // Half of the clear edge is enough: what lies beyond it may be of any other letter.
  constexpr float Half = 0.5f;
  const float width = cut.width - 1.0f, height = cut.height - 1.0f;
  return {{(cut.left + Half) * unit, (cut.bottom + Half) * unit, width * unit, height * unit},
          {(cut.x + Half) * x, (cut.y + Half) * y, width * x, height * y}};
}

}  // namespace lumora
