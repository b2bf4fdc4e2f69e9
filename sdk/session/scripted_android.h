/*
 * Answers bridge calls from a table whose keys spell out the chain of calls. An unknown answer is
 * a list that holds its own way as text, so the next call on it can extend that way and look up
 * the longer key.
 */
#pragma once
#include <map>
#include <string>
#include <utility>

#include "engine/device/android_bridge.h"

namespace lumora {

// For tests: knows the answers to some calls, each named by the whole way to it, as in
// "activity.getWindowManager().getDefaultDisplay()". Any other answer is an object.
class ScriptedAndroid : public AndroidBridge {
 public:
  explicit ScriptedAndroid(std::map<std::string, Json> answers) : answers(std::move(answers)) {}

  Json CurrentActivity() override { return Answer("activity"); }
  Json New(std::string_view className, const Arguments& arguments) override {
    return Answer(std::string(className) + Listed(arguments));
  }
  // The class name becomes a Json text, which NameOf leaves as it is.
  Json CallStatic(std::string_view className, std::string_view method, const Arguments& arguments) override {
    return Call(className, method, arguments);
  }
  Json Call(const Json& object, std::string_view method, const Arguments& arguments) override {
    return Field(object, std::string(method) + Listed(arguments));
  }
  Json Field(const Json& object, std::string_view name) override {
    return Answer(NameOf(object) + '.' + std::string(name));
  }

 private:
  // Without an entry for "activity" this gives the list ["activity"], and calling getWindowManager
  // on that looks up "activity.getWindowManager()".
  Json Answer(const std::string& way) const { return answers.contains(way) ? answers.at(way) : Json::List({way}); }
  static std::string NameOf(const Json& value) { return (value.IsList() ? value.Items()[0] : value).Text(); }
  // Keys must be spelt the same way: arguments a and b give "(a, b)", and no arguments give "()".
  static std::string Listed(const Arguments& arguments) {
    std::string text;
    for (const Json& argument : arguments) text += (text.empty() ? "" : ", ") + NameOf(argument);
    return '(' + text + ')';
  }

  const std::map<std::string, Json> answers;
};

}  // namespace lumora
