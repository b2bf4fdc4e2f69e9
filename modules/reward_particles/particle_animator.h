#pragma once
#include <memory>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/geometry/curve.h"
#include "framework/contracts/rewards.h"

namespace lumora {

class Container;
class Injector;
struct IRandomManager;

// One way of flying to a target. The curves tell how far a particle leaves the straight line, as a share of the way's
// length; between two of them, each particle has a line of its own.
struct ParticleMoveAnimationSettings {
  float movementDuration = 1;  // seconds
  Curve movementCurve, secondMovementCurve;
  bool randomBetweenTwoCurves = false;
  float movementCurveStrength = 1;
  void Describe(Fields& fields);
};

// All assets of this class in the resources' folder "ParticleAnimationSettings" count.
class ParticleAnimationSettings final : public Asset {
 public:
  std::vector<ParticleMoveAnimationSettings> moveSettings;
  void Describe(Fields& fields) override { fields("moveSettings", moveSettings); }
};

// Makes living particles fly to an object, each in a way that is drawn for it. Particles keep their own lifetimes, and
// have to live until they arrive.
class ParticleAnimatorManager {
 public:
  void Inject(Injector& needs);
  void Init(const std::vector<std::shared_ptr<ParticleAnimationSettings>>& assets);
  void AnimateParticles(const MoveParticlesSignal& signal);

 private:
  std::shared_ptr<Container> container;
  std::vector<ParticleMoveAnimationSettings> particleMoveAnimationSettings;
};

}  // namespace lumora
