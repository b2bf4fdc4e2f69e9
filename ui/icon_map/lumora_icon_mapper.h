#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/interface.h"
#include "engine/draw/texture.h"
#include "engine/services/container.h"
#include "framework/module_frame/modules_settings.h"

namespace lumora {

// Larger pictures of items than their icons, for offers and rewards.
struct ILumoraIconMapper : Interface {
  virtual std::shared_ptr<Sprite> GetMappedIcon(const std::string& itemName) = 0;  // null when there is none
};

struct IconMapPair {
  std::string id;  // the item's name
  std::shared_ptr<Sprite> sprite;
  void Describe(Fields& fields) {
    fields("id", id);
    fields("sprite", sprite);
  }
};
struct IconMapPairs {
  std::vector<IconMapPair> IconPairs;
  void Describe(Fields& fields) { fields("IconPairs", IconPairs); }
};

// The asset that brings them into the game.
struct IconMapScob final : BaseScriptableObjectInstaller {
  std::string IconMapName = "Lumora Icon Map";  // only kept
  IconMapPairs IconPairs;

  void Describe(Fields& fields) override {
    fields("IconMapName", IconMapName);
    fields("IconPairs", IconPairs);
  }
  void InstallBindings(Container& container) override;
};

class LumoraIconMapper : public ILumoraIconMapper {
 public:
  void Inject(Injector& needs) { needs.Optional(iconPairs); }
  std::shared_ptr<Sprite> GetMappedIcon(const std::string& itemName) override;

 private:
  std::shared_ptr<IconMapPairs> iconPairs;
};

}  // namespace lumora
