#include <algorithm>

#include "backend/generator/lexer.h"
#include "backend/generator/schema.h"

namespace lumora::backend::schema {
namespace {

class Parser {
 public:
  explicit Parser(std::vector<Token> tokens) : tokens(std::move(tokens)) {}

  File Parse() {
    File file;
    file.comment = Next().comment;
    Expect("package");
    file.package = Word("the package's name");
    while (Take("use")) file.uses.push_back(Word("a package's name"));
    while (!Next().text.empty()) Declare(file.declarations);
    return file;
  }

 private:
  const Token& Next(size_t ahead = 0) const { return tokens[std::min(position + ahead, tokens.size() - 1)]; }
  bool Is(std::string_view text) const { return Next().text == text; }
  bool Take(std::string_view text) {
    if (!Is(text)) return false;
    ++position;
    return true;
  }
  [[noreturn]] void Fail(const std::string& expected) const {
    throw SchemaError(Next().place, "expected " + expected + ", found " +
                                        (Next().text.empty() ? "the end of the file" : "\"" + Next().text + "\""));
  }
  void Expect(std::string_view text) {
    if (!Take(text)) Fail("\"" + std::string(text) + "\"");
  }
  Name Word(const std::string& expected) {
    const char c = Next().text.empty() ? ' ' : Next().text[0];
    if (!std::isalpha(static_cast<unsigned char>(c)) && c != '_') Fail(expected);
    const Token& token = tokens[position++];
    return {token.text, token.place};
  }
  std::vector<Name> Words(const std::string& expected) {
    std::vector<Name> words;
    do words.push_back(Word(expected));
    while (Take(","));
    return words;
  }

  // What is said above a line and at its end, from this token up to the current one.
  std::string CommentSince(size_t first) const {
    std::string comment;
    for (size_t i = first; i < position; ++i) {
      if (tokens[i].comment.empty()) continue;
      if (!comment.empty()) comment += '\n';
      comment += tokens[i].comment;
    }
    return comment;
  }

  TypeName Type() {
    TypeName type;
    if (Take("[")) {
      type.form = TypeName::Form::List;
      type.of.push_back(Type());
      if (Take(":")) {
        type.form = TypeName::Form::Map;
        type.of.push_back(Type());
      }
      Expect("]");
    } else {
      type.name = Word("a type");
    }
    type.isOptional = Take("?");
    return type;
  }

  // "key: type" or a key alone, up to the closing sign. A mixin's "wire" line goes to `wire`.
  std::vector<Field> Fields(std::string_view end, std::vector<Name>* wire = nullptr) {
    std::vector<Field> fields;
    while (!Take(end)) {
      const size_t first = position;
      if (wire && Is("wire") && !Next(1).isFirst &&
          std::string_view(":,}").find(Next(1).text) == std::string_view::npos) {
        ++position;
        *wire = Words("a key");
        continue;
      }
      Field field{Word("a key or \"" + std::string(end) + "\""), std::nullopt, ""};
      if (Take(":")) field.type = Type();
      Take(",");
      field.comment = CommentSince(first);
      fields.push_back(std::move(field));
    }
    return fields;
  }

  // A | B | key: C. One type alone is the result itself.
  void Result(Method& method) {
    if (Take("{")) {
      method.result = Method::Result::Record;
      method.fields = Fields("}");
      return;
    }
    method.result = Method::Result::Type;
    method.type = Type();
    if (!Is("|") && !Is(":")) return;
    method.result = Method::Result::Union;
    Field branch{method.type.name, std::nullopt, ""};
    while (true) {
      if (Take(":")) branch.type = Type();
      method.fields.push_back(branch);
      if (!Take("|")) return;
      branch = {Word("a type"), std::nullopt, ""};
    }
  }

  std::vector<Method> Methods() {
    std::vector<Method> methods;
    while (!Take("}")) {
      const size_t first = position;
      Method method;
      method.name = Word("a method or \"}\"");
      Expect("(");
      method.arguments = Fields(")");
      if (Take("->")) Result(method);
      if (Take("fails")) method.fails = Type();
      Take(",");
      method.comment = CommentSince(first);
      methods.push_back(std::move(method));
    }
    return methods;
  }

  void Declare(std::vector<Declaration>& declarations) {
    using Kind = Declaration::Kind;
    static constexpr std::pair<std::string_view, Kind> Kinds[] = {
        {"alias", Kind::Alias}, {"enum", Kind::Enum},   {"id", Kind::Id},           {"record", Kind::Record},
        {"mixin", Kind::Mixin}, {"union", Kind::Union}, {"service", Kind::Service}, {"push", Kind::Push}};
    const auto kind = std::ranges::find(Kinds, Next().text, &std::pair<std::string_view, Kind>::first);
    if (kind == std::end(Kinds)) Fail("a declaration (alias, enum, id, record, mixin, union, service or push)");
    const size_t first = position++;
    Declaration declaration{.kind = kind->second, .name = {}, .comment = tokens[first].comment};

    std::vector<Name> names = {Word("a name")};
    const bool isRecord = declaration.kind == Kind::Record;
    while (isRecord && Take(",")) names.push_back(Word("a name"));

    switch (declaration.kind) {
      case Kind::Alias:
        Expect("=");
        declaration.type = Type();
        break;
      case Kind::Service:
      case Kind::Push:
        if (Take("fails")) declaration.type = Type();
        Expect("{");
        declaration.methods = Methods();
        break;
      case Kind::Record:
      case Kind::Mixin:
        if (Take(":")) declaration.includes = Words("a mixin");
        if (Take("like")) declaration.like = Words("a mixin or a record");
        declaration.hasBody = Take("{");
        if (declaration.hasBody) declaration.fields = Fields("}", isRecord ? nullptr : &declaration.wire);
        break;
      default:
        Expect("{");
        declaration.fields = Fields("}");
    }
    const Token& last = tokens[position - 1];
    if (last.place.line == tokens[first].place.line && !last.comment.empty()) {
      declaration.comment += (declaration.comment.empty() ? "" : "\n") + last.comment;
    }
    for (Name& name : names) {
      declaration.name = std::move(name);
      declarations.push_back(declaration);
    }
  }

  std::vector<Token> tokens;
  size_t position = 0;
};

}  // namespace

File Parse(std::string_view text, const std::string& fileName) { return Parser(Tokens(text, fileName)).Parse(); }

}  // namespace lumora::backend::schema
