#pragma once
#include <algorithm>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "base/event.h"
#include "engine/draw/camera.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/drawable.h"

namespace lumora {

class World;
class ParticleSystem;

// One camera's part of a frame.
struct View {
  Matrix worldToView;
  Rect pixels;                      // where in the target
  std::shared_ptr<Texture> target;  // null: the window
  std::optional<Color> background;  // none: paints over what is there
  bool operator==(const View&) const = default;
};

// Where pictures go: a window, or a list in tests.
class IDisplay {
 public:
  virtual ~IDisplay() = default;
  // When pictures show that are new to it. Where they are awaited, other threads unpack them meanwhile.
  enum class NewPictures { AtOnce, OnceUnpacked, PartByPart };  // the last so that no frame takes long
  NewPictures newPictures = NewPictures::AtOnce;
  virtual void Draw(const View& view, const DrawList& list, const Properties& globals) = 0;
  virtual void Take(const Texture&) {}  // one that it will soon show
  virtual void Present() = 0;           // the frame is complete
};

// Puts what the cameras of a world see into order and onto the display, once a frame:
//   GetWorld().Use<Drawing>().sortAxis = {0, 1, 0};
class Drawing {
 public:
  explicit Drawing(World& world);
  ~Drawing();

  Vec2 ScreenSize() const { return screenSize; }  // of the window, in pixels
  void SetScreenSize(Vec2 pixels);                // the display tells it, or a test
  Event<> screenChanged;

  std::shared_ptr<IDisplay> display;  // none: nothing is drawn
  Properties globals;                 // for every material that does not say otherwise
  Vec3 sortAxis{0, 0, 1};             // things of one order: what lies farther along it is painted first

  // Runs in the drawing phase. A frame that would look like the last one is not drawn again: waiting costs nothing.
  void Draw();
  void Redraw() { stale = true; }  // the window lost its picture
  // For who puts one thing in the place of another, which stays until the new one can be seen.
  bool IsWhole() const { return isWhole; }  // the display has all pictures of what was to be seen in the last frame
  bool Has(Drawable& coming);               // it has those of this one
  // It belongs to what shows only once the display has all of its pictures, so nobody has seen it yet.
  bool IsComing(const Object& object) const {
    return std::ranges::binary_search(shown.before, -object.Id()) || (object.Parent() && IsComing(*object.Parent()));
  }
  // What this camera sees, in painting order.
  void Collect(const Camera& camera, DrawList& list);
  void CollectScreen(DrawList& list);

  const std::vector<Camera*>& Cameras() const { return cameras; }  // those at work
  struct Figures {
    size_t batches = 0, vertices = 0;
    long drawnFrames = 0;
  };
  const Figures& LastFrame() const { return figures; }

 private:
  friend class Camera;
  friend class Drawable;
  friend class ParticleSystem;
  friend class SortingGroup;
  // One view with what it shows.
  struct Shot {
    View view;
    DrawList list;
  };
  void CollectAll();
  void Gather(Drawable::Space space, const DrawList& list);
  void Add(PaintItem item, const Object* above);
  void Paint(std::vector<PaintItem>& gathered, DrawList& list);
  void Order(std::vector<PaintItem>& gathered);
  uint64_t ValuesOfMaterials() const;

  World& world;
  Vec2 screenSize{1080, 1920};
  std::vector<Camera*> cameras;
  std::vector<Drawable*> drawables;  // about as they were painted last
  std::unordered_map<const Object*, SortingGroup*> groups;
  std::vector<ParticleSystem*> particleSystems;
  std::vector<PaintItem> items;
  std::vector<size_t> places;
  std::vector<Shot> shots, lastShots;
  size_t shotCount = 0, lastShotCount = 0;
  uint64_t lastValues = 0;
  bool stale = true, isWhole = true;
  bool isBehindLoading = false;
  int seenScene = 0;  // its id
  DrawList::Shown shown;
  std::vector<Drawable*> beside;  // the picture, and not at hand yet
  DrawList ahead;                 // what nobody sees yet
  Figures figures;
  Subscription advancing, painting;
};

}  // namespace lumora
