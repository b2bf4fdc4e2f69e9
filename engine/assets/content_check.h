#pragma once
#include <functional>
#include <set>
#include <string>
#include <vector>

#include "base/json.h"

namespace lumora {

class Component;

// One template or scene while content is built: its components refuse it when it leaves out what the player cannot go
// on without.
//
//   void LosePopup::CheckContent(ContentCheck& check) const { check.MustCall(*this, "OnReplayHandler"); }
class ContentCheck {
 public:
  // Finds any document by the name of its asset; null when there is none.
  using FindDocument = std::function<const Json*(const std::string& name)>;
  ContentCheck(const Json& document, const FindDocument& find);

  // Some button, event or clip of the document, or of one that it uses, has to call this operation of the component.
  void MustCall(const Component& component, const std::string& operation);
  void MustSay(const Component& component, const std::string& text);  // likewise somewhere, as a value
  void Refuse(const Component& component, const std::string& reason);

  const std::vector<JsonError>& Mistakes() const { return mistakes; }

 private:
  void Collect(const Json& json, const FindDocument& find);

  const Json& document;
  std::set<std::string> texts;          // everywhere in it; of calls "Class.Operation" without their path
  std::set<std::string> calledByClips;  // which name no class
  std::vector<JsonError> mistakes;
};

}  // namespace lumora
