#include <algorithm>
#include <functional>
#include <map>
#include <set>

#include "backend/generator/cpp.h"
#include "backend/generator/model.h"
#include "base/text.h"

namespace lumora::backend::schema {
namespace {

const std::set<std::string, std::less<>> Scalars = {"bool",   "int8",     "uint8",  "int16",   "uint16", "int32",
                                                    "uint32", "int64",    "uint64", "float",   "double", "text",
                                                    "guid",   "datetime", "date",   "duration"};

std::string LastWord(const std::string& dotted) { return dotted.substr(dotted.rfind('.') + 1); }

// A package with the declarations its definitions come from.
struct Source {
  const File* file;
  Package* package;
  std::vector<const Source*> uses;
  std::map<std::string, const Declaration*> declarations;
  std::map<std::string, Definition*> definitions;
};

class Resolver {
 public:
  Packages Run(const std::vector<File>& files) {
    for (const File& file : files) AddPackage(file);
    for (Source& source : sources) {
      for (const Name& use : source.file->uses) {
        const auto used = std::ranges::find(sources, use.text, [](const Source& s) { return s.package->name; });
        if (used == sources.end()) throw SchemaError(use.place, "there is no package " + use.text);
        source.uses.push_back(&*used);
        source.package->uses.push_back(used->package);
      }
    }
    for (const Source& source : sources) CheckNoCircle(source);
    // One mistake does not hide the next.
    std::string errors;
    const auto each = [&](auto&& work) {
      for (Source& source : sources) {
        for (const Declaration& declaration : source.file->declarations) {
          try {
            work(source, declaration);
          } catch (const SchemaError& error) {
            errors += error.what() + std::string("\n");
            open.clear();
          }
        }
      }
      if (!errors.empty()) throw std::runtime_error(errors.substr(0, errors.size() - 1));
    };
    each([](Source& source, const Declaration& declaration) { Declare(source, declaration); });
    // Records look into their mixins, which therefore come first.
    each([this](Source& source, const Declaration& declaration) {
      if (declaration.kind == DeclarationKind::Mixin) Define(source, declaration);
    });
    each([this](Source& source, const Declaration& declaration) {
      if (declaration.kind != DeclarationKind::Mixin) Define(source, declaration);
    });
    return std::move(packages);
  }

 private:
  using DeclarationKind = Declaration::Kind;
  using Kind = Definition::Kind;

  void AddPackage(const File& file) {
    auto package = std::make_unique<Package>();
    package->name = file.package.text;
    std::string rest = Replace(file.package.text, "net.korvo.", "");
    if (rest.starts_with("services.")) rest = rest.substr(9);
    package->space = Replace(rest, ".", "::");
    package->stem = Replace(rest, ".", "_");
    package->file = file.package.place.file;
    package->comment = file.comment;
    for (const Source& other : sources) {
      if (other.package->stem == package->stem)
        throw SchemaError(file.package.place, "a second package " + package->stem);
    }
    sources.push_back({&file, package.get(), {}, {}, {}});
    packages.push_back(std::move(package));
  }

  // Headers include those of the packages that they use.
  static void CheckNoCircle(const Source& start) {
    std::set<const Source*> seen;
    const std::function<void(const Source&)> follow = [&](const Source& source) {
      for (size_t i = 0; i < source.uses.size(); ++i) {
        if (source.uses[i] == &start) {
          throw SchemaError(source.file->uses[i].place,
                            source.package->name + " and " + start.package->name + " use each other");
        }
        if (seen.insert(source.uses[i]).second) follow(*source.uses[i]);
      }
    };
    follow(start);
  }

  static Definition* Add(Source& source, Kind kind, const std::string& name, const Place& place) {
    auto definition = std::make_unique<Definition>();
    definition->kind = kind;
    definition->package = source.package;
    definition->name = definition->wireName = name;
    definition->wirePackage = source.package->name;
    definition->place = place;
    source.package->definitions.push_back(std::move(definition));
    return source.package->definitions.back().get();
  }

