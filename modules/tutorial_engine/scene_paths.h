#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/objects/object.h"

namespace lumora {

class World;

// Objects of the running game by where they stand: "HudCanvas/PlayGroup/Pulse/Play". The first name is that of any
// active object, or of a root when a "/" stands before it; each further one is that of a direct child, active or not.
// "%" takes the next character as it is: "a%/b" is the name "a/b", "%%" is "%".
Object* FindSceneObjectByPath(const World& world, std::string_view path);  // null when a name finds nothing
std::vector<std::string> SegmentsOf(std::string_view path);
std::string DecodeString(std::string_view segment);

// Some paths with what they have led to.
class FullNameSceneObjectsCache {
 public:
  void InitialCache(const World& world, const std::vector<std::string>& paths);
  void UpdateCacheIfSomeObjectsDoesNotExistAnymore(const World& world);  // looks again for those that are missing
  std::vector<Object*> SceneObjects() const;  // those that exist, in the order of their paths

 private:
  struct Entry {
    std::string path;
    Ref<Object> object;
  };
  std::vector<Entry> cache;
};

}  // namespace lumora
