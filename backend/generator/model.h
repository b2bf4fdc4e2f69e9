// The schema with every name looked up: what the output is written from.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "backend/generator/schema.h"

namespace lumora::backend::schema {

struct Definition;
struct Package;

struct Type {
  enum class Form { Scalar, Defined, List, Map };
  Form form = Form::Scalar;
  std::string scalar;  // "text", "int32" ...
  const Definition* definition = nullptr;
  std::vector<Type> of;
  bool isOptional = false;
  bool isRecursive = false;  // an optional record inside one of its own kind

  bool operator==(const Type& other) const = default;
};

// A key of a record, a part of an id, a branch of a union, a member of an enumeration or an argument of a method.
struct Property {
  std::string key;
  Type type;  // not of members
  std::string comment;
  Place place;
};

struct Operation {
  std::string name;
  std::string comment;
  std::vector<Property> arguments;
  const Definition* request = nullptr;  // its record; none without arguments
  bool hasResult = false;
  Type result;                            // the success side when the method can fail
  const Definition* ownResult = nullptr;  // a union or record that belongs to this method
  bool canFail = false;
  Type failure;
};

struct Definition {
  enum class Kind { Enum, Id, Record, Mixin, Union, Service, Push };
  Kind kind;
  const Package* package = nullptr;
  std::string name;
  std::string scope;        // the service that a request or result record belongs to
  std::string wirePackage;  // package and class name at run time
  std::string wireName;
  std::string comment;
  Place place;
  std::vector<Property> fields;              // in wire order; of an id in the order of its properties
  std::vector<const Definition*> includes;   // mixins named directly
  std::vector<const Definition*> allMixins;  // with those that they include, each once
  std::vector<Operation> operations;
  const Definition* ownRecord = nullptr;  // the default record of a mixin

  bool IsPush() const { return kind == Kind::Push; }
};

struct Package {
  std::string name;   // "net.korvo.services.common.traits"
  std::string space;  // "common::traits"
  std::string stem;   // "common_traits", its files
  std::string file;   // the schema
  std::string comment;
  std::vector<const Package*> uses;
  std::vector<std::unique_ptr<Definition>> definitions;
};

using Packages = std::vector<std::unique_ptr<Package>>;

// Throws SchemaError.
Packages Resolve(const std::vector<File>& files);

}  // namespace lumora::backend::schema
