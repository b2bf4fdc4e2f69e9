#pragma once
#include <memory>
#include <optional>
#include <string_view>

#include "base/json.h"
#include "sdk/session/profile/player_profile.h"

// A profile has two forms in JSON. The plain one has the shape of its fields. In the stored one, each member of the top
// object is a record of the backend, and what is marked for expansion has moved up there:
//
//   "$e.Stats.Best"   a value         "$ed.Parts.Audio"   an entry of a map
//   "$ea.Items.0"     a list's slice  "$public"           all that other players may read, in the plain form
namespace lumora {

enum class ProfileSerializerVersion;

struct ProfileJson {
  Json stored = Json::Object();
  Json ignored = Json::Object();  // the device-only values, in the plain form; nulls fill the gaps of its lists
};

// Turns a profile, or any described part of one, into JSON and back. What does not fit throws. For one thread.
class IPlayerProfileSerializer {
 public:
  static std::unique_ptr<IPlayerProfileSerializer> Of(ProfileSerializerVersion version);
  virtual ~IPlayerProfileSerializer() = default;

  virtual ProfileJson GetJson(const Described& profile) const = 0;
  virtual const Json& GetDefaultJson(const IPlayerProfile& profile) = 0;  // the stored form of a new one

  virtual Json ConvertToDefaultJsonObject(const Json& stored) const = 0;  // gives the plain form
  virtual void DeepImpose(Json& to, const Json& from) const = 0;
  virtual void LoadFromJsonObject(Described& destination, const Json& plain) const = 0;
  virtual std::shared_ptr<IPlayerProfile> Parse(const IPlayerProfile& like, const Json& stored) const = 0;
  // Puts the device-only values into the plain form, and notes their places: where the profile goes on holding such a
  // place as mere JSON, GetJson takes them out again.
  virtual void ImposeIgnored(Json& plain, const Json& ignored) = 0;

  // Both copy every field of an object of the same class; a nested object that the source lacks stays as it is.
  virtual void LoadFromLocalProfile(Described& destination, const Described& source) const = 0;
  // The destination's device-only values stay; the source is given them first.
  virtual void LoadFromServerProfile(Described& destination, Described& source) const = 0;
};

// What both serializers share.
class BasePlayerProfileSerializer : public IPlayerProfileSerializer {
 public:
  static constexpr std::string_view PUBLIC = "$public", EXPAND_PREFIX = "$e.", EXPAND_ARRAY_PREFIX = "$ea.",
                                    EXPAND_DICTIONARY_PREFIX = "$ed.";

  const Json& GetDefaultJson(const IPlayerProfile& profile) override;
  void LoadFromJsonObject(Described& destination, const Json& plain) const override;
  std::shared_ptr<IPlayerProfile> Parse(const IPlayerProfile& like, const Json& stored) const override;
  void ImposeIgnored(Json& plain, const Json& ignored) override;
  void LoadFromLocalProfile(Described& destination, const Described& source) const override;
  void LoadFromServerProfile(Described& destination, Described& source) const override;

  // Wherever `to` has the object that holds them.
  void CopyDeviceOnlyValues(const Described& from, Described& to) const;

 protected:
  static Json ResolveDefaultValues(const Json& stored);  // the members without a "$"
  void ResolvePublicValues(const Json& stored, Json& plain) const;

  Json deviceOnlyPlaces;  // see device_only_places.h

 private:
  std::optional<Json> defaultProfileJObject;
};

// Looks at the marks at every depth, in lists and maps too.
class AdvancedPlayerProfileSerializer : public BasePlayerProfileSerializer {
 public:
  ProfileJson GetJson(const Described& profile) const override;
  Json ConvertToDefaultJsonObject(const Json& stored) const override;
  void DeepImpose(Json& to, const Json& from) const override;
};

// The older form. It writes whole whatever is in a list or a map, device-only values included.
class LegacyPlayerProfileSerializer : public BasePlayerProfileSerializer {
 public:
  ProfileJson GetJson(const Described& profile) const override;
  Json ConvertToDefaultJsonObject(const Json& stored) const override;
  void DeepImpose(Json& to, const Json& from) const override;
};

}  // namespace lumora
