#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "backend/generator/output.h"

namespace lumora::backend::schema {
namespace {

const std::filesystem::path Golden = "backend/generator/golden";

std::string ReadFile(const std::filesystem::path& path) {
  std::ostringstream text;
  text << std::ifstream(path, std::ios::binary).rdbuf();
  return text.str();
}

Packages GoldenPackages() {
  std::vector<File> files;
  for (const char* name : {"money", "services.everything", "shop"}) {
    const std::string file = std::string("net.korvo.") + name + ".schema";
    files.push_back(Parse(ReadFile(Golden / file), file));
  }
  return Resolve(files);
}

// A change of the generator shows as a difference of these files. To accept it, run the test with UPDATE_GOLDEN=1.
void ExpectGolden(const std::string& text, const std::string& name) {
  const std::filesystem::path path = Golden / (name + ".golden");
  if (std::getenv("UPDATE_GOLDEN")) std::ofstream(path, std::ios::binary) << text;
  EXPECT_EQ(text, ReadFile(path)) << "in " << path;
}

TEST(Generator, WritesWhatTheGoldenFilesShow) {
  const Packages packages = GoldenPackages();
  const Package& everything = *packages[1];
  ExpectGolden(PackageHeader(everything), "everything.h");
  ExpectGolden(PackageSource(everything), "everything.cpp");
  ExpectGolden(PackageServerHeader(everything), "everything_server.h");
  ExpectGolden(PackageServerSource(everything), "everything_server.cpp");
  ExpectGolden(MixinsSource(packages), "mixins.cpp");
  ExpectGolden(List(packages), "list.jsonl");
}

// The error of a schema that consists of this text below its first line, and a package "used" beside it.
std::string ErrorOf(const std::string& text) {
  try {
    const Packages packages =
        Resolve({Parse("package net.korvo.used record Thing enum Twice { A }", "used.schema"),
                 Parse("package net.korvo.also enum Twice { A }", "also.schema"),
                 Parse("package net.korvo.own use net.korvo.used use net.korvo.also\n" + text, "own.schema")});
    PackageHeader(*packages.back());
  } catch (const std::exception& error) {
    return error.what();
  }
  return "";
}

std::string RecordOf(int keys) {
  std::string text;
  for (int i = 0; i < keys; ++i) text += (i == 0 ? "record A { k" : ", k") + std::to_string(i) + ": text";
  return text + " }";
}

TEST(Generator, NamesThePlaceOfAMistake) {
  const std::pair<std::string, const char*> cases[] = {
      {"record A { b: int32 }", ""},
      {"record A { b int32 }", "own.schema:2:12: \"b\" has no type, and no mixin of A has it"},
      {"record A { b: }", "own.schema:2:15: expected a type, found \"}\""},
      {"record A { b: int32", "own.schema:2:20: expected a key or \"}\", found the end of the file"},
      {"record A { b: int33 }", "own.schema:2:15: unknown type int33"},
      {"record A { b: int32 }\n  record A", "own.schema:3:10: A is declared twice"},
      {"record A { b: int32, b: text }", "own.schema:2:22: \"b\" stands here twice"},
      {"record A { b: A }", "own.schema:2:8: A contains itself"},
      {"record A { b: A? }", ""},
      {"record A { b: [A] }", ""},
      {RecordOf(64), ""},
      {RecordOf(65), "own.schema:2:8: A has more than 64 keys"},
      {"alias A = [B]\nalias B = A?", "own.schema:3:7: B leads to itself\nown.schema:2:7: A leads to itself"},
      {"record A : Thing", "own.schema:2:12: Thing is not a mixin"},
      {"record A { b: Twice }", "own.schema:2:15: Twice is ambiguous: net.korvo.used and net.korvo.also both have it"},
      {"record A { b: also.Twice }", ""},
      {"enum Twice { B } record A { b: Twice }", ""},
      {"mixin M { b: int32 } record A : M { c: int32 }", "own.schema:2:29: A lacks \"b\" of its mixin M"},
      {"mixin M { b: int32 } record A : M { b: text }", "own.schema:2:37: \"b\" has another type in the mixin M"},
      {"mixin M { b: int32, c: text, wire c }", "own.schema:2:35: the wire order lacks \"b\""},
      {"mixin M : M { }", "own.schema:2:7: M includes itself"},
      {"id A { b: datetime }", "own.schema:2:8: an id cannot have such a part"},
      {"struct A {}",
       "own.schema:2:1: expected a declaration (alias, enum, id, record, mixin, union, service or push), found "
       "\"struct\""},
      {"record A $", "own.schema:2:10: unexpected '$'"},
      {"record A { b: B }\nrecord C { d: D }", "own.schema:2:15: unknown type B\nown.schema:3:15: unknown type D"},
  };
  for (const auto& [text, error] : cases) EXPECT_EQ(ErrorOf(text), error) << text;
}

}  // namespace
}  // namespace lumora::backend::schema
