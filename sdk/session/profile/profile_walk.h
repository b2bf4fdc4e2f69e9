#pragma once
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "sdk/session/profile/player_profile_serializer.h"

namespace lumora {

// The way from a profile down to one of its values.
class GlobalPath {
 public:
  // A member or an entry by its name, or an item by its index.
  struct Segment {
    std::string_view name;
    ptrdiff_t index = -1;
  };
  // Extends the path while it lives.
  struct Step {
    Step(GlobalPath& path, Segment segment) : path(path) { path.segments.push_back(segment); }
    ~Step() { path.segments.pop_back(); }
    Step(const Step&) = delete;
    GlobalPath& path;
  };

  std::string FullPath() const;  // "Chests.0.Kind"
  Json& In(Json& tree) const;    // makes what is missing on the way
  const Json* FindIn(const Json& tree) const;

 private:
  std::vector<Segment> segments;
};

// One pass over a profile that writes its JSON: what the walks of both serializers share.
class ProfileWalk {
 public:
  virtual ~ProfileWalk() = default;
  ProfileJson Run(const Described& profile);

 protected:
  // The object of the fields that stay in their place.
  virtual Json Members(const FieldContent& object) = 0;

  // A value in one piece, whatever marks there are inside.
  static Json GetJTokenFromObject(const FieldContent& value);
  void WriteRecord(std::string_view prefix, Json value, const std::string& ending = "");  // for the present path
  // Cuts a list or an object up; a size below 1 leaves it whole.
  void WriteSlices(Json collection, int sliceSize);
  bool IsLinked(const FieldContent& object) const;

  GlobalPath path;
  Json ignored = Json::Object(), shown = Json::Object();
  std::vector<std::pair<const void*, const Layout*>> links;  // objects that are not to be written again

 private:
  std::vector<Json::Member> records;
};

// The key of an expanded record, taken apart.
struct ExpandedItem {
  std::string_view prefix;
  std::vector<std::string> segments;  // of a slice: without its number
  int sliceIndex = 0;                 // -1 for a list that is null
  const Json* value;

  static std::vector<ExpandedItem> AllOf(const Json& stored);  // in its order
  bool IsSlice() const { return prefix == BasePlayerProfileSerializer::EXPAND_ARRAY_PREFIX; }
  Json& PlaceIn(Json& plain) const;  // makes the objects on the way; the items of lists must be there
  void AppendTo(Json& list) const;   // of a slice
};

}  // namespace lumora
