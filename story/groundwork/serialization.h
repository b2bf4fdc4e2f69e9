#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/interface.h"
#include "engine/objects/describe.h"

// Records as text, by the fields that they describe. What cannot be read throws; unknown members are passed by.
namespace lumora {

class ISerializationService : public Interface {
 public:
  template <class T>
  std::string Encode(const T& record) const {
    std::string json;
    JsonWriter out(json);
    FieldTypeOf<T>().write(&record, out);
    return Pack(std::move(json));
  }
  template <class T>
  T Decode(const std::string& text) const {
    FieldReader plain;
    return Decode<T>(text, plain);
  }
  template <class T>
  T Decode(const std::string& text, FieldReader& reader) const {  // which finds the assets that it names
    T record{};
    reader.ignoresUnknownKeys = true;
    FieldTypeOf<T>().read(&record, Json::Parse(Unpack(text)), reader);
    return record;
  }

 private:
  virtual std::string Pack(std::string json) const = 0;
  virtual std::string Unpack(const std::string& text) const = 0;
};

// In one line.
class JsonSerializationService final : public ISerializationService {
  std::string Pack(std::string json) const override { return json; }
  std::string Unpack(const std::string& text) const override { return text; }
};

// Compressed, in Base64. Unused in this game.
class BynarySerializationService final : public ISerializationService {
  std::string Pack(std::string json) const override;
  std::string Unpack(const std::string& text) const override;
};

namespace JsonUtil {

// Nulls are always written, a type is named only where it is not the declared one, and records hold no loops.
// Unused in this game.
struct SerializerSettings {
  bool convertsColors = false;  // each of them, by ColorConverter
  static const SerializerSettings StorySerializationSettings;
  std::string Write(const FieldContent& content) const;
};

template <class T>
std::string ToJson(const T& value, const SerializerSettings& settings) {
  return settings.Write(FieldTypeOf<T>().Open(&value));
}
template <class T>
std::string ToJson(const T& value) {
  return JsonSerializationService().Encode(value);
}
template <class T>
T FromJson(const std::string& json, const SerializerSettings& = {}) {  // a colour is read in either form
  return JsonSerializationService().Decode<T>(json);
}

}  // namespace JsonUtil

struct Pixel;
// For Fields::Converted(): a colour as {"$type", "r", "g", "b", "a"}, that of a pixel from 0 to 255. Unused in this
// game.
struct ColorConverter {
  static void Read(Color& color, const Json& json, FieldReader& reader);
  static void Read(Pixel& pixel, const Json& json, FieldReader& reader);
  static void Write(const Color& color, JsonWriter& out);
  static void Write(const Pixel& pixel, JsonWriter& out);
};

// The assets that belong to a model. Unused in this game.
struct SerializableJsonEngineObject {
  std::string ModelID;
  std::vector<std::shared_ptr<Asset>> EngineObjects;
  void Describe(Fields& fields);
};

}  // namespace lumora
