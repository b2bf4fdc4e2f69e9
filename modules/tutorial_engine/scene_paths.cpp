#include "modules/tutorial_engine/scene_paths.h"

#include "engine/objects/world.h"

namespace lumora {

std::string DecodeString(std::string_view segment) {
  std::string decoded;
  for (size_t i = 0; i < segment.size(); ++i) {
    if (segment[i] == '%' && i + 1 < segment.size()) ++i;
    decoded += segment[i];
  }
  return decoded;
}

std::vector<std::string> SegmentsOf(std::string_view path) {
  std::vector<std::string> segments;
  size_t start = 0;
  for (size_t i = 2; i < path.size(); ++i) {
    if (path[i] != '/' || path[i - 1] == '%') continue;
    segments.push_back(DecodeString(path.substr(start, i - start)));
    start = i + 1;
  }
  if (!path.empty()) segments.push_back(DecodeString(path.substr(start)));
  return segments;
}

Object* FindSceneObjectByPath(const World& world, std::string_view path) {
  const std::vector<std::string> segments = SegmentsOf(path);
  Object* found = segments.empty() ? nullptr : world.Find(segments[0]);
  for (size_t i = 1; found && i < segments.size(); ++i) {
    Object* next = nullptr;
    for (size_t child = 0; !next && child < found->ChildCount(); ++child)
      if (found->Child(child).name == segments[i]) next = &found->Child(child);
    found = next;
  }
  return found;
}

void FullNameSceneObjectsCache::InitialCache(const World& world, const std::vector<std::string>& paths) {
  cache.clear();
  for (const std::string& path : paths) cache.push_back({path, FindSceneObjectByPath(world, path)});
}

void FullNameSceneObjectsCache::UpdateCacheIfSomeObjectsDoesNotExistAnymore(const World& world) {
  for (Entry& entry : cache)
    if (!entry.object) entry.object = FindSceneObjectByPath(world, entry.path);
}

std::vector<Object*> FullNameSceneObjectsCache::SceneObjects() const {
  std::vector<Object*> objects;
  for (const Entry& entry : cache)
    if (entry.object) objects.push_back(entry.object.Get());
  return objects;
}

}  // namespace lumora
