/*
 * Turns numbers into text and handles signals through their list of type-erased fields: Fill()
 * sets them by position, Text() writes them out in the same order.
 */
#include "engine/services/any_signal.h"

#include <charconv>
#include <stdexcept>

namespace lumora {
namespace {

template <class T>
std::string ShortestText(T number) {
  // Room enough for any shortest double, which takes at most 24 characters. No terminator is
  // written, so the returned pointer marks the end.
  char text[32];
  return {text, std::to_chars(text, std::end(text), number).ptr};
}

}  // namespace

// Not widened to double, which would show 0.1f as 0.10000000149011612.
std::string NumberText(float number) { return ShortestText(number); }
std::string NumberText(double number) { return ShortestText(number); }

// Keeps only the address of `fullName`, so that string must outlive the signal.
AnySignal::AnySignal(const std::type_info& type, const std::string& fullName, void* signal, void (*destroy)(void*))
    : type(&type), fullName(&fullName), signal(signal, destroy) {}

void AnySignal::Add(const SignalField& field) { fields.push_back(field); }

void AnySignal::Fill(const std::vector<std::any>& values) {
  for (size_t i = 0; i < values.size(); ++i) {
    // A literal arrives as const char*, which would not match a std::string field, so it is
    // converted first.
    const auto* const literal = std::any_cast<const char*>(&values[i]);
    if (i >= fields.size() || !fields[i].set(fields[i].value, literal ? std::string(*literal) : values[i]))
      throw std::invalid_argument(*fullName + " takes no " + TypeName(values[i].type()) + " as its value number " +
                                  std::to_string(i + 1));
  }
}

std::string AnySignal::Text() const {
  std::string list;
  for (const SignalField& field : fields)
    list += (list.empty() ? "" : ", ") + std::string(field.name) + ": " + field.text(field.value);
  return std::string(ShortName(*fullName)) + " (" + list + ')';
}

}  // namespace lumora
