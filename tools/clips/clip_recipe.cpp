/*
 * Reads a clip from a short text, one picture to a line, and paints any frame of it. The
 * constructor turns each line into an actor with a first pose and a list of steps. Draw works out
 * the pose of every actor for the time of the frame, always from the first pose on, so frames can
 * be drawn in any order. Paint then lays each picture over the stage.
 */
#include "tools/clips/clip_recipe.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "base/text.h"

namespace lumora {
namespace {

// Swings a little beyond 1 before it rests there.
float Springing(float share) { return 1 + (share - 1) * (share - 1) * (2.7f * (share - 1) + 1.7f); }

// Weighted by its alpha; clear outside the picture.
Color SampleOf(const Sprite& picture, Vec2 at) {
  // Mixes the four pixels around the point, whose centres lie at halves: at x = 2 pixels 1 and 2
  // count half each, at 2.5 only pixel 2 counts. Pixels outside add nothing, which softens the
  // edges.
  const Vec2 size = picture.PixelSize(), corner{std::floor(at.x - 0.5f), std::floor(at.y - 0.5f)};
  Color sum{0, 0, 0, 0};
  for (const float x : {corner.x, corner.x + 1}) {
    for (const float y : {corner.y, corner.y + 1}) {
      if (x < 0 || y < 0 || x >= size.x || y >= size.y) continue;
      const Color one = picture.texture->Get(int(picture.part.x + x), int(picture.part.y + y)).ToColor();
      const float weight = (1 - std::abs(x + 0.5f - at.x)) * (1 - std::abs(y + 0.5f - at.y)) * one.a;
      sum = {sum.r + one.r * weight, sum.g + one.g * weight, sum.b + one.b * weight, sum.a + weight};
    }
  }
  return sum;
}

}  // namespace

ClipRecipe::ClipRecipe(std::string_view text, const FindPicture& find) {
  // In the order of the enum Verb, as the index is cast to it. "turn" is not a step and stands
  // apart.
  static constexpr std::string_view verbs[] = {"appear", "vanish", "hop", "shake", "fly"};
  int number = 0;
  for (const std::string& line : Split(text, '\n')) {
    // Counts blank lines and comments too, so that the number in a message is that of the text.
    const auto fail = [at = ++number](const std::string& reason) { throw JsonError(at, 1, reason); };
    std::istringstream words(line.substr(0, line.find('#')));
    std::string word;
    if (!(words >> word)) continue;
    Actor actor{find(word)};
    if (!actor.picture) fail("there is no picture \"" + word + '"');
    if (!(words >> actor.first.place.x >> actor.first.place.y >> actor.first.scale))
      fail("expected a place and a scale");
    while (words >> word) {
      const auto verb = std::ranges::find(verbs, word);
      if (verb == std::end(verbs) && word != "turn")
        fail("expected appear, vanish, hop, shake, fly or turn, found " + word);
      Step step{static_cast<Verb>(verb - verbs)};
      if (!(words >> step.start) || (step.verb == Verb::Fly && !(words >> step.to.x >> step.to.y)))
        fail(word + " lacks a number");
      // A turn holds from the start of the clip, wherever it stands in the line. In "shell 40 60 1
      // hop 2 turn 15", the shell is tilted long before it hops.
      if (word == "turn")
        actor.first.degrees = step.start;
      else
        actor.steps.push_back(step);
    }
    actors.push_back(std::move(actor));
  }
  if (actors.empty()) throw JsonError(1, 1, "the clip has no picture");
}

ClipRecipe::Pose ClipRecipe::Actor::At(float seconds) const {
  Pose pose = first;
  // A picture that begins with "appear" is hidden until then, and any other is there from the
  // first frame.
  if (!steps.empty() && steps.front().verb == Verb::Appear) pose.alpha = 0;
  for (const Step& step : steps) {
    // Steps must be written in order of time, since the first one that hasn't begun hides all
    // after it.
    if (seconds < step.start) break;
    const auto share = [&](float length) { return std::min((seconds - step.start) / length, 1.f); };
    switch (step.verb) {
      case Verb::Appear:
        // Grows from 0 to about 1.1 times its size after 0.17 seconds, then settles at 1. Scale
        // and alpha start afresh, so a picture that has vanished can appear again, at the place it
        // has reached.
        pose = {pose.place, first.scale * Springing(share(0.3f)), 1, first.degrees};
        break;
      case Verb::Vanish:
        pose.scale *= 1 + 0.35f * share(0.22f);
        pose.alpha = 1 - share(0.22f);
        break;
      case Verb::Hop:
        pose.place.y += 20 * std::sin(Pi * share(0.35f));
        break;
      case Verb::Shake:
        // Two full swings, from 11 degrees down to half of that, ending at the angle where they
        // began.
        pose.degrees += 11 * std::sin(4 * Pi * share(0.45f)) * (1 - share(0.45f) / 2);
        break;
      case Verb::Fly:
        // Starts from where the steps before have led, so flights can follow each other. It sets
        // off and lands gently, and is halfway at half the time.
        pose.place = Lerp(pose.place, step.to, (1 - std::cos(Pi * share(0.45f))) / 2);
    }
  }
  return pose;
}

void ClipRecipe::Draw(int frame, Texture& stage) const {
  Pixel* pixel = stage.Change().data();
  for (int y = 0; y < Height; ++y) {  // the sky, lighter below
    const float up = static_cast<float>(y) / Height;
    pixel = std::fill_n(pixel, Width, Pixel::Of({0.87f - 0.22f * up, 0.96f - 0.08f * up, 0.98f - 0.03f * up, 1}));
  }
  // Later lines are painted over earlier ones. Tiny scales are skipped, because Paint divides by
  // the scale and "appear" begins at 0.
  for (const Actor& actor : actors)
    if (const Pose pose = actor.At(static_cast<float>(frame) / FramesPerSecond); pose.alpha > 0 && pose.scale > 0.01f)
      Paint(*actor.picture, pose, stage);
}

void ClipRecipe::Paint(const Sprite& picture, const Pose& pose, Texture& stage) {
  // A picture with 200 pixels per unit at scale 1 gives 2 of its pixels for one of the stage.
  const float zoom = picture.pixelsPerUnit / 100 / pose.scale;  // its pixels for one of the stage
  const float cosine = std::cos(pose.degrees * Pi / 180) * zoom, sine = std::sin(pose.degrees * Pi / 180) * zoom;
  const Vec2 middle = picture.PixelSize() / 2;
  // Half the diagonal, so the square that is searched holds the picture at any angle, with one
  // pixel more for the soft edge.
  const float reach = std::hypot(middle.x, middle.y) / zoom + 1;
  Pixel* const pixels = stage.Change().data();
  for (int y = std::max(0, int(pose.place.y - reach)); y < std::min<float>(Height, pose.place.y + reach); ++y) {
    for (int x = std::max(0, int(pose.place.x - reach)); x < std::min<float>(Width, pose.place.x + reach); ++x) {
      const float dx = x + 0.5f - pose.place.x, dy = y + 0.5f - pose.place.y;
      // Goes from the stage back to the picture, turning the other way, so that every pixel of the
      // stage gets a colour and no gaps open when it is enlarged.
      const Color front = SampleOf(picture, {middle.x + dx * cosine + dy * sine, middle.y + dy * cosine - dx * sine});
      if (front.a == 0) continue;
      const Color back = pixels[y * Width + x].ToColor();
      const float shown = pose.alpha, rest = 1 - front.a * shown;
      // The front is already weighted by its own alpha and needs only that of the pose. With both
      // at 0.5, three quarters of the background remain.
      pixels[y * Width + x] = Pixel::Of(
          {front.r * shown + back.r * rest, front.g * shown + back.g * rest, front.b * shown + back.b * rest, 1});
    }
  }
}

}  // namespace lumora
