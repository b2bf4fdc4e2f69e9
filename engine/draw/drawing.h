#pragma once
#include <memory>
#include <span>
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
  Rect pixels;                        // where in the target
  const Texture* target = nullptr;    // null: the window
  const Color* background = nullptr;  // null: paints over what is there
};

// Where pictures go: the window, or nowhere in tests.
class IDisplay {
 public:
  virtual ~IDisplay() = default;
  virtual void Draw(const View& view, const DrawList& list, const Properties& globals) = 0;
  virtual void Present() = 0;  // the frame is complete
};

// Puts what the cameras of a world see into order and onto the display, once a frame:
//   GetWorld().Use<Drawing>().sortAxis = {0, 1, 0};
class Drawing {
 public:
  explicit Drawing(World& world);

  Vec2 ScreenSize() const { return screenSize; }  // of the window, in pixels
  void SetScreenSize(Vec2 pixels);                // the display tells it, or a test
  Event<> screenChanged;

  std::shared_ptr<IDisplay> display;  // none: nothing is drawn
  Properties globals;                 // for every material that does not say otherwise
  Vec3 sortAxis{0, 0, 1};             // things of one order: what lies farther along it is painted first

  void Draw();
  // What this camera sees, in painting order.
  void Collect(const Camera& camera, DrawList& list);
  void CollectScreen(DrawList& list);
  std::span<Camera* const> Cameras() const { return cameras; }
  struct Figures {
    int batches = 0, vertices = 0;
  };
  Figures LastFrame() const { return figures; }

 private:
  friend class Camera;
  friend class Drawable;
  friend class ParticleSystem;
  friend class SortingGroup;
  World& world;
  Vec2 screenSize{1080, 1920};
  std::vector<Camera*> cameras;
  std::vector<Drawable*> drawables;
  std::vector<SortingGroup*> groups;
  std::vector<ParticleSystem*> particleSystems;
  Figures figures;
};

}  // namespace lumora
