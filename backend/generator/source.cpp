// The .cpp files: constant tables, and the methods of clients and servers.
#include <algorithm>

#include "backend/generator/cpp.h"
#include "backend/generator/output.h"
#include "backend/generator/services.h"
#include "base/text.h"

namespace lumora::backend::schema {
namespace {

using Kind = Definition::Kind;

// "spacesServiceInCreate", the start of a table's name.
std::string TableName(const Definition& definition) { return Small(Replace(Scoped(definition), "::", "")); }

void Rows(std::string& out, const Definition& definition, const std::vector<Property>& fields, std::string_view what) {
  out += Fill("static constexpr wire::Field $0$1[] = {\n", {TableName(definition), what});
  for (const Property& field : fields) {
    const bool isOptionalText = field.type.isOptional && field.type.scalar == "text";
    out += Fill("    $0($1, $2, \"$3\"),\n", {isOptionalText ? "WIRE_OPTIONAL" : "WIRE_FIELD", Scoped(definition),
                                              Member(field.key, definition.name), field.key});
  }
  out += "};\n";
}

void EnumerationTable(std::string& out, const Definition& definition) {
  const std::string table = TableName(definition);
  out += Fill("static constexpr std::string_view $0Members[] = {", {table});
  for (const Property& member : definition.fields) out += (out.ends_with('{') ? "\"" : ", \"") + member.key + '"';
  out += Fill("};\nconst wire::EnumType $0Table{{wire::Kind::Enum}, \"$0\", $1Members, $2};\n\n",
              {definition.name, table, std::to_string(definition.fields.size())});
}

void IdTable(std::string& out, const Definition& definition) {
  std::vector<Property> parts = definition.fields;
  std::ranges::sort(parts, {}, &Property::key);
  Rows(out, definition, parts, "Parts");
  out += Fill("const wire::IdType $0::wireType{{wire::Kind::Id}, \"$1\", \"$0\", $2Parts, $3};\n\n",
              {definition.name, definition.wirePackage, TableName(definition), std::to_string(parts.size())});
}

void RecordTable(std::string& out, const Definition& definition) {
  const bool isEmpty = definition.fields.empty();
  if (!isEmpty) Rows(out, definition, definition.fields, "Fields");
  out += Fill("const wire::RecordType $0::wireType{{wire::Kind::Record}, \"$1\", \"$1.$2\", $3, $4, $5};\n\n",
              {Scoped(definition), definition.wirePackage, definition.wireName,
               isEmpty ? "nullptr" : TableName(definition) + "Fields", std::to_string(definition.fields.size()),
               definition.allMixins.empty() ? "nullptr" : "&wire::lifeOf<" + Scoped(definition) + '>'});
}

void UnionTable(std::string& out, const Definition& definition) {
  out += Fill("static constexpr wire::Branch $0Branches[] = {\n", {TableName(definition)});
  for (const Property& branch : definition.fields) {
    out += Fill("    WIRE_BRANCH($0::$1, \"$2\"),\n", {Scoped(definition), Safe(branch.key), branch.key});
  }
  out += Fill("};\nconst wire::UnionType $0::wireType{{wire::Kind::Union}, \"$1\", $2Branches, $3};\n\n",
              {Scoped(definition), definition.name, TableName(definition), std::to_string(definition.fields.size())});
}

std::string Start(const Package& package, std::string_view suffix) {
  return Fill("#include \"backend/api/$0$1.h\"\n\n#include <cstddef>\n\nnamespace lumora::backend::$2 {\n\n",
              {package.stem, suffix, package.space});
}

std::string End(const Package& package) { return "}  // namespace lumora::backend::" + package.space + "\n"; }

bool IsValue(const Definition& definition) { return definition.kind != Kind::Service && !definition.IsPush(); }

// The package's part of the list of all types. It stands here, where their constructors are compiled anyway.
std::string TypeList(const Package& package) {
  std::string rows;
  for (const auto& definition : package.definitions) {
    if (IsValue(*definition)) rows += Fill("    WIRE_ANY($0::$1),\n", {package.space, Scoped(*definition)});
  }
  return rows.empty() ? "" : "extern const wire::AnyType wireTypes[] = {\n" + rows + "};\n\n";
}

// One list of the packages' own lists, which hold `count` rows each.
template <class F>
std::string ListOfLists(const Packages& packages, std::string_view row, std::string_view lists, std::string_view all,
                        F&& count) {
  std::string out, names;
  for (const auto& package : packages) {
    const auto rows = count(*package);
    if (rows == 0) continue;
    out += Fill("namespace lumora::backend::$0 { extern const wire::$1 $2[$3]; }\n",
                {package->space, row, lists, std::to_string(rows)});
    names += (names.empty() ? "" : ", ") + package->space + "::" + std::string(lists);
  }
  return out + Fill(
                   "\nnamespace lumora::backend::wire {\n\n"
                   "static constexpr std::span<const $0> $1Lists[] = {$2};\n"
                   "const std::span<const std::span<const $0>> $1 = $1Lists;\n\n"
                   "}  // namespace lumora::backend::wire\n",
                   {row, all, names});
}

}  // namespace

std::string PackageSource(const Package& package) {
  std::string out = Start(package, "");
  for (const auto& definition : package.definitions) {
    switch (definition->kind) {
      case Kind::Enum:
        EnumerationTable(out, *definition);
        break;
      case Kind::Id:
        IdTable(out, *definition);
        break;
      case Kind::Record:
        RecordTable(out, *definition);
        break;
      case Kind::Union:
        UnionTable(out, *definition);
        break;
      case Kind::Service:
        out += ClientMethods(*definition);
        break;
      case Kind::Push:
        out += ServerMethods(*definition);
        break;
      case Kind::Mixin:
        break;  // in mixins.cpp
    }
  }
  return out + TypeList(package) + End(package);
}

std::string PackageServerSource(const Package& package) {
  std::string out = "#include \"backend/wire/all_calls.h\"\n" + Start(package, "_server"), calls;
  for (const auto& definition : package.definitions) {
    if (definition->kind == Kind::Service) out += ServerMethods(*definition);
    if (definition->IsPush()) out += ClientMethods(*definition);
    calls += CallRows(*definition);
  }
  if (!calls.empty()) out += "extern const wire::AnyCall wireCalls[] = {\n" + calls + "};\n\n";
  return out + End(package);
}

// Records of one package may include mixins of another, so these tables stand together.
std::string MixinsSource(const Packages& packages) {
  std::string out = "// Which records include which mixin, and where they keep its properties.\n#include <cstddef>\n\n";
  for (const auto& package : packages) out += "#include \"backend/api/" + package->stem + ".h\"\n";
  for (const auto& package : packages) {
    out += "\nnamespace lumora::backend::" + package->space + " {\n\n";
    for (const auto& mixin : package->definitions) {
      if (mixin->kind != Kind::Mixin) continue;
      std::string offsets, rows;
      int count = 0;
      for (const auto& other : packages) {
        for (const auto& record : other->definitions) {
          if (!std::ranges::count(record->allMixins, mixin.get()) || record->kind != Kind::Record) continue;
          const std::string type = Speller(*package).Name(*record);
          const std::string table = TableName(*mixin) + "In" + Capital(other->stem) + record->name;
          if (!mixin->fields.empty()) {
            offsets += "static constexpr uint16_t " + table + "[] = {";
            for (const Property& field : mixin->fields) {
              offsets += Fill("$0offsetof($1, $2)",
                              {offsets.ends_with('{') ? "" : ", ", type, Member(field.key, record->name)});
            }
            offsets += "};\n";
          }
          rows += Fill("    {&$0::wireType, $1},\n", {type, mixin->fields.empty() ? "nullptr" : table});
          ++count;
        }
      }
      out += offsets + Fill(
                           "static constexpr wire::Implementer $0Records[] = {\n$1};\n"
                           "const wire::MixinType $2::wireType{{wire::Kind::Mixin}, \"$2\", $0Records, $3};\n\n",
                           {TableName(*mixin), rows, mixin->name, std::to_string(count)});
    }
    out += End(*package);
  }
  return out;
}

std::string AllTypesSource(const Packages& packages) {
  const auto types = [](const Package& package) {
    return std::ranges::count_if(package.definitions, [](auto& one) { return IsValue(*one); });
  };
  const auto calls = [](const Package& package) {
    size_t count = 0;
    for (const auto& definition : package.definitions) count += definition->operations.size();
    return count;
  };
  return "// Every type and method of every package, for tests.\n#include \"backend/wire/all_calls.h\"\n"
         "#include \"backend/wire/all_types.h\"\n\n" +
         ListOfLists(packages, "AnyType", "wireTypes", "allTypes", types) + '\n' +
         ListOfLists(packages, "AnyCall", "wireCalls", "allCalls", calls);
}

}  // namespace lumora::backend::schema
