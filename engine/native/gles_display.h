#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/draw/drawing.h"
#include "engine/native/body_sheets.h"
#include "engine/native/card_textures.h"
#include "engine/native/shaders.h"

namespace lumora {

// Draws with OpenGL ES 3 into the window whose context is current. All that it brings to the card ends with the
// context.
//
// Phones paint in tiles, and a picture that is left and taken up again costs them all of its pixels twice. So the
// bodies of all views are painted before the window's picture, and that is painted at once, when the frame is complete.
class GlesDisplay : public IDisplay {
 public:
  explicit GlesDisplay(std::function<void()> swap);

  void Draw(const View& view, const DrawList& list, const Properties& globals) override;
  void Take(const Texture& texture) override { taken.push_back(&texture); }
  void Present() override;

  Vec2 size;                                            // of the window, in pixels
  std::function<void(std::shared_ptr<Texture>)> shoot;  // gets the next frame's picture, once
  std::function<void()> wantsNextFrame = [] {};         // called when that will show more, though nothing changes

 private:
  // What one camera sees. Who has it drawn keeps that until the frame is complete.
  struct Shot {
    const View& view;
    const DrawList& list;
    const Properties& globals;
    unsigned layout = 0;  // of its triangles on the card
    std::vector<BodySheets::Place> bodies{};
  };
  unsigned Load(const DrawList& list);
  void Begin(const Texture* target);  // none: the window
  void PaintPicture(const Shot& shot);
  void Paint(const DrawList::Batch& batch, const Shot& shot);
  BodySheets::Place PaintBody(std::span<const DrawList::Batch> parts, const Shot& shot);
  void SetBlend(const Material* material);
  void SetStencil(const Material* material, const Properties* block);

  const std::function<void()> swap;
  CardTextures textures;
  Shaders shaders;
  std::unique_ptr<BodySheets> sheets;
  struct Triangles {
    unsigned layout = 0, corners = 0;
  };
  std::vector<Triangles> triangles;   // for each shot, and some for later frames
  std::vector<Shot> shots;            // of this frame
  std::vector<const Texture*> taken;  // once all that shows is there
  std::shared_ptr<Texture> white;
};

}  // namespace lumora
