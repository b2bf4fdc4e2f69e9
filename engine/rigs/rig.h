#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/material.h"
#include "engine/geometry/curve.h"

// A flat thing of pictures on bones, with its animations; content/README.md tells the document, RigPlayer plays it.
// Bones carry slots, a slot shows one attachment at a time, and a skin says which picture an attachment's name stands
// for.
namespace lumora {

struct RigPlace {
  Vec2 position;
  float rotation = 0;  // degrees
  Vec2 scale{1, 1};
  float shearY = 0;  // degrees by which the x axis is tilted, its width and the y axis staying as they are

  Matrix ToMatrix() const;
  void Describe(Fields& fields);
};

// A sprite with its pivot at a place of the slot's bone, or stretched over triangles there.
struct RigAttachment : RigPlace {
  std::shared_ptr<Sprite> sprite;
  std::shared_ptr<Material> material;  // none: the renderer's
  std::vector<Vec2> points, uvs;       // uvs are shares of the sprite
  std::vector<uint32_t> triangles;

  void Describe(Fields& fields);
};
template <>
struct FieldTraits<std::shared_ptr<RigAttachment>> {
  static void Read(std::shared_ptr<RigAttachment>& field, const Json& json, FieldReader& reader);
  static void Write(const std::shared_ptr<RigAttachment>& field, JsonWriter& out);
};

// By slot, then by name. A copy of a skin shares the attachments.
using RigSkin = OrderedMap<std::string, OrderedMap<std::string, std::shared_ptr<RigAttachment>>>;

// From this time on a slot shows this attachment: [0.5, "open"], or [0.5, null].
struct RigSwitch {
  float time = 0;
  std::string attachment;
};
template <>
struct FieldTraits<RigSwitch> {
  static void Read(RigSwitch& field, const Json& json, FieldReader& reader);
  static void Write(const RigSwitch& field, JsonWriter& out);
};

struct RigAnimation {
  struct BoneMoves {
    Curve x, y, rotation, shearY;  // added to the rest
    Curve scaleX, scaleY;          // times the rest
    void Describe(Fields& fields);
  };
  struct SlotMoves {
    Curve alpha;
    std::vector<RigSwitch> attachment;
    void Describe(Fields& fields);
  };
  OrderedMap<std::string, BoneMoves> bones;
  OrderedMap<std::string, SlotMoves> slots;
  std::optional<float> length;

  float Duration() const;  // seconds: its length, else until its last key
  void Describe(Fields& fields);
};

class Rig final : public Asset {
 public:
  static constexpr std::string_view DefaultSkin = "default";

  struct Bone : RigPlace {
    std::string parent;
    void Describe(Fields& fields);
  };
  struct Slot {
    std::string bone, attachment;  // which shows at rest
    Color color;
    void Describe(Fields& fields);
  };
  float scale = 1;
  OrderedMap<std::string, Bone> bones;  // each after its parent
  OrderedMap<std::string, Slot> slots;  // in painting order
  OrderedMap<std::string, RigSkin> skins;
  OrderedMap<std::string, RigAnimation> animations;

  size_t BoneIndex(std::string_view bone) const;     // their count when there is none
  float Duration(std::string_view animation) const;  // 0 when there is none
  // In that very skin; null when it has none.
  std::shared_ptr<RigAttachment> FindAttachment(std::string_view skin, std::string_view slot,
                                                std::string_view name) const;
  // With attachments of its own, so that it can be dressed without the others noticing:
  //   copy->FindAttachment("default", "floor", "tile")->sprite = parquet;
  std::shared_ptr<Rig> Copy() const;

  void Describe(Fields& fields) override;
  void Check(const Json& document) override;
};

// How a rig stands at one moment, by the order of its bones and slots.
struct RigPose {
  struct Slot {
    std::string attachment;
    float alpha = 1;
  };
  std::vector<RigPlace> bones;
  std::vector<Slot> slots;

  void Rest(const Rig& rig);
  // Moves what the animation has keys for, by this share of the way to where it has them at this time.
  void Apply(const Rig& rig, const RigAnimation& animation, float time, float share = 1);
};

}  // namespace lumora
