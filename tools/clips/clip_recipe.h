#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/texture.h"

// A clip is a loop of four seconds, in which the game's own pictures move on a stage of 480 by 200 units. Its recipe
// has a line for each picture, from back to front: its name, its place from the lower left corner, its scale, and then
// what it does at which second.
//
//   # A red piece hops into the jar.
//   art/features/rainbow_jar  320 100 1.4   shake 1.5
//   art/pieces/red            140 100 0.8   appear 0.2  fly 1 320 140  vanish 1.4  appear 3  hop 3.5
//
// A picture whose first step is "appear" is not there before; "turn DEGREES" tilts it for good.
namespace lumora {

class ClipRecipe {
 public:
  static constexpr int Width = 480, Height = 200, FramesPerSecond = 24, Frames = 4 * FramesPerSecond;
  using FindPicture = std::function<std::shared_ptr<Sprite>(const std::string& name)>;  // null when there is none

  ClipRecipe(std::string_view text, const FindPicture& find);  // throws JsonError, which tells the line
  void Draw(int frame, Texture& stage) const;

 private:
  enum class Verb { Appear, Vanish, Hop, Shake, Fly };
  struct Step {
    Verb verb;
    float start;
    Vec2 to;
  };
  struct Pose {
    Vec2 place;
    float scale = 1, alpha = 1, degrees = 0;
  };
  struct Actor {
    std::shared_ptr<Sprite> picture;
    Pose first;
    std::vector<Step> steps;
    Pose At(float seconds) const;
  };
  static void Paint(const Sprite& picture, const Pose& pose, Texture& stage);

  std::vector<Actor> actors;
};

// The bytes of an .ogv file. The sides of the stage must be even.
std::string EncodeVideo(Texture& stage, int frames, int framesPerSecond, const std::function<void(int frame)>& draw);

}  // namespace lumora
