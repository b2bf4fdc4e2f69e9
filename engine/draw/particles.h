#pragma once
#include <optional>
#include <random>
#include <vector>

#include "engine/draw/renderers.h"

namespace lumora {

struct Particle {
  Vec3 position;  // in the world, or from the object
  Vec3 velocity;
  float rotation = 0, spin = 0;  // degrees, and degrees a second
  float size = 1;
  Color color;
  float lifetime = 1, remaining = 1;  // seconds
  std::optional<float> ground;        // the height at which it comes to rest
};

// A value that is drawn anew for each particle.
struct Range {
  float min = 1, max = 1;
  void Describe(Fields& fields);
  bool operator==(const Range&) const = default;
};

// Sparks, dust, stars: many small sprites that fly on their own. Code may read and change the living ones freely; they
// advance in the particle phase, so what an update writes is what gets drawn.
class ParticleSystem final : public Renderer {
 public:
  std::vector<Particle> particles;

  // --- what a template says
  std::shared_ptr<Sprite> sprite;
  float duration = 1;  // seconds of sending out
  bool loop = false, playOnStart = true, inWorld = false;
  float delay = 0;
  int maxParticles = 1000;
  float rate = 10;  // particles a second
  struct Burst {
    float time = 0;
    int count = 1;
    void Describe(Fields& fields);
  };
  std::vector<Burst> bursts;
  Range lifetime, speed, size, rotation{0, 0}, spin{0, 0};
  Color startColor;
  std::vector<Color> colorOverLife;  // evenly spread; times the start colour
  std::vector<float> sizeOverLife;   // evenly spread; times the start size
  Vec2 gravity;                      // units a second, each second
  float drag = 0;                    // share of its speed that a particle loses each second
  Vec2 area;                         // they start anywhere in it, around the object
  Range direction{0, 360};           // degrees from the right, counter-clockwise
  bool onCanvas = false;             // cameras leave them to a ParticleGraphic
  Range drop{0, 0};                  // how far below its start each comes to rest; both 0: it never does
  float bounce = 0.4f;               // share of its speed that it keeps at each touch of the ground
  std::shared_ptr<Sprite> shadow;    // lies there below it
  bool inFront = false;              // shows over the user interface, at its place in the main camera's picture

  void Play();
  void Stop();  // sends out no more; those that fly go on
  void Clear() { particles.clear(); }
  void Emit(int count);
  bool IsPlaying() const { return playing; }
  bool IsLiving() const { return playing || !particles.empty(); }
  void Advance(float seconds);

  void Describe(Fields& fields) override;
  void Enabled() override;
  void Disabled() override;
  void Draw(DrawList& list) override;
  Rect Bounds() const override;

 private:
  float Pick(Range range);
  void Land(Particle& particle, float pull) const;
  void DrawShadows(DrawList& list, const Matrix& matrix) const;
  Matrix ToPicture() const;
  bool playing = false;
  float time = 0, owed = 0;
  std::minstd_rand random;
};

}  // namespace lumora
