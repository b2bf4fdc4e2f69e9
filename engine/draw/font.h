#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "engine/draw/draw_list.h"

namespace lumora {

// A typeface. Sizes are the height of a line's letters in pixels or units; all measures grow evenly with the size, so
// a text breaks its lines alike at any scale. Works without a window.
class Font final : public Asset {
 public:
  Font();
  ~Font() override;
  // TrueType or OpenType. Throws std::runtime_error when it cannot be read.
  static std::shared_ptr<Font> Decode(std::string file);

  // Asked for letters that this font lacks.
  std::shared_ptr<Font> fallback;

  bool Has(char32_t letter) const;
  bool CanShow(char32_t letter) const;                             // with the help of its fallbacks
  float Advance(char32_t letter, float size) const;                // to the next letter's place
  float Kerning(char32_t left, char32_t right, float size) const;  // added between these two
  float Ascent(float size) const;                                  // from the base line up
  float Descent(float size) const;                                 // from the base line down, positive
  float LineHeight(float size) const;
  float Width(std::string_view line, float size) const;

  // The picture of a letter as it is painted at this size.
  struct Glyph {
    Rect place;  // from the letter's place on the base line; empty for blanks
    Rect uv;
  };
  // `scale` is how many pixels of the screen one unit takes: letters are cut sharp for that. With an outline, the
  // letter is that much thicker all around: painted below the plain one, it makes texts readable on any picture.
  Glyph GetGlyph(char32_t letter, float size, float scale = 1, float outline = 0) const;

  // All letters of all fonts share one texture, always the same one, so a screen full of texts is one batch. When it
  // overflows it starts anew: Generation() then counts up, and glyphs asked for earlier are to be asked for again.
  static const std::shared_ptr<Texture>& Letters();
  static unsigned Generation();

 private:
  struct Face;
  const Font* For(char32_t letter) const;
  std::unique_ptr<Face> face;
};

}  // namespace lumora
