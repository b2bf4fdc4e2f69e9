/*
 * Gives new objects numbered names from a counter kept for each name.
 */
#include "story/groundwork/editor_models.h"

#include <algorithm>
#include <climits>

namespace lumora {

void NameConfigModelElement::Describe(Fields& fields) {
  fields("counter", counter);
  fields("name", name);
}

std::string NameConfigModel::GenerateObjectName(const std::string& wanted) {
  const std::string key = wanted.empty() ? "Object" : wanted;
  auto element = std::ranges::find(counter, key, &NameConfigModelElement::name);
  if (element == counter.end()) element = counter.insert(element, {.name = key});
  // A new element starts at -1, so the first "Chair" is "Chair_0". After INT_MAX the numbers begin
  // again at 0.
  element->counter = element->counter == INT_MAX ? 0 : element->counter + 1;
  return key + '_' + std::to_string(element->counter);
}

}  // namespace lumora
