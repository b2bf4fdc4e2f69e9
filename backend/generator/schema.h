// What a schema file says, word for word, before any name is looked up.
#pragma once

#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace lumora::backend::schema {

struct Place {
  std::string file;
  int line = 0, column = 0;
};

// what() reads "shared.schema:12:5: expected a type".
struct SchemaError : std::runtime_error {
  SchemaError(const Place& place, const std::string& reason)
      : std::runtime_error(place.file + ':' + std::to_string(place.line) + ':' + std::to_string(place.column) + ": " +
                           reason) {}
};

struct Name {
  std::string text;
  Place place;
};

struct TypeName {
  enum class Form { Named, List, Map };
  Form form = Form::Named;
  Name name;                 // of a named type
  std::vector<TypeName> of;  // the item of a list; key and value of a map
  bool isOptional = false;
};

struct Field {
  Name key;
  std::optional<TypeName> type;  // a key alone takes its type from a mixin
  std::string comment;
};

struct Method {
  enum class Result { None, Type, Union, Record };
  Name name;
  std::vector<Field> arguments;
  Result result = Result::None;
  TypeName type;              // of Result::Type
  std::vector<Field> fields;  // branches of Result::Union, keys of Result::Record
  std::optional<TypeName> fails;
  std::string comment;
};

struct Declaration {
  enum class Kind { Alias, Enum, Id, Record, Mixin, Union, Service, Push };
  Kind kind;
  Name name;
  std::string comment;
  std::vector<Name> includes;  // mixins
  std::vector<Name> like;      // mixins or records whose types are borrowed
  std::vector<Field> fields;   // keys, parts, branches or members
  bool hasBody = false;
  std::vector<Name> wire;        // key order of a mixin's own record; empty: as declared
  std::optional<TypeName> type;  // of an alias; failure type of a service
  std::vector<Method> methods;
};

struct File {
  Name package;
  std::string comment;
  std::vector<Name> uses;
  std::vector<Declaration> declarations;
};

// Throws SchemaError.
File Parse(std::string_view text, const std::string& fileName);

}  // namespace lumora::backend::schema
