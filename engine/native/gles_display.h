#pragma once
#include <functional>
#include <memory>

#include "engine/draw/drawing.h"
#include "engine/native/body_sheet.h"
#include "engine/native/card_textures.h"
#include "engine/native/shaders.h"

namespace lumora {

// Draws with OpenGL ES 3 into the window whose context is current. All that it brings to the card ends with the
// context.
class GlesDisplay : public IDisplay {
 public:
  explicit GlesDisplay(std::function<void()> swap);

  void Draw(const View& view, const DrawList& list, const Properties& globals) override;
  void Take(const Texture& texture) override { textures.Bind(0, texture); }
  void Present() override;

  Vec2 size;                                            // of the window, in pixels
  std::function<void(std::shared_ptr<Texture>)> shoot;  // gets the next frame's picture, once
  std::function<void()> wantsNextFrame = [] {};         // called when that will show more, though nothing changes

 private:
  void Aim(const View& view);
  void Begin(const View& view, const DrawList& list);
  void Paint(const DrawList::Batch& batch, const View& view, const Properties& globals);
  void PaintBody(std::span<const DrawList::Batch> parts, const View& view, const Properties& globals);
  void SetBlend(const Material* material);
  void SetStencil(const Material* material, const Properties* block);

  const std::function<void()> swap;
  CardTextures textures;
  Shaders shaders;
  std::unique_ptr<BodySheet> sheet;
  unsigned corners = 0, order = 0, layout = 0;  // buffers
  std::shared_ptr<Texture> white;
  bool begun = false;  // the window shows something of this frame already
};

}  // namespace lumora
