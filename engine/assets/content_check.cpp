/*
 * Checks that a document, along with the documents it names, holds the calls and texts its
 * components insist on. The constructor walks all of it once and gathers the texts into two sets.
 * MustCall and MustSay then only look into these sets, and each miss becomes a mistake with a
 * place in the document.
 */
#include "engine/assets/content_check.h"

#include "engine/objects/object.h"

namespace lumora {
namespace {

const Json* FindClass(const Json& json, std::string_view name) {
  if (json.IsObject()) {
    const Json* className = json.Find("class");
    if (className && className->IsText() && className->Text() == name) return className;
    for (const Json::Member& member : json.Members())
      if (const Json* found = FindClass(member.value, name)) return found;
  } else if (json.IsList()) {
    for (const Json& item : json.Items())
      if (const Json* found = FindClass(item, name)) return found;
  }
  return nullptr;
}

}  // namespace

ContentCheck::ContentCheck(const Json& document, const FindDocument& find) : document(document) {
  Collect(document, find);
}

void ContentCheck::Collect(const Json& json, const FindDocument& find) {
  if (json.IsObject()) {
    if (const Json* call = json.Find("call"); call && call->IsText()) calledByClips.insert(call->Text());
    for (const Json::Member& member : json.Members()) Collect(member.value, find);
  } else if (json.IsList()) {
    for (const Json& item : json.Items()) Collect(item, find);
  } else if (json.IsText()) {
    const std::string& text = json.Text();
    // "Panel/Lose:LosePopup.OnReplayHandler" is kept as "LosePopup.OnReplayHandler"; without a
    // colon, rfind gives npos, npos + 1 is 0, and the whole text stays. A text met before ends the
    // walk here, so documents that name each other do not go round forever.
    if (!texts.insert(text.substr(text.rfind(':') + 1)).second) return;
    if (const Json* used = find(text)) Collect(*used, find);
  }
}

void ContentCheck::MustCall(const Component& component, const std::string& operation) {
  const std::string call = std::string(component.Class().shortName) + '.' + operation;
  if (!texts.contains(call) && !calledByClips.contains(operation)) Refuse(component, "nothing here calls " + call);
}

void ContentCheck::MustSay(const Component& component, const std::string& text) {
  if (!texts.contains(text)) Refuse(component, "nothing here says \"" + text + '"');
}

void ContentCheck::Refuse(const Component& component, const std::string& reason) {
  const Json* place = FindClass(document, component.Class().shortName);
  // Only the document itself is searched, so a component that stands in a document it uses is
  // reported at the start of this one.
  if (!place) place = &document;
  mistakes.emplace_back(place->Line(), place->Column(), reason);
}

}  // namespace lumora
