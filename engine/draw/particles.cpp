/*
 * Sends out, moves and draws many short-lived sprites. Emit fills the list with particles whose
 * values are picked at random, Advance ages and moves them and calls Emit as the rate and the
 * bursts demand, and Draw makes one quad of each, with another for its shadow where there is one.
 * Positions are in the world or relative to the object, as inWorld says, so Emit, Draw and Bounds
 * have to agree on that flag. Enabled enters the system in the list kept by Drawing, and Disabled
 * takes it out and drops the particles.
 */
#include "engine/draw/particles.h"

#include <algorithm>

#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"

namespace lumora {

void Range::Describe(Fields& fields) {
  fields("min", min);
  fields("max", max);
}

void ParticleSystem::Burst::Describe(Fields& fields) {
  fields("time", time);
  fields("count", count);
}

void ParticleSystem::Describe(Fields& fields) {
  Renderer::Describe(fields);
  fields("sprite", sprite);
  fields("duration", duration);
  fields("loop", loop);
  fields("playOnStart", playOnStart);
  fields("inWorld", inWorld);
  fields("delay", delay);
  fields("maxParticles", maxParticles);
  fields("rate", rate);
  fields("bursts", bursts);
  fields("lifetime", lifetime);
  fields("speed", speed);
  fields("size", size);
  fields("rotation", rotation);
  fields("spin", spin);
  fields("startColor", startColor);
  fields("colorOverLife", colorOverLife);
  fields("sizeOverLife", sizeOverLife);
  fields("gravity", gravity);
  fields("drag", drag);
  fields("area", area);
  fields("direction", direction);
  fields("onCanvas", onCanvas);
  fields("drop", drop);
  fields("bounce", bounce);
  fields("shadow", shadow);
  fields("inFront", inFront);
  fields.Operation("Play", &ParticleSystem::Play);
  fields.Operation("Stop", &ParticleSystem::Stop);
  fields.Operation("Clear", &ParticleSystem::Clear);
  fields.Operation("Emit", &ParticleSystem::Emit);
}

void ParticleSystem::Enabled() {
  if (!onCanvas) Show(Owner(), inFront ? Space::Screen : Space::World);
  // Neighbouring numbers would begin alike.
  random.seed((static_cast<unsigned>(Owner().Id()) + 1) * 2654435761u);
  GetWorld().Use<Drawing>().particleSystems.push_back(this);
  if (playOnStart) Play();
}

void ParticleSystem::Disabled() {
  Renderer::Disabled();
  std::erase(GetWorld().Use<Drawing>().particleSystems, this);
  playing = false;
  Clear();
}

// Starts the clock anew, also while playing, but leaves the living particles alone. A time below 0
// is the delay still to wait.
void ParticleSystem::Play() {
  playing = true;
  time = -delay;
  owed = 0;
}

void ParticleSystem::Stop() { playing = false; }

float ParticleSystem::Pick(Range range) {
  // The distribution demands that its upper limit is not below the lower one; a range from 3 to 1
  // therefore gives 3.
  return std::uniform_real_distribution<float>(range.min, std::max(range.min, range.max))(random);
}

void ParticleSystem::Emit(int count) {
  // What exceeds maxParticles is dropped, not sent later.
  for (; count > 0 && static_cast<int>(particles.size()) < maxParticles; --count) {
    Particle particle;
    const float angle = Pick(direction) * DegreesToRadians, pace = Pick(speed);
    particle.position = {Pick({-area.x / 2, area.x / 2}), Pick({-area.y / 2, area.y / 2})};
    particle.velocity = {std::cos(angle) * pace, std::sin(angle) * pace};
    // Converted once, at the start: afterwards such a particle no longer follows the object.
    if (inWorld) {
      particle.position = Owner().ToWorld(particle.position);
      particle.velocity = Owner().WorldMatrix().Direction(particle.velocity);
    }
    // Taken after the conversion, so that the ground is in the same space as the position. With no
    // drop the particle gets no ground at all, or it would land right where it starts.
    if (drop != Range{0, 0}) particle.ground = particle.position.y - Pick(drop);
    particle.rotation = Pick(rotation);
    particle.spin = Pick(spin);
    particle.size = Pick(size);
    particle.color = startColor;
    // Never 0, because Draw divides by the lifetime.
    particle.lifetime = particle.remaining = std::max(Pick(lifetime), 1e-3f);
    particles.push_back(particle);
  }
}

// The living particles move first and new ones are added after that, so a new one is not aged by
// the step in which it appears.
void ParticleSystem::Advance(float seconds) {
  const Vec2 pull = gravity * seconds;
  // Without the limit a long step would turn the flight around: a drag of 5 over 0.3 seconds gives
  // 1 - 1.5 = -0.5.
  const float slower = std::max(0.0f, 1 - drag * seconds);
  for (Particle& particle : particles) {
    particle.remaining -= seconds;
    particle.velocity = (particle.velocity + Vec3(pull)) * slower;
    particle.position += particle.velocity * seconds;
    particle.rotation += particle.spin * seconds;
    if (particle.ground && particle.position.y < *particle.ground) Land(particle, pull.Length());
  }
  std::erase_if(particles, [](const Particle& particle) { return particle.remaining <= 0; });

  if (!playing) return;
  // A long step may cross the end of a round. With a duration of 1, a time of 0.8 and 0.5 seconds
  // to go, it takes 0.2, starts again at 0 and takes the other 0.3.
  while (seconds > 0 && playing) {
    const float before = time, step = std::min(seconds, duration - time);
    time += step;
    seconds -= step;
    // The start of a step belongs to it and its end to the next, so a burst on the border between
    // two steps goes out once.
    for (const Burst& burst : bursts)
      if (burst.time >= before && burst.time < time) Emit(burst.count);
    // Only the time after the delay counts: from -0.1 to 0.2 at a rate of 10, two particles are
    // owed.
    owed += rate * std::max(0.0f, time - std::max(before, 0.0f));
    if (owed >= 1) {
      Emit(static_cast<int>(owed));
      // The fraction is kept for later steps. At a rate of 10 and steps of 0.025 seconds each adds
      // 0.25, and every fourth sends one.
      owed -= std::floor(owed);
    }
    if (time < duration) continue;
    time = 0;
    // A duration of 0 must not loop, as its steps would use up no time and the loop above would
    // never end.
    playing = loop && duration > 0;
  }
}

// Puts the particle back on its ground and turns its fall into a weaker rise. With a bounce of
// 0.4, a fall at 4 rises at 1.6, while one at 1 would rise at 0.4, below Rest, and stops. `pull`
// is the speed that gravity adds in one step; a rise slower than that counts as rest too, or the
// particle would tremble on the ground.
void ParticleSystem::Land(Particle& particle, float pull) const {
  constexpr float Rest = 0.5f;  // units a second
  particle.position.y = *particle.ground;
  const float up = -particle.velocity.y * bounce;
  const bool rests = up < std::max(Rest, pull);
  particle.velocity = rests ? Vec3() : Vec3(particle.velocity.x * bounce, up);
  particle.spin *= rests ? 0 : bounce;
}

// The value at a share of the life in a list of evenly spread ones.
template <class T>
static T Along(const std::vector<T>& values, float share, T otherwise) {
  if (values.empty()) return otherwise;
  // Three values and a share of 0.75 give 1.5, halfway between the second and the third. At a
  // share of 1 there is no next value, and the last one is taken.
  const float at = Clamp01(share) * (values.size() - 1);
  const auto index = static_cast<size_t>(at);
  return index + 1 < values.size() ? Lerp(values[index], values[index + 1], at - index) : values.back();
}

// `right` and `up` reach from the center to the edges, so they are half the width and half the
// height.
static void AddQuad(DrawList& list, Vec3 center, Vec3 right, Vec3 up, const Rect& uv, Pixel pixel) {
  const std::span<Vertex, 4> corners = list.Quad();
  corners[0] = {center - right - up, {uv.x, uv.y}, pixel};
  corners[1] = {center - right + up, {uv.x, uv.y + uv.height}, pixel};
  corners[2] = {center + right + up, {uv.x + uv.width, uv.y + uv.height}, pixel};
  corners[3] = {center + right - up, {uv.x + uv.width, uv.y}, pixel};
}

// From the world to the pixels of the screen.
Matrix ParticleSystem::ToPicture() const {
  const Camera* const camera = Camera::Main(GetWorld());
  // All axes are zero here, so without a main camera every quad shrinks to a point.
  if (!camera) return {{}, {}, {}, {}};
  // Where the camera puts the origin and one unit along each axis gives the whole matrix; depth is
  // dropped.
  const Vec2 origin = camera->WorldToScreen({}), right = camera->WorldToScreen({1, 0}) - origin,
             up = camera->WorldToScreen({0, 1}) - origin;
  return {right, up, {}, origin};
}

// Smaller and paler, the higher the particle is.
void ParticleSystem::DrawShadows(DrawList& list, const Matrix& matrix) const {
  Use(list, shadow->texture.get());
  const Rect uv = shadow->Uv();
  // Half the extent of a shadow one unit wide: a sprite of 2 by 1 gives 0.5 by 0.25.
  const Vec2 shape = shadow->Size() / shadow->Size().x / 2;
  for (const Particle& particle : particles) {
    if (!particle.ground) continue;
    // 1 on the ground, a half at one unit above it.
    const float nearness = 1 / (1 + std::max(0.0f, particle.position.y - *particle.ground));
    const Vec2 half = shape * particle.size * nearness;
    // A particle rests with its center at the ground height, so the shadow goes lower, near its
    // bottom edge.
    AddQuad(list, matrix.Point({particle.position.x, *particle.ground - particle.size * 0.4f}),
            matrix.Direction({half.x, 0}), matrix.Direction({0, half.y}), uv,
            Pixel::Of({1, 1, 1, particle.color.a * nearness}));
  }
}

void ParticleSystem::Draw(DrawList& list) {
  if (!sprite || !sprite->IsDrawable()) return;
  if (particles.empty()) return void(list.Awaits(sprite->texture.get()));  // the first will fly at once
  Matrix matrix = inWorld ? Matrix() : Owner().WorldMatrix();
  // The right factor applies first: from the object to the world, then to the screen.
  if (inFront) matrix = ToPicture() * matrix;
  // Added before the particles, so that no shadow is painted over one of them.
  if (shadow && shadow->IsDrawable()) DrawShadows(list, matrix);
  Use(list, sprite->texture.get());
  const Rect uv = sprite->Uv();
  // The longer side counts as 1, so `size` is the length of that side whatever the sprite's shape.
  const Vec2 shape = sprite->Size() / std::max(sprite->Size().x, sprite->Size().y) / 2;
  for (const Particle& particle : particles) {
    const float share = 1 - particle.remaining / particle.lifetime;
    const float angle = particle.rotation * DegreesToRadians;
    const Vec2 half = shape * particle.size * Along(sizeOverLife, share, 1.0f);
    const float sine = std::sin(angle), cosine = std::cos(angle);
    // The particle's own turn comes first, then that of the matrix.
    const Vec3 right = matrix.Direction({cosine * half.x, sine * half.x});
    const Vec3 up = matrix.Direction({-sine * half.y, cosine * half.y});
    const Pixel pixel = Pixel::Of(particle.color * Along(colorOverLife, share, Color()));
    AddQuad(list, matrix.Point(particle.position), right, up, uv, pixel);
  }
}

Rect ParticleSystem::Bounds() const {
  if (particles.empty()) return {Owner().Position().x, Owner().Position().y, 0, 0};
  Vec2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
  for (const Particle& particle : particles) {
    const Vec2 at = (inWorld ? particle.position : Owner().ToWorld(particle.position)).XY();
    low = {std::min(low.x, at.x - particle.size), std::min(low.y, at.y - particle.size)};
    high = {std::max(high.x, at.x + particle.size), std::max(high.y, at.y + particle.size)};
  }
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

}  // namespace lumora
