#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "backend/generator/schema.h"

namespace lumora::backend::schema {

struct Token {
  std::string text;  // a word, "->" or one sign; empty at the end of the file
  Place place;
  std::string comment;  // the comment lines right above, or to the right of the token before
  bool isFirst;         // in its line
};

std::vector<Token> Tokens(std::string_view text, const std::string& fileName);

}  // namespace lumora::backend::schema