  // First every name gets its definition, so that the order of declarations does not matter.
  static void Declare(Source& source, const Declaration& declaration) {
    const std::string& name = declaration.name.text;
    if (Scalars.contains(name)) throw SchemaError(declaration.name.place, name + " is a built-in type");
    if (!source.declarations.emplace(name, &declaration).second) {
      throw SchemaError(declaration.name.place, name + " is declared twice");
    }
    static const std::map<DeclarationKind, Kind> Kinds = {
        {DeclarationKind::Enum, Kind::Enum},     {DeclarationKind::Id, Kind::Id},
        {DeclarationKind::Record, Kind::Record}, {DeclarationKind::Mixin, Kind::Mixin},
        {DeclarationKind::Union, Kind::Union},   {DeclarationKind::Service, Kind::Service},
        {DeclarationKind::Push, Kind::Push}};
    if (declaration.kind == DeclarationKind::Alias) return;
    Definition* definition = Add(source, Kinds.at(declaration.kind), name, declaration.name.place);
    definition->comment = declaration.comment;
    source.definitions[name] = definition;
    if (declaration.kind == DeclarationKind::Mixin) {
      Definition* own = Add(source, Kind::Record, name + "Struct", declaration.name.place);
      own->wirePackage += '.' + name;
      own->wireName = "Struct";
      source.definitions[own->name] = own;
      definition->ownRecord = own;
    }
  }

  // Which package means a name: the own one first, then the used ones. "auth.UserID" asks only packages that end in
  // "auth".
  const Source& Owner(const Source& source, const Name& name) const {
    const std::string last = LastWord(name.text);
    const std::string prefix = name.text.substr(0, name.text.size() - last.size());
    const auto has = [&](const Source& other) {
      return (prefix.empty() || ('.' + other.package->name + '.').ends_with('.' + prefix)) &&
             (other.declarations.contains(last) || other.definitions.contains(last));
    };
    if (has(source)) return source;
    const Source* found = nullptr;
    for (const Source* used : source.uses) {
      if (!has(*used)) continue;
      if (found) {
        throw SchemaError(name.place, name.text + " is ambiguous: " + found->package->name + " and " +
                                          used->package->name + " both have it");
      }
      found = used;
    }
    if (!found) throw SchemaError(name.place, "unknown type " + name.text);
    return *found;
  }

  Type Find(const Source& source, const Name& name) const {
    if (Scalars.contains(name.text)) return {.scalar = name.text};
    const Source& owner = Owner(source, name);
    const std::string last = LastWord(name.text);
    const auto declaration = owner.declarations.find(last);
    if (declaration != owner.declarations.end() && declaration->second->kind == DeclarationKind::Alias) {
      const Declaration& alias = *declaration->second;
      if (std::ranges::count(open, &alias)) throw SchemaError(alias.name.place, last + " leads to itself");
      open.push_back(&alias);
      const Type type = Resolve(owner, *alias.type);
      open.pop_back();
      return type;
    }
    const Definition* definition = owner.definitions.at(last);
    if (definition->kind == Kind::Service || definition->kind == Kind::Push) {
      throw SchemaError(name.place, name.text + " is a service, not a type");
    }
    return {.form = Type::Form::Defined, .definition = definition};
  }

  Type Resolve(const Source& source, const TypeName& name) const {
    Type type;
    if (name.form == TypeName::Form::Named) {
      type = Find(source, name.name);
    } else {
      type.form = name.form == TypeName::Form::List ? Type::Form::List : Type::Form::Map;
      for (const TypeName& part : name.of) type.of.push_back(Resolve(source, part));
    }
    type.isOptional |= name.isOptional;
    return type;
  }

  const Definition* FindMixin(const Source& source, const Name& name) const {
    const Type type = Find(source, name);
    if (!type.definition || type.definition->kind != Kind::Mixin)
      throw SchemaError(name.place, name.text + " is not a mixin");
    return type.definition;
  }

  const Source& SourceOf(const Definition& definition) const {
    return *std::ranges::find(sources, definition.package, [](const Source& s) { return s.package; });
  }

  // All properties of a mixin or record, those of its mixins first.
  std::vector<Property> Properties(const Definition& definition) const {
    const Source& source = SourceOf(definition);
    const Declaration& declaration = *source.declarations.at(definition.name);
    if (std::ranges::count(open, &declaration))
      throw SchemaError(definition.place, definition.name + " includes itself");
    open.push_back(&declaration);
    std::vector<Property> properties = Inherited(source, declaration);
    open.pop_back();
    for (const Field& field : declaration.fields) {
      if (!field.type) continue;
      Property property{field.key.text, Resolve(source, *field.type), field.comment, field.key.place};
      const auto same = std::ranges::find(properties, property.key, &Property::key);
      if (same == properties.end()) {
        properties.push_back(std::move(property));
      } else {
        *same = std::move(property);
      }
    }
    return properties;
  }

