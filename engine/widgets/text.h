#pragma once
#include <array>
#include <optional>
#include <string>
#include <vector>

#include "engine/draw/font.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/layout.h"

namespace lumora {

// A document's words are a term, which shows in the player's language until code writes others.
struct Words {
  std::string text;
  std::string term, shownTerm;  // the latter is how it was last told
  bool AreWrittenByCode() const { return text != shownTerm; }
};
template <>
struct FieldTraits<Words> {
  static void Read(Words& field, const Json& json, FieldReader&) {
    field.text = field.term = field.shownTerm = json.Text();
  }
  static void Write(const Words& field, JsonWriter& out) { out.Text(field.text); }
};

// The colours of the four corners of every letter.
struct Gradient {
  Color topLeft, topRight, bottomLeft, bottomRight;
  void Describe(Fields& fields);
  bool operator==(const Gradient&) const = default;
};

// A text in its rectangle. A rich one understands tags:
//
//   <b>bold</b>  <color=#ffcc00>gold</color>  <size=40>large</size>  <sprite name="Star">
//
// What is no known tag shows as it is written. A material may give the letters an outline: "_OutlineWidth", as a share
// of their size, and "_OutlineColor".
class Text final : public Graphic, public ILayoutSize, public Words {
 public:
  float size = 40;             // of the letters, in units
  std::shared_ptr<Font> font;  // none: the one that Ui::defaultFont names
  Alignment alignment = Alignment::MiddleCenter;
  bool rich = true;
  bool bold = false;
  bool wraps = true;      // else only line breaks in the text begin a new line
  float shrinksTo = 0;    // takes the largest size from here to `size` that fits the rectangle; 0: never shrinks
  float lineSpacing = 1;  // times the height of the font's lines
  std::optional<Gradient> gradient;      // times the colour
  std::shared_ptr<SpriteAtlas> sprites;  // for <sprite>; Ui::findSprite knows the others
  int visibleLetters = -1;               // shows only so many, for texts that appear bit by bit; -1: all

  // The text as it lies in the rectangle: always up to date. Code may move the corners of letters and colour them: that
  // holds until the text or its place changes, or ResetLetters().
  struct Letter {
    char32_t letter = 0;  // 0: a sprite
    std::shared_ptr<Sprite> sprite;
    int index = 0;  // of its byte in `text`
    int line = 0;
    bool visible = true;  // blanks are not
    Vec2 base;            // where it stands on the base line, from the object
    float advance = 0, size = 0;
    bool bold = false;
    bool hasColor = false;  // from a tag, so that the colour of the text does not matter
    // Lower left, upper left, upper right, lower right.
    std::array<Vec2, 4> moved;
    std::array<Color, 4> colors;
  };
  std::vector<Letter>& Letters();
  void ResetLetters() { laidOut = false; }
  int LineCount();

  const Font* UsedFont() const;  // null when there is none at all

  float PreferredWidth() override;   // of the longest line, without wrapping
  float PreferredHeight() override;  // within its present width

  void ShowInLanguage();  // happens by itself when it appears, and when the player changes the language

  void Describe(Fields& fields) override;
  void Enabled() override { ShowInLanguage(); }
  void Draw(DrawList& list, const Color& shade, float scale) override;

 private:
  void DrawLetters(DrawList& list, const Font& used, const Color& shade, float scale, float outline,
                   const Color& outlineColor);
  struct Look {  // everything that the layout depends on
    std::string text;
    const Font* font = nullptr;
    const SpriteAtlas* sprites = nullptr;
    float size = 0, shrinksTo = 0, lineSpacing = 1;
    Rect place;
    Alignment alignment = Alignment::MiddleCenter;
    bool rich = true, bold = false, wraps = true;
    std::optional<Gradient> gradient;
    bool operator==(const Look&) const = default;
  };
  struct Block {
    std::vector<Letter> letters;
    std::vector<float> widths;  // of the lines
    float width = 0, height = 0;
    bool isComplete = true;  // no sprite was missing
  };
  Look LookNow() const;
  std::vector<Letter> Parse(float scale, bool& isComplete) const;
  Block Flow(float scale, float width) const;  // from the upper left corner
  void Layout();

  Look look;
  Block block;
  bool laidOut = false;
  Look preferredLook;
  float preferredWidth = -1, preferredHeight = -1;
};

}  // namespace lumora
