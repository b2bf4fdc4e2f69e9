#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "framework/contracts/signals.h"
#include "framework/module_frame/bindings.h"
#include "modules/reward_particles/particle_flight.h"

namespace lumora {
namespace {

class LoadParticleAnimationSettingsCommand final : public SimpleCommand {
 public:
  std::string Description() const override { return "Loading Particle Animation Settings"; }
  void Inject(Injector& needs) {
    needs(world);
    needs(animator);
  }
  void Run() override {
    animator->Init(world->Use<Assets>().LoadAll<ParticleAnimationSettings>("ParticleAnimationSettings"));
  }

 private:
  std::shared_ptr<World> world;
  std::shared_ptr<ParticleAnimatorManager> animator;
};

struct MissionRewardsParticleAnimatorInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    Provide<ParticleAnimatorManager, ParticleAnimatorManager>(module);
    AddCommand<LoadParticleAnimationSettingsCommand>(module);
    Handle(module, &ParticleAnimatorManager::AnimateParticles);
  }
};

}  // namespace

// Flies the particles of rewards to the counters.
ModuleLibrary RewardParticlesModule() {
  return Library<MissionRewardsParticleAnimatorInstaller, ParticleAnimationSettings, ParticleMoveAnimationHandler>(
      "Zembla-Modules-MissionRewardsParticleAnimator");
}

}  // namespace lumora
