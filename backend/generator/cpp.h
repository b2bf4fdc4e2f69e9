// How things of the schema are spelled in C++.
#pragma once

#include <initializer_list>
#include <set>
#include <string>
#include <string_view>

#include "backend/generator/model.h"

namespace lumora::backend::schema {

// Puts the arguments in place of $0, $1 ...
std::string Fill(std::string_view pattern, std::initializer_list<std::string_view> arguments);

std::string Capital(std::string_view text);
std::string Small(std::string_view text);  // first letter in lower case

// A name that is no word of C++ and no macro of its headers.
std::string Safe(const std::string& name);

// The member for a key: "createdAt" is CreatedAt, and Version_ in a class called Version.
std::string Member(const std::string& key, const std::string& className);

// "SpacesService::InCreate" for a record of a service.
std::string Scoped(const Definition& definition);

// Spells types for one class. Its members hide types of the same name, which then need their package in front.
class Speller {
 public:
  Speller(const Package& package, std::set<std::string> members = {}) : package(package), members(std::move(members)) {}
  std::string Name(const Definition& definition) const;
  std::string Name(const Type& type, bool inContainer = false) const;

 private:
  const Package& package;
  std::set<std::string> members;
};

std::set<std::string> MemberNames(const Definition& definition);

// "// " before every line, at this depth.
std::string Comment(const std::string& text, std::string_view indent = "");

}  // namespace lumora::backend::schema
