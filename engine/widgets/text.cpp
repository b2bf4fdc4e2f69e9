#include "engine/widgets/text.h"

#include <algorithm>
#include <limits>

#include "base/text.h"
#include "engine/assets/texts.h"
#include "engine/objects/world.h"
#include "engine/widgets/pointer.h"

namespace lumora {
namespace {

constexpr float Unlimited = std::numeric_limits<float>::max();
constexpr float BoldShift = 0.035f;                         // how far a bold letter's second print lies, times its size
constexpr float SpriteHeight = 1.1f, SpriteMiddle = 0.36f;  // times the size of the letters around it
constexpr char32_t NoBreakSpace = 0xa0;

// What tags say about the letters that follow.
struct Style {
  float size;
  int bold;
  std::vector<Color> colors;
  std::vector<float> sizes;
};

// "name" or name; false when the tag is not this one.
bool TagValue(std::string_view tag, std::string_view key, std::string& value) {
  if (!tag.starts_with(key)) return false;
  tag.remove_prefix(key.size());
  if (tag.size() >= 2 && tag.front() == '"' && tag.back() == '"') tag = tag.substr(1, tag.size() - 2);
  value = tag;
  return true;
}

bool ApplyTag(std::string_view tag, Style& style, float scale) {
  std::string value;
  if (tag == "b") {
    ++style.bold;
  } else if (tag == "/b") {
    style.bold = std::max(0, style.bold - 1);
  } else if (tag == "/color") {
    if (!style.colors.empty()) style.colors.pop_back();
  } else if (tag == "/size") {
    if (!style.sizes.empty()) style.sizes.pop_back();
  } else if (TagValue(tag, "color=", value)) {
    Color color{0, 0, 1};  // the one that has a name
    if (value != "blue" && !Color::Parse(value, color)) return false;
    style.colors.push_back(color);
  } else if (TagValue(tag, "size=", value)) {
    char* end = nullptr;
    const float size = std::strtof(value.c_str(), &end);
    if (end == value.c_str() || *end || !(size > 0)) return false;
    style.sizes.push_back(size * scale);
  } else {
    return false;
  }
  return true;
}

}  // namespace

void Text::ShowInLanguage() {
  if (!AreWrittenByCode()) text = shownTerm = GetWorld().Use<Texts>().Translate(term);
}

const Font* Text::UsedFont() const { return font ? font.get() : GetWorld().Use<Ui>().defaultFont.get(); }

Text::Look Text::LookNow() const {
  return {text,      UsedFont(), sprites.get(), size,  shrinksTo, lineSpacing, Owner().GetRect(),
          alignment, rich,       bold,          wraps, gradient};
}

// All letters with their looks, but without a place.
std::vector<Text::Letter> Text::Parse(float scale, bool& isComplete) const {
  const Font* used = UsedFont();
  std::vector<Letter> letters;
  Style style{size * scale, bold ? 1 : 0, {}, {}};
  for (size_t at = 0; at < text.size();) {
    Letter letter;
    letter.index = static_cast<int>(at);
    letter.size = style.sizes.empty() ? style.size : style.sizes.back();
    const size_t end = rich && text[at] == '<' ? text.find('>', at) : text.npos;
    std::string name;
    if (end != text.npos) {
      const std::string_view tag = std::string_view(text).substr(at + 1, end - at - 1);
      const bool isSprite = TagValue(tag, "sprite name=", name);
      if (isSprite || ApplyTag(tag, style, scale)) at = end + 1;
      if (isSprite) {
        if (sprites) letter.sprite = sprites->Find(name);
        const auto& find = GetWorld().Use<Ui>().findSprite;
        if (!letter.sprite && find) letter.sprite = find(name);
        isComplete &= letter.sprite != nullptr;
        if (!letter.sprite) continue;
        const Vec2 pixels = letter.sprite->PixelSize();
        letter.advance = letter.size * SpriteHeight * pixels.x / std::max(pixels.y, 1.0f);
        letters.push_back(std::move(letter));
        continue;
      }
      if (at == end + 1) continue;
    }
    letter.letter = NextLetter(text, at);
    letter.bold = style.bold > 0;
    letter.visible = letter.letter > ' ' && letter.letter != NoBreakSpace;
    if (used && letter.letter != '\n')
      letter.advance = used->Advance(letter.letter, letter.size) + (letter.bold ? letter.size * BoldShift : 0);
    if (used && letter.letter == '\t') letter.advance = 4 * used->Advance(' ', letter.size);
    if (gradient) letter.colors = {gradient->bottomLeft, gradient->topLeft, gradient->topRight, gradient->bottomRight};
    if (!style.colors.empty()) {
      letter.hasColor = true;
      letter.colors.fill(style.colors.back());
    }
    letters.push_back(std::move(letter));
  }
  return letters;
}

// Breaks lines at blanks, or within a word that is longer than a line.
Text::Block Text::Flow(float scale, float width) const {
  const Font* used = UsedFont();
  if (!used) return {};
  Block made;
  made.letters = Parse(scale, made.isComplete);
  std::vector<Letter>& letters = made.letters;
  const float ascent = used->Ascent(1), descent = used->Descent(1), height = used->LineHeight(1) * lineSpacing;
  float top = 0, lastSize = size * scale;

  bool goesOn = true;
  for (size_t start = 0; goesOn;) {
    float x = 0;
    size_t end = start, gap = start;  // the end of this line, and the place after the last blank
    for (; end < letters.size() && letters[end].letter != '\n'; ++end) {
      Letter& letter = letters[end];
      if (end > start && letter.letter && letters[end - 1].letter)
        x += used->Kerning(letters[end - 1].letter, letter.letter, letter.size);
      if (letter.visible && x + letter.advance > width + 0.01f && end > start) break;
      letter.base.x = x;
      x += letter.advance;
      if (!letter.visible && letter.letter != NoBreakSpace) gap = end + 1;
    }
    goesOn = end < letters.size();
    const bool breaks = goesOn && letters[end].letter == '\n';
    if (breaks) {
      letters[end].base.x = x;
      ++end;
    } else if (goesOn && gap > start) {
      end = gap;
    }

    float largest = 0, inked = 0;  // the latter is the width without blanks at the end
    for (size_t i = start; i < end; ++i) {
      largest = std::max(largest, letters[i].size);
      if (letters[i].visible) inked = letters[i].base.x + letters[i].advance;
    }
    if (largest == 0) largest = lastSize;
    lastSize = largest;
    for (size_t i = start; i < end; ++i) {
      letters[i].line = static_cast<int>(made.widths.size());
      letters[i].base.y = -top - ascent * largest;
    }
    made.widths.push_back(inked);
    made.width = std::max(made.width, inked);
    made.height = top + (ascent + descent) * largest;
    top += height * largest;
    start = end;
  }
  return made;
}

void Text::Layout() {
  Look now = LookNow();
  if (laidOut && now == look) return;
  look = std::move(now);
  const Rect& place = look.place;
  const float width = wraps ? place.width : Unlimited;
  block = Flow(1, width);
  if (shrinksTo > 0 && shrinksTo < size) {
    const auto breaksWord = [](const Letter& a, const Letter& b) { return a.visible && b.visible && a.line != b.line; };
    const auto fits = [&] {
      return block.width <= place.width + 0.01f && block.height <= place.height + 0.01f &&
             std::ranges::adjacent_find(block.letters, breaksWord) == block.letters.end();
    };
    float small = shrinksTo / size, large = 1;
    if (!fits()) {
      for (int step = 0; step < 7; ++step) {
        const float middle = (small + large) / 2;
        block = Flow(middle, width);
        (fits() ? small : large) = middle;
      }
      block = Flow(small, width);
    }
  }
  const float top = place.Max().y - (place.height - block.height) * (1 - AlignY(alignment));
  for (Letter& letter : block.letters) {
    letter.base.x += place.x + (place.width - block.widths[letter.line]) * AlignX(alignment);
    letter.base.y += top;
  }
  laidOut = block.isComplete;
}

std::vector<Text::Letter>& Text::Letters() {
  Layout();
  return block.letters;
}

int Text::LineCount() {
  Layout();
  return static_cast<int>(block.widths.size());
}

float Text::PreferredWidth() {
  if (Look now = LookNow(); preferredWidth < 0 || now != preferredLook) {
    preferredLook = std::move(now);
    preferredWidth = Flow(1, Unlimited).width;
    preferredHeight = -1;
  }
  return preferredWidth;
}

float Text::PreferredHeight() {
  PreferredWidth();
  if (preferredHeight < 0) preferredHeight = Flow(1, wraps ? preferredLook.place.width : Unlimited).height;
  return preferredHeight;
}

void Text::Draw(DrawList& list, const Color& shade, float scale) {
  Layout();
  const Font* used = UsedFont();
  if (!used) return;
  const Properties* style = material ? &material->properties : nullptr;
  const float* outline = style ? style->numbers.Find("_OutlineWidth") : nullptr;
  if (outline && *outline > 0) {
    const Color* color = style->colors.Find("_OutlineColor");
    DrawLetters(list, *used, shade, scale, *outline, (color ? *color : Color{0, 0, 0}).WithAlpha(shade.a));
  }
  DrawLetters(list, *used, shade, scale, 0, {});
}

// With an outline: only that, in its colour.
void Text::DrawLetters(DrawList& list, const Font& used, const Color& shade, float scale, float outline,
                       const Color& outlineColor) {
  const Matrix& matrix = Owner().WorldMatrix();
  const float pixels = scale * matrix.y.Length();
  const Color tagged = tint.WithAlpha(shade.a);
  int shown = 0;
  for (const Letter& letter : block.letters) {
    if (visibleLetters >= 0 && shown++ >= visibleLetters) break;
    if (!letter.visible || (letter.sprite && outline > 0)) continue;
    Rect place, uv;
    if (letter.sprite) {
      if (!letter.sprite->IsDrawable()) continue;
      const float height = letter.size * SpriteHeight;
      place = {0, letter.size * SpriteMiddle - height / 2, letter.advance, height};
      uv = letter.sprite->Uv();
      list.Use(letter.sprite->texture.get());
    } else {
      const Font::Glyph glyph = used.GetGlyph(letter.letter, letter.size, pixels, outline * letter.size);
      place = glyph.place;
      uv = glyph.uv;
      list.Use(Font::Letters().get(), material.get());
    }
    const Vec2 low = letter.base + place.Min(), high = letter.base + place.Max();
    const Vec2 ends[] = {low, {low.x, high.y}, high, {high.x, low.y}};
    const Vec2 uvs[] = {uv.Min(), {uv.x, uv.Max().y}, uv.Max(), {uv.Max().x, uv.y}};
    for (int print = 0; print < (letter.bold ? 2 : 1); ++print) {
      const Vec2 shift{print * letter.size * BoldShift, 0};
      const std::span<Vertex, 4> corners = list.Quad();
      for (int i = 0; i < 4; ++i) {
        const Color& light = letter.hasColor || letter.sprite ? tagged : shade;
        const Color color =
            outline > 0 ? outlineColor.WithAlpha(outlineColor.a * letter.colors[i].a) : letter.colors[i] * light;
        corners[i] = {matrix.Point(ends[i] + letter.moved[i] + shift), uvs[i], Pixel::Of(color)};
      }
    }
  }
}

void Gradient::Describe(Fields& fields) {
  fields("topLeft", topLeft);
  fields("topRight", topRight);
  fields("bottomLeft", bottomLeft);
  fields("bottomRight", bottomRight);
}

void Text::Describe(Fields& fields) {
  Graphic::Describe(fields);
  fields("text", static_cast<Words&>(*this));
  fields("size", size);
  fields("font", font);
  fields("alignment", alignment);
  fields("rich", rich);
  fields("bold", bold);
  fields("wraps", wraps);
  fields("shrinksTo", shrinksTo);
  fields("lineSpacing", lineSpacing);
  fields("gradient", gradient);
  fields("sprites", sprites);
  fields("visibleLetters", visibleLetters);
}

}  // namespace lumora
