#pragma once
#include <concepts>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

namespace lumora {

// Something is wrong with a JSON text: what() begins with "line 3, column 14: ".
class JsonError : public std::runtime_error {
 public:
  JsonError(int line, int column, const std::string& reason);
  int line, column;  // both count from 1; 0 for a value that was not read from a text
  std::string reason;
};

// A key with its value, Json::Member. A template, because it holds a Json that is still being declared.
template <class Json>
struct JsonMember {
  std::string key;
  Json value;
  bool operator==(const JsonMember&) const = default;
};

// One JSON value with everything below it. Keys keep their order and numbers the way they were written ("1.0" stays
// "1.0"). Values remember the line and column they were read from, and every reading below throws a JsonError that
// names this place and what was expected there.
class Json {
 public:
  enum class Kind : uint8_t { Null, Bool, Number, Text, List, Object };
  using Member = JsonMember<Json>;

  Json();
  Json(std::nullptr_t) : Json() {}
  template <std::same_as<bool> T>
  Json(T value) : Json() {
    SetBool(value);
  }
  template <std::integral T>
  requires(!std::same_as<T, bool>) Json(T value) : Json() {
    SetWhole(std::conditional_t<std::is_signed_v<T>, int64_t, uint64_t>(value));
  }
  Json(double value);
  Json(std::string text);
  Json(std::string_view text);
  Json(const char* text);
  Json(const Json& other);
  Json(Json&& other) noexcept;
  Json& operator=(const Json& other);
  Json& operator=(Json&& other) noexcept;
  ~Json();

  static Json List(std::vector<Json> items = {});
  static Json Object(std::vector<Member> members = {});
  // Of two members with one name the later value holds.
  static Json Parse(std::string_view text);

  // The text form, in one line or with two blanks for each level.
  std::string Write(bool pretty = false) const;

  Kind GetKind() const { return static_cast<Kind>(value.index()); }
  bool IsNull() const { return GetKind() == Kind::Null; }
  bool IsBool() const { return GetKind() == Kind::Bool; }
  bool IsNumber() const { return GetKind() == Kind::Number; }
  bool IsText() const { return GetKind() == Kind::Text; }
  bool IsList() const { return GetKind() == Kind::List; }
  bool IsObject() const { return GetKind() == Kind::Object; }

  bool Bool() const;
  int Int() const;
  int64_t Int64() const;
  double Double() const;
  float Float() const { return static_cast<float>(Double()); }
  const std::string& Text() const;
  const std::string& Number() const;  // as written

  std::vector<Json>& Items();
  const std::vector<Json>& Items() const;
  std::vector<Member>& Members();
  const std::vector<Member>& Members() const;

  // The value under a key: required, or null when there is none.
  const Json& At(std::string_view key) const;
  const Json* Find(std::string_view key) const;
  Json* Find(std::string_view key);
  // Makes the member when it is missing, and an object of a null.
  Json& operator[](std::string_view key);
  bool Remove(std::string_view key);
  void Add(Json item);  // to a list; makes a list of a null

  int Line() const { return line; }
  int Column() const { return column; }
  void PlaceAt(const Json& source) { line = source.line, column = source.column; }  // for what is made of it
  // An error at this value's place, for readers that know better what was expected.
  [[noreturn]] void Fail(const std::string& reason) const;

  bool operator==(const Json& other) const;  // of order, kinds and numbers as written; not of places

 private:
  friend class JsonReader;
  struct NumberText {
    std::string text;
    bool operator==(const NumberText&) const = default;
  };
  void SetBool(bool truth);
  void SetWhole(int64_t number);
  void SetWhole(uint64_t number);

  std::variant<std::monostate, bool, NumberText, std::string, std::vector<Json>, std::vector<Member>> value;
  int line = 0, column = 0;
};

// Writes JSON text piece by piece. Commas, colons and line breaks come by themselves.
class JsonWriter {
 public:
  explicit JsonWriter(std::string& out, bool pretty = false) : out(out), pretty(pretty) {}

  // For those who write an object with its fields.
  bool leavesOutNulls = false;  // of an object's fields
  bool namesTypes = false;      // objects begin with "$type"; lists are objects too, with their items under "$values"

  void BeginObject() { Open('{'); }
  void EndObject() { Close('}'); }
  void BeginList() { Open('['); }
  void EndList() { Close(']'); }
  void Key(std::string_view key);
  void Null() { Raw("null"); }
  void Bool(bool value) { Raw(value ? "true" : "false"); }
  void Int(int64_t value);
  void Double(double value);  // the shortest text that reads back the same, with ".0" for a whole number
  void Text(std::string_view text);
  void Raw(std::string_view json);  // one value that is JSON already
  void Value(const Json& value);

 private:
  void Open(char bracket);
  void Close(char bracket);
  void Separate();
  void Indent();

  std::string& out;
  bool pretty;
  bool first = true;  // nothing stands in this list or object yet
  bool afterKey = false;
  int depth = 0;
};

}  // namespace lumora
