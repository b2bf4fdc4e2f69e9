#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/draw/drawing.h"
#include "engine/native/body_sheet.h"
#include "engine/native/shaders.h"

namespace lumora {

// Draws with OpenGL ES 3 into the window whose context is current. All that it brings to the card ends with the
// context.
class GlesDisplay : public IDisplay {
 public:
  explicit GlesDisplay(std::function<void()> swap);
  ~GlesDisplay() override;

  void Draw(const View& view, const DrawList& list, const Properties& globals) override;
  void Present() override;

  Vec2 size;                                            // of the window, in pixels
  std::function<void(std::shared_ptr<Texture>)> shoot;  // gets the next frame's picture, once
  std::function<void()> wantsNextFrame = [] {};         // called when that will be sharper, though nothing changes

 private:
  struct OnCard;
  OnCard& CardOf(const Texture& texture);  // as it is
  void Measure(const DrawList& list, const View& view);
  OnCard& Prepare(const Texture& texture, bool asTarget = false);
  void Reserve(const Texture& texture, OnCard& card);
  void Upload(const Texture& texture, OnCard& card);
  void Aim(const View& view);
  void Begin(const View& view, const DrawList& list);
  void Paint(const DrawList::Batch& batch, const View& view, const Properties& globals);
  void PaintBody(std::span<const DrawList::Batch> parts, const View& view, const Properties& globals);
  void SetBlend(const Material* material);
  void SetStencil(const Material* material, const Properties* block);

  const std::function<void()> swap;
  // Textures may outlive the context; what they kept on the card is gone with it.
  const std::shared_ptr<bool> alive = std::make_shared<bool>(true);
  Shaders shaders;
  std::unique_ptr<BodySheet> sheet;             // from the first body on
  unsigned corners = 0, order = 0, layout = 0;  // buffers
  std::shared_ptr<Texture> white;
  std::vector<Pixel> page, rows;  // on their way to the card
  bool begun = false;             // the window shows something of this frame already
  bool hasRenewed = false;        // a texture that lacked the size in which it shows, in this frame
};

}  // namespace lumora
