#pragma once
#include <initializer_list>
#include <string>
#include <string_view>

namespace lumora {

class Animator;
class Component;
class ContentCheck;

// What a view's code counts on in its templates. The build refuses a template that lacks any of it:
//
//   void TorchView::CheckContent(ContentCheck& check) const {
//     TemplateNeeds(check, *this).Children({"Base"}).Triggers({"turnOn"}).States({"TurnedOff"});
//   }
class TemplateNeeds {
 public:
  using Names = std::initializer_list<std::string_view>;
  TemplateNeeds(ContentCheck& check, const Component& view);

  TemplateNeeds& Children(Names paths);                     // from the view's object: "Base/Indicator"
  TemplateNeeds& Field(std::string_view name, bool isSet);  // .Field("label", bool(label))

  // --- of the first animator on the view's object or below it
  TemplateNeeds& States(Names names);
  TemplateNeeds& Triggers(Names names);
  TemplateNeeds& Parameters(Names names);    // of any kind
  TemplateNeeds& Of(const Animator* other);  // what follows is asked of this one instead; null keeps the first

 private:
  void Lacks(std::string_view what, std::string_view name);
  bool HasParameter(std::string_view name, bool asTrigger) const;

  ContentCheck& check;
  const Component& view;
  const Animator* animator;
};

}  // namespace lumora
