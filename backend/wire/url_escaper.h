#pragma once

#include <string>
#include <string_view>

namespace lumora::backend {

// The form of texts inside an id: a blank is "+", and every byte but letters, digits and -_.!*() is "%" with two
// digits.
struct UrlEscaper {
  static std::string Escape(std::string_view text);
  // Also reads "%uXXXX"; a "%" that begins no escape stays.
  static std::string UnEscape(std::string_view text);
};

}  // namespace lumora::backend