  std::vector<Property> Inherited(const Source& source, const Declaration& declaration) const {
    std::vector<Property> properties;
    const auto add = [&](const Definition& definition) {
      for (Property& property : Properties(definition)) {
        if (!std::ranges::count(properties, property.key, &Property::key)) properties.push_back(std::move(property));
      }
    };
    for (const Name& name : declaration.includes) add(*FindMixin(source, name));
    for (const Name& name : declaration.like) {
      const Type type = Find(source, name);
      if (!type.definition || (type.definition->kind != Kind::Mixin && type.definition->kind != Kind::Record)) {
        throw SchemaError(name.place, name.text + " has no keys to borrow");
      }
      add(*type.definition);
    }
    return properties;
  }

  void IncludeMixins(const Source& source, const Declaration& declaration, Definition& definition) const {
    const std::function<void(const Source&, const Declaration&)> collect = [&](const Source& from,
                                                                               const Declaration& of) {
      for (const Name& name : of.includes) {
        const Definition* mixin = FindMixin(from, name);
        if (std::ranges::count(definition.allMixins, mixin)) continue;
        definition.allMixins.push_back(mixin);
        const Source& home = SourceOf(*mixin);
        collect(home, *home.declarations.at(mixin->name));
      }
    };
    for (const Name& name : declaration.includes) definition.includes.push_back(FindMixin(source, name));
    collect(source, declaration);
  }

  static void CheckKeys(const std::vector<Property>& fields) {
    std::set<std::string> keys;
    for (const Property& field : fields) {
      if (!keys.insert(field.key).second) throw SchemaError(field.place, "\"" + field.key + "\" stands here twice");
    }
  }

  std::vector<Property> Typed(const Source& source, const std::vector<Field>& fields, bool nameIsType = false) const {
    std::vector<Property> properties;
    for (const Field& field : fields) {
      if (!field.type && !nameIsType) throw SchemaError(field.key.place, "\"" + field.key.text + "\" has no type");
      const Type type = field.type ? Resolve(source, *field.type) : Find(source, field.key);
      properties.push_back({LastWord(field.key.text), type, field.comment, field.key.place});
    }
    CheckKeys(properties);
    return properties;
  }

  // The keys of a record in its own order; those without a type take it from a mixin.
  std::vector<Property> RecordFields(const Source& source, const Declaration& declaration,
                                     const Definition& definition) const {
    const std::vector<Property> inherited = Inherited(source, declaration);
    if (!declaration.hasBody && definition.includes.size() == 1) return definition.includes[0]->ownRecord->fields;
    std::vector<Property> fields;
    for (const Field& field : declaration.fields) {
      const auto known = std::ranges::find(inherited, field.key.text, &Property::key);
      if (!field.type && known == inherited.end()) {
        throw SchemaError(field.key.place,
                          "\"" + field.key.text + "\" has no type, and no mixin of " + definition.name + " has it");
      }
      fields.push_back(
          {field.key.text, field.type ? Resolve(source, *field.type) : known->type, field.comment, field.key.place});
    }
    CheckKeys(fields);
    for (const Definition* mixin : definition.allMixins) {
      for (const Property& property : Properties(*mixin)) {
        const auto own = std::ranges::find(fields, property.key, &Property::key);
        if (own == fields.end()) {
          throw SchemaError(definition.place,
                            definition.name + " lacks \"" + property.key + "\" of its mixin " + mixin->name);
        }
        if (own->type != property.type) {
          throw SchemaError(own->place, "\"" + property.key + "\" has another type in the mixin " + mixin->name);
        }
      }
    }
    return fields;
  }

  // The default record of a mixin, in the order of its "wire" line.
  static std::vector<Property> OwnRecordFields(const Definition& mixin, const std::vector<Name>& wire) {
    if (wire.empty()) return mixin.fields;
    std::vector<Property> fields;
    for (const Name& key : wire) {
      const auto field = std::ranges::find(mixin.fields, key.text, &Property::key);
      if (field == mixin.fields.end()) throw SchemaError(key.place, mixin.name + " has no \"" + key.text + "\"");
      fields.push_back(*field);
    }
    CheckKeys(fields);
    for (const Property& field : mixin.fields) {
      if (!std::ranges::count(fields, field.key, &Property::key)) {
        throw SchemaError(wire[0].place, "the wire order lacks \"" + field.key + "\"");
      }
    }
    return fields;
  }

