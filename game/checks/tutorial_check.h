#pragma once
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <utility>

#include "base/json.h"

namespace lumora {

class AssetBundle;
class Object;
class SignalBus;

// The names of all that scenes and templates can put on the screen.
class SceneNames {
 public:
  void Add(AssetBundle& bundle);
  void Add(const Object& top);
  bool CanHold(std::string_view path) const;      // as the tutorials of the map name objects
  bool CanBeTapped(std::string_view path) const;  // it leads to something that takes touches

 private:
  void Add(const std::string& parent, const Object& object);
  std::set<std::string> names, tops;
  std::map<std::pair<std::string, std::string>, bool> children;  // by parent and name; whether one takes touches
};

// Each throws a JsonError for the first mistake in a document as people write it, at its place.
void CheckTutorial(const Json& tutorial, const SceneNames& names, const SignalBus& signals);
// `ids` are the tutorials by the names of their files.
void CheckTutorialList(const Json& list, const std::map<std::string, std::string>& ids);

}  // namespace lumora
