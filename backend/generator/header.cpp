#include <algorithm>
#include <functional>

#include "backend/generator/cpp.h"
#include "backend/generator/output.h"
#include "backend/generator/services.h"
#include "base/text.h"

namespace lumora::backend::schema {
namespace {

using Kind = Definition::Kind;

std::string Banner(const Package& package) {
  return Fill("// Made by wiregen from $0: change that.\n", {package.file.substr(package.file.rfind('/') + 1)});
}

void Enumeration(std::string& out, const Definition& definition) {
  out += Comment(definition.comment) + "enum class " + definition.name + " : int32_t {";
  for (const Property& member : definition.fields) out += (out.ends_with('{') ? " " : ", ") + Safe(member.key);
  out += Fill(
      " };\n"
      "extern const wire::EnumType $0Table;\n"
      "constexpr const wire::Type* WireType($0) { return &$0Table; }\n"
      "using $0Helpers = wire::EnumHelpers<$0>;\n\n",
      {definition.name});
}

// Members with a value of their own start at zero; the rest starts empty by itself.
bool NeedsZero(const Type& type) {
  if (type.isOptional) return false;
  return type.form == Type::Form::Scalar ? type.scalar != "text"
                                         : type.definition && type.definition->kind == Kind::Enum;
}

void Members(std::string& out, const Definition& definition, std::string_view indent) {
  const Speller spell(*definition.package, MemberNames(definition));
  for (const Property& field : definition.fields) {
    out += Comment(field.comment, indent);
    out += Fill("$0$1 $2$3;\n", {indent, spell.Name(field.type), Member(field.key, definition.name),
                                 NeedsZero(field.type) ? "{}" : ""});
  }
}

void Id(std::string& out, const Definition& definition) {
  out += Comment(definition.comment) + "struct " + definition.name + " {\n";
  Members(out, definition, "  ");
  out += Fill(
      "\n"
      "  std::string ToString() const { return wire::IdText(wireType, this); }\n"
      "  static $0 From(std::string_view text) { return wire::IdFrom<$0>(text); }\n"
      "  auto operator<=>(const $0&) const = default;\n"
      "  static const wire::IdType wireType;\n"
      "};\n\n",
      {definition.name});
}

void Record(std::string& out, const Definition& definition) {
  if (definition.fields.size() > 64)  // the reader keeps in 64 bits which keys it has seen
    throw SchemaError(definition.place, definition.name + " has more than 64 keys");
  const std::string indent = definition.scope.empty() ? "" : "  ";
  out += Comment(definition.comment, indent) + indent + "struct " + definition.name + " {\n";
  Members(out, definition, indent + "  ");
  if (!definition.allMixins.empty()) {
    const Speller spell(*definition.package, MemberNames(definition));
    std::string mixins;
    for (const Definition* mixin : definition.allMixins) mixins += (mixins.empty() ? "" : ", ") + spell.Name(*mixin);
    out += Fill("$0  using wireMixins = wire::Mixins<$1>;\n", {indent, mixins});
  }
  out += Fill("$0  static const wire::RecordType wireType;\n$0};\n", {indent});
  if (indent.empty()) out += '\n';
}

// The class of a union; its branch classes hold records, which come later.
void Union(std::string& out, const Definition& definition) {
  const std::string indent = definition.scope.empty() ? "" : "  ";
  out += Comment(definition.comment, indent);
  out += Fill("$0class $1 : public wire::UnionOf<$1> {\n$0 public:\n$0  using UnionOf::UnionOf;\n",
              {indent, definition.name});
  std::string names;
  for (const Property& branch : definition.fields) {
    out += Fill("$0  struct $1;\n", {indent, Safe(branch.key)});
    names += (names.empty() ? "" : ", ") + Safe(branch.key);
  }
  out += Fill("$0  using wireBranches = wire::Branches<$1>;\n$0  static const wire::UnionType wireType;\n$0};\n",
              {indent, names});
  if (indent.empty()) out += '\n';
}

void BranchClasses(std::string& out, const Definition& definition) {
  std::set<std::string> names;
  for (const Property& branch : definition.fields) names.insert(Safe(branch.key));
  names.insert(definition.name);
  const Speller spell(*definition.package, names);
  for (const Property& branch : definition.fields) {
    out += Comment(branch.comment);
    out += Fill("struct $0::$1 {\n  $2 Value$3;\n};\n",
                {Scoped(definition), Safe(branch.key), spell.Name(branch.type), NeedsZero(branch.type) ? "{}" : ""});
  }
  out += '\n';
}

void Mixin(std::string& out, const Definition& definition) {
  const Speller spell(*definition.package, MemberNames(definition));
  out += Comment(definition.comment);
  out += Fill("class $0 : public wire::MixinOf<$0> {\n public:\n  using MixinOf::MixinOf;\n", {definition.name});
  int index = 0;
  for (const Property& field : definition.fields) {
    out += Comment(field.comment, "  ");
    out += Fill("  $0& $1() const { return wireAt<$0>($2); }\n",
                {spell.Name(field.type), Member(field.key, definition.name), std::to_string(index++)});
  }
  out += "  static const wire::MixinType wireType;\n};\n\n";
}

// What a definition holds by value must stand before it.
const Definition* Embedded(const Type& type) {
  if (type.form == Type::Form::Map) return Embedded(type.of[1]);
  return type.form == Type::Form::Defined && !type.isRecursive ? type.definition : nullptr;
}

std::vector<const Definition*> InOrder(const Package& package, Kind kind, const std::string& scope) {
  std::vector<const Definition*> order, open;
  const std::function<void(const Definition&)> place = [&](const Definition& definition) {
    if (definition.package != &package || definition.kind != kind || definition.scope != scope ||
        std::ranges::count(order, &definition))
      return;
    if (std::ranges::count(open, &definition))
      throw SchemaError(definition.place, definition.name + " contains itself");
    open.push_back(&definition);
    for (const Property& field : definition.fields) {
      // A union keeps its value elsewhere, so it needs no order.
      const Definition* inner = kind == Kind::Union ? nullptr : Embedded(field.type);
      if (inner) place(*inner);
    }
    open.pop_back();
    order.push_back(&definition);
  };
  for (const auto& definition : package.definitions) place(*definition);
  return order;
}

void Service(std::string& out, const Definition& service) {
  const Package& package = *service.package;
  out += Comment(service.comment) + "struct " + service.name + " {\n";
  for (const auto kind : {Kind::Union, Kind::Record}) {
    for (const Definition* own : InOrder(package, kind, service.name))
      kind == Kind::Union ? Union(out, *own) : Record(out, *own);
  }
  out += "};\n\n";
  for (const Definition* own : InOrder(package, Kind::Union, service.name)) BranchClasses(out, *own);
}

}  // namespace

std::string PackageHeader(const Package& package) {
  std::string out =
      Banner(package) + Comment(package.comment) + "#pragma once\n\n#include \"backend/wire/generated.h\"\n";
  const bool hasPush =
      std::ranges::any_of(package.definitions, [](const auto& definition) { return definition->IsPush(); });
  if (hasPush) out += "#include \"backend/wire/dispatcher.h\"\n";
  for (const Package* used : package.uses) out += "#include \"backend/api/" + used->stem + ".h\"\n";
  out += "\nnamespace lumora::backend::" + package.space + " {\n\n";
  for (const Definition* definition : InOrder(package, Kind::Enum, "")) Enumeration(out, *definition);
  for (const Definition* definition : InOrder(package, Kind::Id, "")) Id(out, *definition);

  const std::vector<const Definition*> records = InOrder(package, Kind::Record, "");
  const std::vector<const Definition*> unions = InOrder(package, Kind::Union, "");
  for (const Definition* record : records) out += "struct " + record->name + ";\n";
  for (const Definition* definition : unions) out += "class " + definition->name + ";\n";
  for (const auto& definition : package.definitions) {
    if (definition->kind == Kind::Mixin) out += "class " + definition->name + ";\n";
  }
  out += '\n';
  for (const Definition* definition : unions) Union(out, *definition);
  for (const auto& definition : package.definitions) {
    if (definition->kind == Kind::Mixin) Mixin(out, *definition);
  }
  for (const Definition* record : records) Record(out, *record);
  for (const Definition* definition : unions) BranchClasses(out, *definition);
  for (const auto& definition : package.definitions) {
    if (definition->kind != Kind::Service && !definition->IsPush()) continue;
    Service(out, *definition);
    out += definition->IsPush() ? ServerClass(*definition) : ClientClass(*definition);
  }
  return out + "}  // namespace lumora::backend::" + package.space + "\n";
}

std::string PackageServerHeader(const Package& package) {
  std::string classes;
  for (const auto& definition : package.definitions) {
    if (definition->kind == Kind::Service) classes += ServerClass(*definition);
    if (definition->IsPush()) classes += ClientClass(*definition);
  }
  return Banner(package) + "#pragma once\n\n#include \"backend/api/" + package.stem +
         ".h\"\n#include \"backend/wire/dispatcher.h\"\n\nnamespace lumora::backend::" + package.space + " {\n\n" +
         classes + "}  // namespace lumora::backend::" + package.space + "\n";
}

}  // namespace lumora::backend::schema