  void Define(Source& source, const Declaration& declaration) {
    if (declaration.kind == DeclarationKind::Alias) {
      Resolve(source, *declaration.type);
      return;
    }
    Definition& definition = *source.definitions.at(declaration.name.text);
    switch (definition.kind) {
      case Kind::Enum:
        for (const Field& member : declaration.fields) {
          definition.fields.push_back({member.key.text, {}, member.comment, member.key.place});
        }
        CheckKeys(definition.fields);
        break;
      case Kind::Id:
        definition.fields = Typed(source, declaration.fields);
        for (const Property& part : definition.fields) {
          const bool isPart =
              part.type.form == Type::Form::Scalar
                  ? part.type.scalar != "datetime" && part.type.scalar != "date" && part.type.scalar != "duration"
                  : part.type.definition &&
                        (part.type.definition->kind == Kind::Enum || part.type.definition->kind == Kind::Id);
          if (!isPart || part.type.isOptional) throw SchemaError(part.place, "an id cannot have such a part");
        }
        break;
      case Kind::Union:
        definition.fields = Typed(source, declaration.fields, true);
        break;
      case Kind::Record:
        IncludeMixins(source, declaration, definition);
        definition.fields = RecordFields(source, declaration, definition);
        for (Property& field : definition.fields) {
          field.type.isRecursive = field.type.isOptional && field.type.definition == &definition;
        }
        break;
      case Kind::Mixin: {
        IncludeMixins(source, declaration, definition);
        definition.fields = Properties(definition);
        Definition& own = *source.definitions.at(definition.name + "Struct");
        own.comment = "The default record of " + definition.name + '.';
        own.fields = OwnRecordFields(definition, declaration.wire);
        own.includes = {&definition};
        own.allMixins = definition.allMixins;
        own.allMixins.insert(own.allMixins.begin(), &definition);
        break;
      }
      case Kind::Service:
      case Kind::Push:
        for (const Method& method : declaration.methods)
          definition.operations.push_back(Operate(source, declaration, method));
        break;
    }
  }

  Definition* AddOwn(Source& source, Kind kind, const std::string& service, const Method& method,
                     const std::string& name) {
    Definition* own = Add(source, kind, name, method.name.place);
    own->scope = service;
    own->wirePackage += '.' + service;
    return own;
  }

  Operation Operate(Source& source, const Declaration& service, const Method& method) {
    Operation operation{.name = method.name.text, .comment = method.comment};
    const std::string name = Capital(method.name.text);
    operation.arguments = Typed(source, method.arguments);
    if (!method.arguments.empty()) {
      Definition* request = AddOwn(source, Kind::Record, service.name.text, method, "In" + name);
      request->fields = operation.arguments;
      operation.request = request;
    }
    const std::optional<TypeName>& fails = method.fails ? method.fails : service.type;
    operation.canFail = fails && method.result != Method::Result::None;
    if (operation.canFail) operation.failure = Resolve(source, *fails);
    operation.hasResult = method.result != Method::Result::None;
    if (method.result == Method::Result::Type) operation.result = Resolve(source, method.type);
    if (method.result == Method::Result::Union || method.result == Method::Result::Record) {
      const bool isUnion = method.result == Method::Result::Union;
      // Beside a failure of its own kind, the success side says that it is one.
      Definition* result = AddOwn(source, isUnion ? Kind::Union : Kind::Record, service.name.text, method,
                                  "Out" + name + (operation.canFail ? "Success" : ""));
      result->fields = Typed(source, method.fields, isUnion);
      operation.ownResult = result;
      operation.result = {.form = Type::Form::Defined, .definition = result};
    }
    return operation;
  }

  Packages packages;
  std::vector<Source> sources;
  mutable std::vector<const Declaration*> open;  // what is being followed
};

}  // namespace

Packages Resolve(const std::vector<File>& files) { return Resolver().Run(files); }

}  // namespace lumora::backend::schema
