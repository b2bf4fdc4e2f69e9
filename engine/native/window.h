#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/draw/texture.h"

namespace lumora {

class World;
struct Screen;

// "540x960", in pixels; nothing for what can be no window's size.
std::optional<Vec2> ReadWindowSize(std::string_view text);

// The game's window: shows what the world's cameras see and hands over what the player does. There is one at a time,
// used by the main thread. While it is minimised or hidden, nothing is drawn. Without a screen it draws into memory
// when SDL_VIDEODRIVER is "offscreen".
class Window {
 public:
  struct Options {
    std::string title = "Lumora";
    Vec2 size;              // in pixels; none: the shape of a phone, as high as the screen allows
    bool isWatched = true;  // false: no frame is drawn but those that Shoot() takes
    // That of a window whose world has ended: this one goes on in it, and it shows the last picture until then.
    std::shared_ptr<Screen> screen{};
  };
  // Throws std::runtime_error when there is no screen or no OpenGL ES 3.
  explicit Window(World& world) : Window(world, Options()) {}
  Window(World& world, const Options& options);
  ~Window();

  const std::shared_ptr<Screen>& GetScreen() const;

  // Shows a picture as large as covers it, until the world draws.
  void Cover(const Texture& picture);
  // Once before each World::Step.
  void ReadEvents();
  // What the window shows now. The same picture as the last time if nothing has changed.
  std::shared_ptr<const Texture> Shoot();

 private:
  struct Implementation;
  std::unique_ptr<Implementation> implementation;
};

}  // namespace lumora
