#include "modules/reward_particles/particle_flight.h"

#include <algorithm>

#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/widgets/canvas.h"
#include "framework/views/move_along_curve.h"

namespace lumora {
namespace {

// The longest-living first: those that die leave the places of the others as they are.
std::vector<Particle*> ParticlesOf(ParticleSystem& system) {
  std::vector<Particle*> particles;
  for (Particle& particle : system.particles) particles.push_back(&particle);
  std::ranges::stable_sort(particles, std::greater(), &Particle::remaining);
  return particles;
}

}  // namespace

void ParticleMoveAnimationHandler::Inject(Injector& needs) { needs(random); }

void ParticleMoveAnimationHandler::Init(const MoveParticlesSignal& signal,
                                        const std::vector<ParticleMoveAnimationSettings>& ways) {
  targetTransform = signal.TargetTransform;
  onComplete = signal.OnComplete;
  onFirstParticleMovementComplete = signal.OnFirstParticleMovementComplete;
  startTime = GetWorld().clock.now + std::max(signal.Delay, 0.0f);
  if (ways.empty()) return;
  minDuration = std::numeric_limits<float>::max();
  for (const Ref<ParticleSystem>& system : signal.ParticleSystems) {
    if (!system) continue;
    ParticlesWithSystem& flying = systems.emplace_back(system);
    for (const Particle* particle : ParticlesOf(*system)) {
      const ParticleMoveAnimationSettings& way = ways[random->NextInt(0, int(ways.size()))];
      const Vec3 start = system->inWorld ? particle->position : system->Owner().ToWorld(particle->position);
      flying.paths.push_back({way, start, float(random->Next(0, 1))});
      minDuration = std::min(minDuration, way.movementDuration);
      maxDuration = std::max(maxDuration, way.movementDuration);
    }
  }
  minDuration = std::min(minDuration, maxDuration);
}

void ParticleMoveAnimationHandler::Update() {
  if (GetWorld().clock.now < startTime) return;
  timePassed += static_cast<float>(GetWorld().clock.delta);
  bool allHaveArrived = true;
  if (targetTransform) {
    const Vec3 target = TargetPoint();
    for (ParticlesWithSystem& flying : systems) allHaveArrived &= !flying.system || Fly(flying, target);
  }
  if ((timePassed >= minDuration || allHaveArrived) && !std::exchange(anyParticleMovementComplete, true))
    Call(onFirstParticleMovementComplete, std::max(maxDuration - timePassed, 0.0f));
  if (!allHaveArrived) return;
  GetWorld().Destroy(Owner());
  Call(std::exchange(onComplete, nullptr));
}

bool ParticleMoveAnimationHandler::Fly(ParticlesWithSystem& flying, Vec3 target) const {
  bool allHaveArrived = true;
  const std::vector<Particle*> particles = ParticlesOf(*flying.system);
  for (size_t i = 0; i < std::min(particles.size(), flying.paths.size()); ++i) {
    const Path& path = flying.paths[i];
    const float seconds = path.settings.movementDuration, share = seconds > 0 ? Clamp01(timePassed / seconds) : 1;
    allHaveArrived &= share >= 1;
    const Vec3 point = path.At(target, share);
    Particle& particle = *particles[i];
    particle.position = flying.system->inWorld ? point : flying.system->Owner().ToLocal(point);
    particle.velocity = {};
    particle.ground.reset();
  }
  return allHaveArrived;
}

Vec3 ParticleMoveAnimationHandler::Path::At(Vec3 target, float share) const {
  const Vec3 way = start - target;
  Vec3 aside = SidewaysBy(settings.movementCurve, share, settings.movementCurveStrength, way);
  if (settings.randomBetweenTwoCurves && settings.secondMovementCurve.keys.size() > 1)
    aside =
        Lerp(aside, SidewaysBy(settings.secondMovementCurve, share, settings.movementCurveStrength, way), randomValue);
  return Lerp(start, target, share) + aside;
}

// A target on the screen stands where the main camera shows it.
Vec3 ParticleMoveAnimationHandler::TargetPoint() const {
  const Vec3 place = targetTransform->Position();
  const Canvas* const canvas = Canvas::Nearest(*targetTransform);
  const Camera* const camera = Camera::Main(GetWorld());
  return canvas && camera ? camera->ScreenToWorld(canvas->ToScreen(place)) : place;
}

}  // namespace lumora
