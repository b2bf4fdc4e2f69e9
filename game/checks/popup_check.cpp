/*
 * Gathers the popup ids that documents define, then checks that the ids in a document are among
 * them. Add must have seen the lists before Check runs, or their ids count as unknown.
 */
#include "game/checks/popup_check.h"

#include "base/json_source.h"

namespace lumora {
namespace {

template <class Visit>
void VisitPopupIds(const Json& json, const Visit& visit) {
  if (json.IsList())
    for (const Json& item : json.Items()) VisitPopupIds(item, visit);
  if (!json.IsObject()) return;
  // {"popupId":"a","templatePath":"b"} is an entry that defines "a"; {"popupId":"a"} alone only
  // refers to it.
  if (const Json* id = json.Find("popupId"))
    visit(*id, json.Find("templateToInstantiate") || json.Find("templatePath"));
  for (const Json::Member& member : json.Members()) VisitPopupIds(member.value, visit);
}

}  // namespace

void PopupIds::Add(const Json& document) {
  VisitPopupIds(document, [&](const Json& id, bool isEntry) {
    if (isEntry) listed.insert(id.Text());
  });
}

void PopupIds::Check(const Json& document) const {
  VisitPopupIds(document, [&](const Json& id, bool) {
    if (!listed.contains(id.Text())) id.Fail("no list of popups has " + Quoted(id.Text()));
  });
}

}  // namespace lumora
