#pragma once
#include <array>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/geometry/pixel_box.h"

// Pictures. All coordinates run from the left and from the bottom up, in pixels of the texture.
namespace lumora {

struct Pixel {
  uint8_t r = 0, g = 0, b = 0, a = 0;

  static Pixel Of(const Color& color);
  Color ToColor() const { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }
  bool operator==(const Pixel&) const = default;
};

class Texture final : public Asset {
 public:
  Texture() = default;
  Texture(int width, int height, Pixel fill = {});
  ~Texture() override;

  // PNG or JPEG. Throws std::runtime_error that says what is wrong with the file.
  static std::shared_ptr<Texture> Decode(std::string file);
  // White as far as it is opaque, like letters: that takes a quarter of the memory. Nothing is there yet.
  static std::shared_ptr<Texture> OfAlpha(int width, int height);
  // Unpacks the pixels of a file when somebody first looks at them. Where they are broken, it is logged then.
  static std::shared_ptr<Texture> DecodeLater(std::string file);
  // Does not even read a file whose first bytes tell its size, as they do in those that EncodePng has written.
  static std::shared_ptr<Texture> DecodeLater(std::function<std::string()> read, std::string_view head);
  std::string EncodePng() const;

  int Width() const { return width; }
  int Height() const { return height; }
  Pixel Get(int x, int y) const;
  Color GetColor(Vec2 share) const;  // at 0, 0 to 1, 1; beyond them the nearest pixel
  std::span<const Pixel> Pixels() const {
    if (packed) CompleteOrTell();
    return pixels;
  }
  std::span<const uint8_t> Alphas() const { return alphas; }  // of one that has no colours, else none
  // For writing: what the graphics card holds of these rows is renewed before the next drawing.
  std::span<Pixel> Change() { return Change(0, height); }
  std::span<Pixel> Change(int firstRow, int rows);
  std::span<uint8_t> ChangeAlphas(const PixelBox& part);  // gives all of them, but only this part is renewed
  unsigned Changes() const { return changes; }            // how often that was
  void Unload() override;
  void Unpack() const;  // ahead of the first look
  void Complete() const override;
  bool IsComplete() const override { return !packed || !pixels.empty() || onDisplay != nullptr; }
  void TakeFrom(Asset& other) override { pixels = std::move(static_cast<Texture&>(other).pixels); }
  void Rest() override { DropPixels(); }

  bool repeats = false;   // beyond its edges it starts anew, else the edge goes on
  bool isOpaque = false;  // everywhere
  bool smooth = true;     // pixels blend into each other when it is drawn larger
  bool shrinks = true;    // looks calm when drawn small; costs time whenever it changes

  // --- for the display, which looks at each pixel once
  // What it keeps for the texture, and what of that is no longer true.
  struct OnDisplay {
    virtual ~OnDisplay() = default;
    std::vector<PixelBox> changed;
  };
  mutable std::unique_ptr<OnDisplay> onDisplay;
  bool IsOnDisplay() const { return onDisplay && onDisplay->changed.empty(); }
  bool IsFile() const { return packed != nullptr; }  // its pixels can be read again
  bool Fetch() const;                                // has another thread unpack them; true once they are there
  std::span<const Pixel> PixelsForNow() const;       // until they are dropped
  void DropPixels() const;

 private:
  static std::shared_ptr<Texture> Empty(int width, int height);  // without pixels yet
  size_t PixelCount() const { return static_cast<size_t>(width) * height; }
  void CompleteOrTell() const;
  void NoteChange(const PixelBox& part);

  int width = 0, height = 0;
  unsigned changes = 0;
  mutable std::vector<Pixel> pixels;
  std::vector<uint8_t> alphas;
  mutable std::function<std::string()> packed;  // reads the file whose pixels nobody has looked at yet
  struct Fetching;
  mutable std::shared_ptr<Fetching> fetching;
};

// A part of a texture as it stands in a scene or in the user interface.
class Sprite final : public Asset {
 public:
  Sprite() = default;
  explicit Sprite(std::shared_ptr<Texture> texture);  // the whole of it, with the pivot in the middle
  Sprite(std::shared_ptr<Texture> texture, Rect part, Vec2 pivot = {0.5f, 0.5f}, float pixelsPerUnit = 100)
      : texture(std::move(texture)), part(part), pivot(pivot), pixelsPerUnit(pixelsPerUnit) {}

  std::shared_ptr<Texture> texture;
  Rect part;               // in pixels; all of the texture when empty
  Vec2 pivot{0.5f, 0.5f};  // the point that lies on the object's position, as shares of the part
  float pixelsPerUnit = 100;
  Vec4 border;  // left, bottom, right, top: pixels that keep their size when the sprite is stretched over a panel
  bool repeats = false, isOpaque = false;  // and so is its texture

  void Describe(Fields& fields) override;
  void Check(const Json&) override;

  Vec2 PixelSize() const;
  Vec2 Size() const { return PixelSize() / pixelsPerUnit; }                                // in units
  Rect Area() const { return Rect::Between(-(pivot * Size()), Size() - pivot * Size()); }  // around its pivot
  Rect Uv() const;  // the part in shares of the texture
  // The nine parts of the sprite when it is stretched over so many pixels.
  struct Slice {
    Rect share;  // of the whole place
    Rect uv;
  };
  std::array<Slice, 9> Slices(Vec2 pixels) const;
  bool IsDrawable() const { return IsAlive() && texture && texture->IsAlive(); }
};

// Sprites under short names, for texts and for code that chooses one. A document lists them:
//   {"class": "SpriteAtlas", "sprites": {"Star": "art/star", "Heart": "art/heart"}}
class SpriteAtlas final : public Asset {
 public:
  OrderedMap<std::string, std::shared_ptr<Sprite>> sprites;

  std::shared_ptr<Sprite> Find(std::string_view name) const;  // null when there is none
  std::shared_ptr<Asset> Part(std::string_view name) override { return Find(name); }
  void Describe(Fields& fields) override { fields("sprites", sprites); }
};

}  // namespace lumora
