#pragma once
#include "engine/widgets/canvas.h"
#include "engine/widgets/layout.h"

namespace lumora {

enum class FillFrom { Left, Right, Bottom, Top, Around };  // Around: clockwise from the top
template <>
inline constexpr std::string_view EnumNames<FillFrom>[] = {"Left", "Right", "Bottom", "Top", "Around"};

// A sprite in its rectangle, stretched if it has a border, which keeps its size. Without a sprite: plain colour.
class Image final : public Graphic, public ILayoutSize {
 public:
  std::shared_ptr<Sprite> sprite;
  std::shared_ptr<Sprite> overrideSprite;  // shown instead while there is one
  float fill = 1;                          // the share that shows
  FillFrom fillFrom = FillFrom::Left;
  bool keepsAspect = true;  // a sprite without a border shows in its own proportions, as large as the rectangle allows

  const std::shared_ptr<Sprite>& Shown() const { return overrideSprite ? overrideSprite : sprite; }
  void SetNativeSize();  // one unit for each pixel of the sprite

  void Describe(Fields& fields) override;
  void Draw(DrawList& list, const Color& shade, float scale) override;
  float PreferredWidth() override;
  float PreferredHeight() override;

 private:
  SeenSprite seen;
  Rect seenAt;  // its own rectangle, also when the object has another one for the next sprite already
};

// Paints the particles of its object where it stands on its canvas. The system says "onCanvas", and counts in units of
// the canvas.
class ParticleGraphic final : public Graphic {
 public:
  ParticleGraphic() { takesTouches = false; }
  void Draw(DrawList& list, const Color& shade, float scale) override;
};

// A whole texture, such as a downloaded picture or what a camera draws.
class RawImage final : public Graphic {
 public:
  std::shared_ptr<Texture> texture;
  Rect part{0, 0, 1, 1};  // as shares of the texture

  void Describe(Fields& fields) override;
  void Draw(DrawList& list, const Color& shade, float scale) override;
};

}  // namespace lumora
