#include <algorithm>

#include "backend/generator/output.h"
#include "base/json.h"

namespace lumora::backend::schema {
namespace {

using Kind = Definition::Kind;

std::string TypeText(const Type& type) {
  std::string text;
  switch (type.form) {
    case Type::Form::Scalar:
      text = type.scalar;
      break;
    case Type::Form::Defined:
      text = type.definition->name;
      break;
    case Type::Form::List:
      text = '[' + TypeText(type.of[0]) + ']';
      break;
    case Type::Form::Map:
      text = '[' + TypeText(type.of[0]) + ": " + TypeText(type.of[1]) + ']';
      break;
  }
  return type.isOptional ? text + '?' : text;
}

Json Keys(const std::vector<Property>& fields) {
  Json list = Json::List();
  for (const Property& field : fields) {
    list.Add(Json::List({Json(field.key), Json(field.type.isOptional), Json(TypeText(field.type))}));
  }
  return list;
}

}  // namespace

std::string List(const Packages& packages) {
  static constexpr const char* KindNames[] = {"enum", "id", "record", "mixin", "union", "service", "push"};
  std::string out;
  for (const auto& package : packages) {
    for (const auto& definition : package->definitions) {
      // Requests show with their methods and default records with their mixins.
      if (definition->name.starts_with("In") && !definition->scope.empty()) continue;
      if (definition->wireName == "Struct") continue;
      Json row = Json::Object();
      row["kind"] = Json(KindNames[static_cast<int>(definition->kind)]);
      row["package"] = Json(package->name);
      row["name"] = Json(definition->scope.empty() ? definition->name : definition->scope + '.' + definition->name);
      Json keys = Json::List();
      switch (definition->kind) {
        case Kind::Enum:
          for (const Property& member : definition->fields) keys.Add(Json(member.key));
          break;
        case Kind::Id: {
          std::vector<Property> parts = definition->fields;
          std::ranges::sort(parts, {}, &Property::key);
          keys = Keys(parts);
          break;
        }
        case Kind::Mixin:
          keys = Keys(definition->ownRecord->fields);
          break;
        case Kind::Service:
        case Kind::Push:
          for (const Operation& operation : definition->operations) {
            keys.Add(Json::List({Json(operation.name), Keys(operation.arguments)}));
          }
          break;
        default:
          keys = Keys(definition->fields);
      }
      row["keys"] = std::move(keys);
      out += row.Write() + '\n';
    }
  }
  return out;
}

}  // namespace lumora::backend::schema
