#include "sdk/session/profile/device_only_places.h"

#include <algorithm>

namespace lumora::DeviceOnlyPlaces {
namespace {

size_t CommonItems(const Json& a, const Json& b) {
  return a.IsList() && b.IsList() ? std::min(a.Items().size(), b.Items().size()) : 0;
}

}  // namespace

Json Find(const Json& ignored, const Json& plain) {
  Json places;
  for (size_t i = 0; i < CommonItems(ignored, plain); ++i) places.Add(Find(ignored.Items()[i], plain.Items()[i]));
  if (!ignored.IsObject()) return places;
  for (const auto& [name, value] : ignored.Members()) {
    const Json* holder = plain.Find(name);
    places[name] = holder ? Find(value, *holder) : Json(true);
  }
  return places;
}

void Fill(Json& plain, const Json& ignored, const Json& places) {
  for (size_t i = 0; i < CommonItems(plain, places); ++i) Fill(plain.Items()[i], ignored.Items()[i], places.Items()[i]);
  if (!plain.IsObject() || !places.IsObject()) return;
  for (const auto& [name, place] : places.Members()) {
    if (place.IsBool()) {
      plain[name] = ignored.At(name);
    } else if (Json* holder = plain.Find(name)) {
      Fill(*holder, ignored.At(name), place);
    }
  }
}

Json Take(Json& plain, const Json& places) {
  Json taken;
  for (size_t i = 0; i < CommonItems(plain, places); ++i) {
    Json inner = Take(plain.Items()[i], places.Items()[i]);
    if (inner.IsNull()) continue;
    if (taken.IsNull()) taken = Json::List();
    taken.Items().resize(i);
    taken.Add(std::move(inner));
  }
  if (!plain.IsObject() || !places.IsObject()) return taken;
  for (const auto& [name, place] : places.Members()) {
    Json* const value = plain.Find(name);
    if (value && place.IsBool()) {
      taken[name] = std::move(*value);
      plain.Remove(name);
    } else if (Json inner = value ? Take(*value, place) : Json(); !inner.IsNull()) {
      taken[name] = std::move(inner);
    }
  }
  return taken;
}

}  // namespace lumora::DeviceOnlyPlaces
