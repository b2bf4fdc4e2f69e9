/*
 * Turns the JSON answers of the social network into entities, and prepares text for the log. The
 * constructors read through TextIn and ObjectIn, so a member that is absent or of another type
 * leaves an empty string behind and nested lookups need no checks. WithoutSecrets cuts a text into
 * words and separators and replaces the words that IsSecret picks out.
 */
#include "modules/social_network/facebook_entities.h"

#include "sdk/session/profile/player_profile.h"

namespace lumora {
namespace {

const Json& ObjectIn(const Json& object, std::string_view key) {
  // Static, because the caller gets a reference that has to outlive this call.
  static const Json none = Json::Object();
  const Json* member = object.IsObject() ? object.Find(key) : nullptr;
  return member && member->IsObject() ? *member : none;
}

bool IsSecret(std::string_view word) {
  constexpr size_t shortestToken = 20;
  // The backslash is allowed since JSON may escape the slash: both 04/12/1990 and 04\/12\/1990
  // count as dates.
  const bool isDate = word.find('/') != word.npos && word.find_first_not_of("0123456789/\\") == word.npos;
  return isDate || word.size() >= shortestToken || word.find('@') != word.npos || word.find("\\u0040") != word.npos;
}

}  // namespace

std::string TextIn(const Json& object, std::string_view key) {
  const Json* member = object.IsObject() ? object.Find(key) : nullptr;
  if (!member) return "";
  return member->IsText() ? member->Text() : member->IsNumber() ? member->Number() : "";
}

std::string WithoutSecrets(std::string_view text) {
  constexpr std::string_view between = " \t\r\n\"'{}[]()<>,;:=&?";
  constexpr size_t longest = 1000;  // the answer may be any web page
  std::string shown;
  while (!text.empty() && shown.size() < longest) {
    // A text that begins with a separator gives an empty word here; the gap below then takes at
    // least one character, so every round shortens the text.
    const std::string_view word = text.substr(0, text.find_first_of(between));
    shown += IsSecret(word) ? "..." : word;
    text.remove_prefix(word.size());
    const std::string_view gap = text.substr(0, text.find_first_not_of(between));
    shown += gap;
    text.remove_prefix(gap.size());
  }
  return shown;
}

FacebookIdentityDataEntity::FacebookIdentityDataEntity(const Json& person)
    : FacebookId(TextIn(person, "id")),
      Name(TextIn(person, "name")),
      FirstName(TextIn(person, "first_name")),
      ProfilePhotoUrl(TextIn(ObjectIn(ObjectIn(person, "picture"), "data"), "url")),
      Gender(TextIn(person, "gender")) {}

FacebookRequestDataEntity::FacebookRequestDataEntity(const Json& request)
    : Name(TextIn(ObjectIn(request, "from"), "first_name")),
      FacebookId(TextIn(ObjectIn(request, "from"), "id")),
      RequestId(TextIn(request, "id")),
      Message(TextIn(request, "message")),
      Data(TextIn(request, "data")),
      CreatedTime(DateTime::ParseWire(TextIn(request, "created_time")).value_or(DateTime())) {
  if (!Name.empty()) return;
  Name = TextIn(ObjectIn(request, "from"), "name");
  // "Ann Lee" has its blank at 3 and becomes "Ann". Without a blank the position is npos and the
  // whole name stays; a blank at 0 would leave nothing, so that name is kept as it is.
  if (const size_t blank = Name.find(' '); blank != 0) Name = Name.substr(0, blank);
}

}  // namespace lumora
