#include "backend/wire/values.h"

namespace lumora::backend::wire {

Text::Text() noexcept = default;
Text::Text(const char* text) : std::string(text), isSet(true) {}
Text::Text(std::string text) : std::string(std::move(text)), isSet(true) {}
Text::Text(std::string_view text) : std::string(text), isSet(true) {}
Text::Text(const Text& other) = default;
Text::Text(Text&& other) noexcept = default;
Text& Text::operator=(const Text& other) = default;
Text& Text::operator=(Text&& other) noexcept = default;
Text::~Text() = default;

void Text::Set(std::string_view text) {
  assign(text);
  isSet = true;
}

void FailSide(const char* side) { throw std::logic_error(std::string("Either is not in the ") + side + " state."); }

}  // namespace lumora::backend::wire
