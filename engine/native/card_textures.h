#pragma once
#include <memory>
#include <vector>

#include "engine/draw/drawing.h"

namespace lumora {

// What the graphics card holds of a world's textures. Each comes there when it first shows and stays as long as it
// lives; from then on only what changes is sent.
class CardTextures {
 public:
  ~CardTextures() { *isThere = false; }

  IDisplay::NewPictures newPictures = IDisplay::NewPictures::AtOnce;  // those from files
  // Makes it the current one of this unit. False while it is still on its way: then it cannot be shown yet.
  bool Bind(size_t unit, const Texture& texture);
  // For a camera to draw into: the card's own name of that.
  unsigned FrameOf(const Texture& target);
  // True if something was on its way in this frame.
  bool EndFrame();

 private:
  struct OnCard;
  OnCard& Find(const Texture& texture, bool asTarget = false);
  void Reserve(const Texture& texture, OnCard& card, bool asTarget);
  bool Send(const Texture& texture, OnCard& card);
  void Send(const Texture& texture, const OnCard& card, PixelBox part);

  // Textures may outlive the context; what they kept on the card is gone with it.
  const std::shared_ptr<bool> isThere = std::make_shared<bool>(true);
  std::vector<Pixel> rows;  // on their way to the card
  size_t sent = 0;          // bytes of this frame
  bool isLate = false;
};

}  // namespace lumora
