#include "story/groundwork/serialization.h"

#include <stdexcept>

#include "base/text.h"
#include "base/zip.h"
#include "engine/draw/texture.h"

namespace lumora {

std::string BynarySerializationService::Pack(std::string json) const {
  return ToBase64(WriteZip({{"record", std::move(json)}}));
}

std::string BynarySerializationService::Unpack(const std::string& text) const {
  std::string bytes, error;
  if (!FromBase64(text, bytes)) throw std::runtime_error("The record is not Base64");
  if (const auto archive = ZipReader::FromBytes(std::move(bytes), error))
    if (auto json = archive->Read("record")) return std::move(*json);
  throw std::runtime_error("The record is damaged");
}

template <class T>
static void WriteChannels(const T& color, JsonWriter& out) {
  out.Value(Json::Object({{"$type", TypeName<T>()}, {"r", color.r}, {"g", color.g}, {"b", color.b}, {"a", color.a}}));
}

void ColorConverter::Write(const Color& color, JsonWriter& out) { WriteChannels(color, out); }
void ColorConverter::Write(const Pixel& pixel, JsonWriter& out) { WriteChannels(pixel, out); }

void ColorConverter::Read(Color& color, const Json& json, FieldReader& reader) {
  FieldTraits<Color>::Read(color, json, reader);
}

void ColorConverter::Read(Pixel& pixel, const Json& json, FieldReader& reader) {
  for (const auto& [name, channel] : {std::pair{"r", &pixel.r}, {"g", &pixel.g}, {"b", &pixel.b}, {"a", &pixel.a}})
    FieldTraits<uint8_t>::Read(*channel, json.At(name), reader);
}

const JsonUtil::SerializerSettings JsonUtil::SerializerSettings::StorySerializationSettings{.convertsColors = true};

static void WriteContent(const FieldContent& content, bool convertsColors, JsonWriter& out) {
  switch (content.shape) {
    case FieldContent::Null:
      return out.Null();
    case FieldContent::Value:
      if (convertsColors && content.type == &FieldTypeOf<Color>())
        return ColorConverter::Write(content.As<Color>(), out);
      return content.type->write(content.address, out);
    case FieldContent::List:
      out.BeginList();
      for (size_t i = 0; i < content.size; ++i) WriteContent(content.At(i).second, convertsColors, out);
      return out.EndList();
    case FieldContent::Map:
      out.BeginObject();
      for (size_t i = 0; i < content.size; ++i) {
        out.Key(content.At(i).first);
        WriteContent(content.At(i).second, convertsColors, out);
      }
      return out.EndObject();
    case FieldContent::Object:
      out.BeginObject();
      if (!content.typeName.empty()) {
        out.Key("$type");
        out.Text(content.typeName);
      }
      for (const Layout::Field& field : content.layout->fields) {
        out.Key(field.name);
        WriteContent(field.type->Open(field.In(content.address)), convertsColors, out);
      }
      return out.EndObject();
  }
}

std::string JsonUtil::SerializerSettings::Write(const FieldContent& content) const {
  std::string json;
  JsonWriter out(json);
  WriteContent(content, convertsColors, out);
  return json;
}

// Every asset fits here.
template <>
void FieldTraits<std::shared_ptr<Asset>>::Read(std::shared_ptr<Asset>& field, const Json& json, FieldReader& reader) {
  field = json.IsNull() ? nullptr
                        : reader.FindAsset(
                              json, [](Asset&) { return true; }, TypeName<Asset>());
}

void SerializableJsonEngineObject::Describe(Fields& fields) {
  fields("ModelID", ModelID);
  fields("EngineObjects", EngineObjects);
}

}  // namespace lumora
