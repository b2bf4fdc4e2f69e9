#pragma once
#include <cstdint>
#include <filesystem>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "base/date_time.h"
#include "base/json.h"
#include "base/ordered_map.h"

// What all kinds of sources share. A mistake is thrown as a JsonError at its place.
namespace lumora::live {

std::string Quoted(std::string_view text);
void AllowOnly(const Json& object, std::initializer_list<std::string_view> keys);

// What an object has under a key that it may lack.
bool FlagAt(const Json& object, std::string_view key, bool otherwise = false);
std::string TextAt(const Json& object, std::string_view key, std::string_view otherwise);
double ShareAt(const Json& object, std::string_view key, double otherwise);  // from 0 to 1
const std::vector<Json::Member>& MembersAt(const Json& object, std::string_view key);
const std::vector<Json>& ItemsAt(const Json& object, std::string_view key);
std::string MinVersionOf(const Json& object);

int SecondsOf(const Json& span);                  // "45s", "10m", "2h", "3d"
DateTime DateOf(const Json& date, DateTime now);  // "2027-01-05T18:00:00Z", or from the start of this day: "-1d", "+36h"

// What a name is known by in the documents: the same on every machine, from 1 to 999,999,999.
int32_t IdOf(std::string_view name);

std::vector<std::filesystem::path> EntriesOf(const std::filesystem::path& folder);  // sorted; none without the folder

// What is known by this name; `what` is "item".
template <class T>
const T& Known(const OrderedMap<std::string, T>& all, const Json& name, const std::string& what) {
  const T* const found = all.Find(name.Text());
  if (!found) name.Fail("there is no " + what + ' ' + Quoted(name.Text()));
  return *found;
}

inline Json Tagged(std::string tag, Json value) { return Json::Object({{std::move(tag), std::move(value)}}); }

}  // namespace lumora::live
