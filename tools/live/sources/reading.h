#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "base/date_time.h"
#include "base/json_source.h"
#include "base/ordered_map.h"

// What all kinds of sources share. A mistake is thrown as a JsonError at its place.
namespace lumora::live {

double ShareAt(const Json& object, std::string_view key, double otherwise);  // from 0 to 1
std::string MinVersionOf(const Json& object);

// "2027-01-05T18:00:00Z", or from the start of this day: "-1d", "+36h"; also as {"$date": ...}
DateTime DateOf(const Json& date, DateTime day);
std::string DateText(DateTime date);  // in the first form

// What a name is known by in the documents: the same on every machine, from 1 to 999,999,999.
int32_t IdOf(std::string_view name);

// What is known by this name; `what` is "item".
template <class T>
const T& Known(const OrderedMap<std::string, T>& all, const Json& name, const std::string& what) {
  const T* const found = all.Find(name.Text());
  if (!found) name.Fail("there is no " + what + ' ' + Quoted(name.Text()));
  return *found;
}

inline Json Tagged(std::string tag, Json value) { return Json::Object({{std::move(tag), std::move(value)}}); }

}  // namespace lumora::live
