#pragma once
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/draw/material.h"

namespace lumora {

struct Vertex {
  Vec3 position;
  Vec2 uv;  // shares of the texture, from its lower left corner
  Pixel color{255, 255, 255, 255};
  bool operator==(const Vertex&) const = default;
};

// Textured triangles in the order in which they are painted. Neighbours with the same texture and material become one
// batch, which is one call to the graphics card. Textures and materials must outlive the list's use in this frame.
//
//   list.Use(sprite->texture.get(), material.get());
//   std::span<Vertex, 4> corners = list.Quad();
class DrawList {
 public:
  std::optional<Rect> sight;  // what lies outside need not be added

  // What a display shows from frame to frame.
  struct Shown {
    bool isPartByPart = false;            // it takes new pictures over several frames
    std::vector<const Texture*> awaited;  // those that it is to take
    // Ids of the objects that the last frame showed, sorted, and of this one's. Negative: it would show, but comes as a
    // whole, and the display still lacks pictures.
    std::vector<int> before, now;
    void NextFrame();
  };
  Shown* shown = nullptr;  // none: somebody only looks what there is
  // Whether the display lacks this one, which then is on its way. For who has something else to show until it is there.
  bool Awaits(const Texture* texture) const;
  // Takes back all that was added since Here(), if the display lacks any picture of that.
  struct Place {
    size_t batches = 0, vertices = 0, indices = 0;
    bool operator==(const Place&) const = default;
  };
  Place Here() const { return {batches.size(), vertices.size(), indices.size()}; }
  bool TakeBackIncomplete(const Place& since);

  // While one lives, all that is added belongs to an object. If the last frame did not show that, it comes as a whole,
  // once the display has all of its pictures.
  class Whole {
   public:
    Whole(DrawList& list, int id);
    ~Whole();
    Whole(const Whole&) = delete;

   private:
    DrawList& list;
    const Place start;
    size_t place = 0;  // among what shows now
    bool isNew = false;
  };
  bool isNew = false;  // nobody has seen any of what is added now

  // For what is added from now on. No texture: plain colour. No material: "Sprite".
  void Use(const Texture* texture, const Material* material = nullptr, const Properties* block = nullptr);
  // What lies outside is cut off, until Unclip. Clips may be nested; the inner one never shows more than the outer.
  void Clip(const Rect& area);
  void Unclip();
  // Neighbours with one id are a body: its triangles hide each other by their depth, and its edges are smooth. To all
  // else it is as flat as a sprite, with the blend and the stencil of its first batch.
  struct Body {
    int id = 0;
    Rect area;              // around what is added
    Color shade = Color();  // times all of its colours
    bool operator==(const Body&) const = default;
  };
  void SetBody(std::optional<Body> body);
  Color bodyShade;  // of those that follow

  // Four corners to fill in: lower left, upper left, upper right, lower right. They hold until the next call.
  std::span<Vertex, 4> Quad();
  // An upright sprite or part of one.
  void AddRect(const Rect& place, const Rect& uv, Pixel color, float z = 0);
  void AddRect(const Matrix& carrier, const Rect& place, const Rect& uv, Pixel color, float z = 0);
  void Add(std::span<const Vertex> vertices, std::span<const uint32_t> indices);
  // So many corners to fill in, which the indices count from 0. They hold until the next call.
  std::span<Vertex> Triangles(size_t corners, std::span<const uint32_t> indices);

  struct Batch {
    const Texture* texture = nullptr;
    const Material* material = nullptr;
    const Properties* block = nullptr;  // values that replace the material's
    std::optional<Rect> clip;
    std::optional<Body> body;
    uint32_t firstIndex = 0, indexCount = 0;
    bool KeepsItsPlace() const { return body || (material && material->stencil != Stencil::Off); }
    // A picture that is still on its way to the display hides nothing yet.
    bool IsOpaque() const {
      return !material && !block && !body && !clip && (!texture || (texture->isOpaque && texture->IsOnDisplay()));
    }
    bool SameState(const Batch& other) const;
    bool operator==(const Batch&) const = default;
  };
  std::span<const Batch> Batches() const { return batches; }
  std::span<const Vertex> Vertices() const { return vertices; }
  std::span<const uint32_t> Indices() const { return indices; }
  bool Empty() const { return indices.empty(); }
  // Lets go of all that lies behind an opaque rectangle over the whole screen. False when there is none.
  bool DropCovered(const Rect& screen);
  // Makes fewer batches: triangles move forward to others of their kind where they cross nothing on the way.
  void Join();
  void Clear();                                  // keeps its memory
  bool operator==(const DrawList& other) const;  // shows the same

 private:
  void Begin();
  void DropUntil(uint32_t index);
  Batch next;
  bool changed = true;
  std::vector<Rect> clips;
  std::vector<Batch> batches;
  std::vector<Vertex> vertices;
  std::vector<uint32_t> indices;
};

// Of a sprite that changes, the last one shows until the display has the new one.
class SeenSprite {
 public:
  const Sprite* Of(const std::shared_ptr<Sprite>& wanted, const DrawList& list) {
    if (!list.shown) return wanted.get();
    const bool stays = last && last->IsDrawable() && !list.isNew;
    if (last != wanted && !(wanted && stays && list.Awaits(wanted->texture.get()))) last = wanted;
    return last.get();
  }

 private:
  std::shared_ptr<Sprite> last;
};

}  // namespace lumora
