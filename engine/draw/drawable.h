#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/draw/draw_list.h"
#include "engine/objects/object.h"

namespace lumora {

class Drawing;
class SortingGroup;

// A named plane of the picture. All that lies on a later plane is painted over what lies on an earlier one, whatever
// its order. Reads and compares like its name:  renderer.sortingLayer = "FlyingChips";
class SortingLayer {
 public:
  SortingLayer() = default;  // "Default"
  SortingLayer(std::string_view name);
  SortingLayer(const char* name) : SortingLayer(std::string_view(name)) {}

  const std::string& Name() const;
  int Id() const { return id; }  // stays the same while the program runs
  int Rank() const;              // a name that is in no list has the rank of "Default"
  bool operator==(const SortingLayer&) const = default;

  // The planes from back to front, as the content's SortingLayers.json lists them. "Default" is the rearmost unless it
  // stands there.
  static void Define(std::vector<std::string> backToFront);

 private:
  int id = 0;
};
template <>
struct FieldTraits<SortingLayer> {
  static void Read(SortingLayer& field, const Json& json, FieldReader&) { field = SortingLayer(json.Text()); }
  static void Write(const SortingLayer& field, JsonWriter& out) { out.Text(field.Name()); }
};

// The document with the list: {"class": "SortingLayers", "backToFront": ["Default", "Chips", "UI"]}
class SortingLayers final : public Asset {
 public:
  std::vector<std::string> backToFront;
  void Describe(Fields& fields) override { fields("backToFront", backToFront); }
};

// What cameras paint: renderers, and canvases of the user interface. A component that is also a Drawable calls Show()
// when it becomes enabled and Hide() when it no longer is.
class Drawable {
 public:
  SortingLayer sortingLayer;
  int sortingOrder = 0;  // within the layer; larger ones are painted later

  virtual ~Drawable() { Hide(); }
  virtual void Draw(DrawList& list) = 0;
  // Where it shows, in world units; decides what a camera may skip. None: always drawn.
  virtual std::optional<Rect> Area() const { return std::nullopt; }

 protected:
  enum class Space { World, Screen };  // Screen: over everything, one unit is one pixel, 0, 0 the lower left corner
  void Show(Object& owner, Space space = Space::World);
  void Hide();

 private:
  friend class Drawing;
  Drawing* drawing = nullptr;
  Object* owner = nullptr;
  Space space = Space::World;
  size_t place = 0;       // in the list of the drawing
  bool isAtHand = false;  // it lies beside the picture, and the display has all for it
};

// What the painting order goes by.
struct PaintItem {
  uint64_t key;
  int id;  // of the object: what is alike otherwise is painted in the order of its creation
  Drawable* drawable;
  SortingGroup* group;  // instead of a drawable
};

// Everything drawn by this object and those below it keeps together: from outside it sorts as one thing.
class SortingGroup final : public Component {
 public:
  SortingLayer sortingLayer;
  int sortingOrder = 0;

  void Describe(Fields& fields) override;
  void Enabled() override;
  void Disabled() override;

 private:
  friend class Drawing;
  std::vector<PaintItem> items;  // only while a frame is put in order
};

}  // namespace lumora
