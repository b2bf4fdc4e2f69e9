#pragma once
#include <optional>
#include <string>

#include "engine/objects/object.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/levels.h"

// Small things in the templates of maps.
namespace lumora {

// Brings a built-in template below its object as soon as that is switched on and the camera is near. So of several
// large pictures only those that show are ever unpacked.
class LazyTemplate final : public Component {
 public:
  std::string path;
  float reach = 0;  // units from the camera's middle; 0: any distance is near

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override { needs(container); }
  void Created() override;
  void LateUpdate() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void Bring();

  std::shared_ptr<Container> container;
};

// On the camera of a map whose islands lie one above the other, as wide as a phone's screen. Whichever level it is sent
// to, it shows the islands from shore to shore, and no open sea below the first or above the last.
class IslandsInView final : public Component {
 public:
  void Describe(Fields&) override {}
  void LateUpdate() override;

 private:
  std::optional<Vec3> place;
};

// A button that leads from a region's levels back to all regions.
class MapRequestButton final : public Component {
 public:
  void OnClick() { signalBus->Fire(MapRequestSignal{}); }

  void Describe(Fields& fields) override { fields.Operation("OnClick", &MapRequestButton::OnClick); }
  void Inject(Injector& needs) override { needs(signalBus); }

 private:
  std::shared_ptr<SignalBus> signalBus;
};

}  // namespace lumora
