#pragma once
#include <memory>
#include <vector>

#include "engine/objects/object.h"
#include "modules/reward_particles/particle_animator.h"

namespace lumora {

struct Particle;

// One flight. It ends, and says so, also when its particles or its target are gone.
class ParticleMoveAnimationHandler final : public Component {
 public:
  void Init(const MoveParticlesSignal& signal, const std::vector<ParticleMoveAnimationSettings>& ways);

  void Inject(Injector& needs) override;
  void Describe(Fields&) override {}
  void Update() override;

 private:
  struct Path {
    ParticleMoveAnimationSettings settings;
    Vec3 start;  // in the world
    float randomValue = 0;
    Vec3 At(Vec3 target, float share) const;
  };
  struct ParticlesWithSystem {
    Ref<ParticleSystem> system;
    std::vector<Path> paths;
  };
  Vec3 TargetPoint() const;
  bool Fly(ParticlesWithSystem& flying, Vec3 target) const;  // whether all of them have arrived

  std::shared_ptr<IRandomManager> random;
  std::vector<ParticlesWithSystem> systems;
  Ref<Object> targetTransform;
  Callback onComplete;
  std::function<void(float)> onFirstParticleMovementComplete;
  double startTime = 0;
  float timePassed = 0, minDuration = 0, maxDuration = 0;
  bool anyParticleMovementComplete = false;
};

}  // namespace lumora
