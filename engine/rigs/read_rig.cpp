/*
 * Ties the members of the rig types to the keys of their document and refuses a document whose
 * parts do not fit together. The Describe methods give the keys, and the two FieldTraits read and
 * write the values that have a form of their own, checking what one value shows by itself. Names
 * that point to other parts of the rig wait for Rig::Check, which needs the fields filled already.
 * It walks the document beside them, so that a failure is reported at the place that caused it.
 */
#include <algorithm>

#include "engine/rigs/rig.h"

namespace lumora {

// --- fields

void RigPlace::Describe(Fields& fields) {
  fields("position", position);
  fields("rotation", rotation);
  fields("scale", scale);
  fields("shearY", shearY);
}

void RigAttachment::Describe(Fields& fields) {
  RigPlace::Describe(fields);
  fields("sprite", sprite);
  fields("material", material);
  fields("points", points);
  fields("uvs", uvs);
  fields("triangles", triangles);
}

void RigAnimation::BoneMoves::Describe(Fields& fields) {
  fields("x", x);
  fields("y", y);
  fields("rotation", rotation);
  fields("shearY", shearY);
  fields("scaleX", scaleX);
  fields("scaleY", scaleY);
}

void RigAnimation::SlotMoves::Describe(Fields& fields) {
  fields("alpha", alpha);
  fields("attachment", attachment);
}

void RigAnimation::Describe(Fields& fields) {
  fields("bones", bones);
  fields("slots", slots);
  fields("length", length);
}

void Rig::Bone::Describe(Fields& fields) {
  RigPlace::Describe(fields);
  fields("parent", parent);
}

void Rig::Slot::Describe(Fields& fields) {
  fields("bone", bone);
  fields("attachment", attachment);
  fields("color", color);
}

// Check and its helpers look up keys such as "skins" again by the same text. If one were renamed
// here alone, RigEntries would find no entries and the check would pass over them silently.
void Rig::Describe(Fields& fields) {
  fields("scale", scale);
  fields("bones", bones);
  fields("slots", slots);
  fields("skins", skins);
  fields("animations", animations);
}

// A bare text is short for an attachment with that sprite and defaults for the rest; other forms
// go through the layout.
void FieldTraits<std::shared_ptr<RigAttachment>>::Read(std::shared_ptr<RigAttachment>& field, const Json& json,
                                                       FieldReader& reader) {
  RigAttachment read;
  if (json.IsText()) {
    FieldTraits<std::shared_ptr<Sprite>>::Read(read.sprite, json, reader);
  } else {
    LayoutOf<RigAttachment>().Read(&read, json, reader);
  }
  if (!read.sprite) json.Fail("an attachment needs a sprite");
  if (read.uvs.size() != read.points.size()) json.Fail("an attachment has as many uvs as points");
  // Points and triangles come together or not at all, because Bounds and Draw take empty points to
  // mean a plain sprite. A square of 4 points has 6 indices, for two triangles.
  if (read.triangles.size() % 3 || read.triangles.empty() != read.points.empty())
    json.Fail("triangles have three points each");
  // Indices count from 0: with 4 points, 3 is the last that passes and 4 fails.
  for (size_t i = 0; i < read.triangles.size(); ++i)
    if (read.triangles[i] >= read.points.size()) json.At("triangles").Items()[i].Fail("there is no such point");
  field = std::make_shared<RigAttachment>(std::move(read));
}

void FieldTraits<std::shared_ptr<RigAttachment>>::Write(const std::shared_ptr<RigAttachment>& field, JsonWriter& out) {
  field ? LayoutOf<RigAttachment>().Write(field.get(), out) : out.Null();
}

void FieldTraits<RigSwitch>::Read(RigSwitch& field, const Json& json, FieldReader&) {
  const std::vector<Json>& items = json.Items();
  if (items.size() != 2) json.Fail("expected a time and an attachment");
  // Null becomes the empty name, so both forms mean the same from here on.
  field = {items[0].Float(), items[1].IsNull() ? "" : items[1].Text()};
}

void FieldTraits<RigSwitch>::Write(const RigSwitch& field, JsonWriter& out) {
  out.Value(Json::List({field.time, field.attachment}));
}

// --- names

namespace {

std::span<const Json::Member> RigEntries(const Json& owner, std::string_view key) {
  const Json* list = owner.Find(key);
  return list ? list->Members() : std::span<const Json::Member>();
}

template <class Map>
void MustBeAmong(const Map& known, const char* what, const std::string& name, const Json& place) {
  if (!known.Contains(name)) place.Fail(std::string("there is no ") + what + " \"" + name + '"');
}

// One skin with the name is enough, since the player chooses the skin later: a "hat" found only in
// "winter" passes. Null and the empty name ask for no picture.
void MustBeAttachment(const Rig& rig, const std::string& slot, const Json& name) {
  if (name.IsNull() || name.Text().empty()) return;
  const auto offers = [&](const auto& skin) { return rig.FindAttachment(skin.first, slot, name.Text()) != nullptr; };
  if (std::ranges::none_of(rig.skins, offers))
    name.Fail("no skin has an attachment \"" + name.Text() + "\" for the slot \"" + slot + '"');
}

void CheckRigAnimation(const Rig& rig, const Json& animation) {
  // Without a length the last key decides. A negative one would give RigEntry::Advance a clamp
  // whose upper end lies below its lower end.
  if (const Json* length = animation.Find("length"); length && !length->IsNull() && length->Float() < 0)
    length->Fail("a length is not negative");
  for (const auto& [bone, moves] : RigEntries(animation, "bones")) MustBeAmong(rig.bones, "bone", bone, moves);
  for (const auto& [slot, moves] : RigEntries(animation, "slots")) {
    MustBeAmong(rig.slots, "slot", slot, moves);
    const Json* switches = moves.Find("attachment");
    for (size_t i = 0; switches && i < switches->Items().size(); ++i) {
      const std::vector<Json>& key = switches->Items()[i].Items();
      // Equal times fail too, so 0.5 after 0.5 is refused. RigAnimation::Duration takes the last
      // key as the latest, and RigPose::Apply lets the last one reached win.
      if (i > 0 && key[0].Float() <= switches->Items()[i - 1].Items()[0].Float())
        key[0].Fail("the times of keys must rise");
      MustBeAttachment(rig, slot, key[1]);
    }
  }
}

}  // namespace

void Rig::Check(const Json& document) {
  for (const auto& [name, bone] : bones) {
    if (bone.parent.empty()) continue;
    const Json& place = document.At("bones").At(name).At("parent");
    MustBeAmong(bones, "bone", bone.parent, place);
    // Arranged builds the bones' matrices in one pass and needs the parent's first. With arm at 0
    // and hand at 1, hand may hang on arm but not arm on hand; a bone naming itself fails as well,
    // so there are no circles.
    if (BoneIndex(bone.parent) >= BoneIndex(name)) place.Fail("a bone stands after its parent");
  }
  for (const auto& [name, skin] : RigEntries(document, "skins"))
    for (const auto& [slot, offered] : skin.Members()) MustBeAmong(slots, "slot", slot, offered);
  for (const auto& [name, slot] : RigEntries(document, "slots")) {
    MustBeAmong(bones, "bone", slot.At("bone").Text(), slot.At("bone"));
    if (const Json* attachment = slot.Find("attachment")) MustBeAttachment(*this, name, *attachment);
  }
  for (const auto& [name, animation] : RigEntries(document, "animations")) CheckRigAnimation(*this, animation);
}

}  // namespace lumora
