#include "modules/reward_particles/particle_animator.h"

#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "modules/reward_particles/particle_flight.h"

namespace lumora {

void ParticleMoveAnimationSettings::Describe(Fields& fields) {
  fields("movementDuration", movementDuration);
  fields("movementCurve", movementCurve);
  fields("randomBetweenTwoCurves", randomBetweenTwoCurves);
  fields("secondMovementCurve", secondMovementCurve);
  fields("movementCurveStrength", movementCurveStrength);
}

void ParticleAnimatorManager::Inject(Injector& needs) { needs(container); }

void ParticleAnimatorManager::Init(const std::vector<std::shared_ptr<ParticleAnimationSettings>>& assets) {
  for (const auto& asset : assets)
    particleMoveAnimationSettings.insert(particleMoveAnimationSettings.end(), asset->moveSettings.begin(),
                                         asset->moveSettings.end());
}

void ParticleAnimatorManager::AnimateParticles(const MoveParticlesSignal& signal) {
  World& world = *container->Get<World>();
  Object& carrier = world.Create("ParticleMoveAnimation");
  world.MoveToScene(carrier, world.PersistentScene());  // whoever waits for the end hears of it in any case
  AddInjected<ParticleMoveAnimationHandler>(*container, carrier).Init(signal, particleMoveAnimationSettings);
}

}  // namespace lumora
