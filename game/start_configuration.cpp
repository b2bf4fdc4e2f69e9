#include "game/start_configuration.h"

#include "engine/assets/assets.h"
#include "framework/module_frame/module.h"

namespace lumora {
namespace {

constexpr std::string_view Folder = "configuration";

// Beside what others have put there already.
void Put(Json& tree, std::string_view path, const Json& node) {
  const size_t slash = path.find('/');
  Json& place = tree[path.substr(0, slash)];
  if (slash != path.npos) return Put(place, path.substr(slash + 1), node);
  for (const auto& [key, value] : node.Members()) place[key] = value;
}

}  // namespace

Json ReadStartConfiguration(Assets& assets) {
  const auto root = assets.Load<StartConfiguration>("StartConfiguration");
  Json tree = root ? root->tree : Json::Object();
  for (const std::string& name : assets.Resources().Names(Folder))
    if (const auto part = assets.Load<StartConfiguration>(name))
      Put(tree, std::string_view(name).substr(Folder.size() + 1), part->tree);
  return tree;
}

ModuleLibrary StartConfigurationModule() { return Library<StartConfiguration>("Lumora-StartConfiguration"); }

}  // namespace lumora
