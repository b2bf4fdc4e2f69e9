#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/draw/drawing.h"
#include "engine/native/shaders.h"

namespace lumora {

// Draws with OpenGL ES 3 into the window whose context is current.
class GlesDisplay : public IDisplay {
 public:
  explicit GlesDisplay(std::function<void()> swap);
  ~GlesDisplay() override;

  void Draw(const View& view, const DrawList& list, const Properties& globals) override;
  void Present() override;

  Vec2 size;                                            // of the window, in pixels
  std::function<void(std::shared_ptr<Texture>)> shoot;  // gets the next frame's picture, once

 private:
  struct OnCard;
  OnCard& Prepare(const Texture& texture, bool asTarget = false);
  void Upload(const Texture& texture, OnCard& card);
  void Begin(const View& view, const DrawList& list);
  void Apply(const DrawList::Batch& batch, const View& view, const Properties& globals);
  void SetStencil(const Material* material, const Properties* block);
  void SetClip(const DrawList::Batch& batch, const View& view);

  const std::function<void()> swap;
  // Textures may outlive the window; what they kept on the card is gone with it.
  const std::shared_ptr<bool> alive = std::make_shared<bool>(true);
  Shaders shaders;
  unsigned corners = 0, order = 0, layout = 0;  // buffers
  std::shared_ptr<Texture> white;
  std::vector<Pixel> rows;  // on their way to the card
  bool begun = false;       // the window shows something of this frame already
};

}  // namespace lumora
