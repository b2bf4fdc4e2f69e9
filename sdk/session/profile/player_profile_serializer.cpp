#include "sdk/session/profile/player_profile_serializer.h"

#include "sdk/core/settings/settings.h"
#include "sdk/session/profile/device_only_places.h"

namespace lumora {
namespace {

void RewriteFields(const Layout& layout, void* destination, const void* source) {
  for (const Layout::Field& field : layout.fields) {
    const FieldContent to = field.type->Open(field.In(destination)), from = field.type->Open(field.In(source));
    if (to.layout && to.layout == from.layout && to.typeName.empty()) {
      RewriteFields(*to.layout, const_cast<void*>(to.address), from.address);
    } else if (!to.layout || from.shape != FieldContent::Null) {
      field.type->copy(field.In(destination), field.In(source), {});
    }
  }
}

}  // namespace

std::unique_ptr<IPlayerProfileSerializer> IPlayerProfileSerializer::Of(ProfileSerializerVersion version) {
  if (version == ProfileSerializerVersion::Advanced) return std::make_unique<AdvancedPlayerProfileSerializer>();
  return std::make_unique<LegacyPlayerProfileSerializer>();
}

const Json& BasePlayerProfileSerializer::GetDefaultJson(const IPlayerProfile& profile) {
  if (!defaultProfileJObject) defaultProfileJObject = GetJson(*profile.New()).stored;
  return *defaultProfileJObject;
}

void BasePlayerProfileSerializer::LoadFromJsonObject(Described& destination, const Json& plain) const {
  FieldReader reader;
  reader.ignoresUnknownKeys = reader.isForgiving = true;
  Layout(destination).Read(&destination, plain, reader);
}

std::shared_ptr<IPlayerProfile> BasePlayerProfileSerializer::Parse(const IPlayerProfile& like,
                                                                   const Json& stored) const {
  auto profile = like.New();
  LoadFromJsonObject(*profile, ConvertToDefaultJsonObject(stored));
  return profile;
}

void BasePlayerProfileSerializer::ImposeIgnored(Json& plain, const Json& ignored) {
  deviceOnlyPlaces = DeviceOnlyPlaces::Find(ignored, plain);
  DeepImpose(plain, ignored);
}

void BasePlayerProfileSerializer::LoadFromLocalProfile(Described& destination, const Described& source) const {
  if (typeid(destination) == typeid(source)) RewriteFields(Layout(destination), &destination, &source);
}

void BasePlayerProfileSerializer::LoadFromServerProfile(Described& destination, Described& source) const {
  if (typeid(destination) != typeid(source)) return;
  CopyDeviceOnlyValues(destination, source);
  LoadFromLocalProfile(destination, source);
}

void BasePlayerProfileSerializer::CopyDeviceOnlyValues(const Described& from, Described& to) const {
  const ProfileJson own = GetJson(from);
  if (own.ignored.Members().empty()) return;
  Json plain = ConvertToDefaultJsonObject(GetJson(to).stored);
  DeviceOnlyPlaces::Fill(plain, own.ignored,
                         DeviceOnlyPlaces::Find(own.ignored, ConvertToDefaultJsonObject(own.stored)));
  LoadFromJsonObject(to, plain);
}

Json BasePlayerProfileSerializer::ResolveDefaultValues(const Json& stored) {
  Json plain = Json::Object();
  for (const Json::Member& member : stored.Members())
    if (!member.key.starts_with('$')) plain.Members().push_back(member);
  return plain;
}

void BasePlayerProfileSerializer::ResolvePublicValues(const Json& stored, Json& plain) const {
  if (const Json* shown = stored.Find(PUBLIC); shown && shown->IsObject()) DeepImpose(plain, *shown);
}

}  // namespace lumora
