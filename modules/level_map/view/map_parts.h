#pragma once
#include <string>

#include "engine/objects/object.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/levels.h"

// Small things in the templates of maps.
namespace lumora {

// Brings a built-in template below its object as soon as that is switched on. So of several large pictures only the one
// that shows is ever unpacked.
class LazyTemplate final : public Component {
 public:
  std::string path;

  void Describe(Fields& fields) override { fields("path", path); }
  void Inject(Injector& needs) override { needs(container); }
  void Created() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  std::shared_ptr<Container> container;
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
