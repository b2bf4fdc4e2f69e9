#pragma once
#include <memory>
#include <vector>

#include "engine/draw/camera.h"
#include "engine/draw/drawable.h"

namespace lumora {

class Graphic;

enum class CanvasMode {
  Overlay,  // covers the screen and lies over everything else; one unit is one pixel, or as `referenceSize` says
  World,    // a thing in the world: place and scale it by hand, often by 0.01
  Camera    // fills what a camera sees, and sorts with the world
};
template <>
inline constexpr std::string_view EnumNames<CanvasMode>[] = {"Overlay", "World", "Camera"};

// Shows the graphics on its object and all below it, parents behind their children and later siblings in front. Its
// rectangle follows the screen at once, so what lies on it can be measured in the same frame.
class Canvas final : public Component, public Drawable {
 public:
  CanvasMode mode = CanvasMode::Overlay;
  // The screen that its content was designed for: the canvas is scaled so that all of it fits. 0, 0: no scaling.
  Vec2 referenceSize;
  Ref<Camera> camera;  // of the mode Camera; none: the main one
  // A canvas below another one is a part of that one, unless this is set: then it sorts by its own layer and order.
  bool overridesSorting = false;
  bool takesTouches = true;

  void SetMode(CanvasMode mode);
  void SetSorting(SortingLayer layer, int order);  // overrides it from now on
  void Fit();                                      // places it anew; happens by itself once a frame

  bool IsTopmost() const;                        // no canvas stands above it
  static Canvas* Topmost(const Object& object);  // at or above the object; null when there is none
  static Canvas* Nearest(const Object& object);

  Vec3 FromScreen(Vec2 pixels) const;  // the point of the canvas that shows there, in the world
  Vec2 ToScreen(Vec3 world) const;
  float PixelsPerUnit() const;                      // of the world
  std::vector<Graphic*> HitsAt(Vec2 screen) const;  // what takes touches there, topmost first

  void Describe(Fields& fields) override;
  void Enabled() override;
  void Disabled() override;
  void Draw(DrawList& list) override;

 private:
  friend class Ui;
  bool IsPainted() const { return overridesSorting || IsTopmost(); }  // by itself, not within another canvas
  Camera* SeenBy() const;
  void Register();
  int shownAs = -1;
};

// Fades or blocks everything on its object and below.
class CanvasGroup final : public Component {
 public:
  float alpha = 1;
  bool interactable = true;  // false: controls look and act as if switched off
  bool takesTouches = true;  // false: touches go through to what lies behind

  void Describe(Fields& fields) override;
  static bool IsInteractable(const Object& object);  // no group at or above it says otherwise
};

// Something that is seen: an image or a text.
class Graphic : public Component {
 public:
  Color color;
  std::shared_ptr<Material> material;
  bool takesTouches = true;  // else they go to what lies behind it

  // What controls do to it without changing its colour.
  Color tint;

  // Paints it into its object's rectangle. `shade` is its colour with the tint and the alpha of all groups above;
  // `scale` is how many pixels one unit of the world takes.
  virtual void Draw(DrawList& list, const Color& shade, float scale) = 0;

  void Describe(Fields& fields) override;
};

// What lies below its object shows only within its rectangle.
class ClipArea final : public Component {
 public:
  void Describe(Fields&) override {}
};

}  // namespace lumora
