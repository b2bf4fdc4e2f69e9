#include "tools/art/studio.h"

#include <deque>

#include "tools/art/samples.h"

namespace lumora::art {

int MakeArt(const std::filesystem::path& content, const std::filesystem::path& out) {
  const std::filesystem::path art = content / "art";
  Library library(Source::Read(content / "palette.json").document);
  for (const auto& file : SourcesIn(art / "parts")) library.AddParts(Source::Read(file));
  std::deque<Source> sources;
  Products products;
  Product samples;

  std::vector<Thing> things;
  for (const auto& file : SourcesIn(art / "things")) {
    const Source& source = sources.emplace_back(Source::Read(file));
    const size_t first = things.size();
    source.Blame([&] {
      for (const auto& [name, written] : source.document.Members()) {
        if (std::ranges::count(things, name, &Thing::name)) written.Fail("there is a thing \"" + name + "\" already");
        things.emplace_back(name, written, source, library).OrderPictures(products[file.parent_path().filename()]);
      }
    });
    samples.files[file.parent_path().filename() / file.filename()] =
        SheetOfThings(std::span(things).subspan(first)).Write();
  }

  const Cast cast(sources.emplace_back(Source::Read(art / "cast.json")));
  cast.Order(products[Cast::Bundle]);
  std::vector<Person> people;
  for (const auto& file : SourcesIn(art / "people"))
    people.emplace_back(sources.emplace_back(Source::Read(file)), cast, library).Order(products[file.stem()]);

  samples.files["things.json"] = SheetOfThings(things).Write();
  samples.files["people.json"] = SheetOfPeople(people, cast).Write();
  samples.files["portraits.json"] = SheetOfPortraits(people, cast).Write();
  for (const auto& file : SourcesIn(art / "samples"))
    samples.files[file.filename()] = SamplePlace(Source::Read(file), things, cast).Write();
  Json needed = Json::List();
  for (const auto& [name, product] : products) needed.Add(name);
  samples.files["index.json"] = Json::Object({{"dependencies", needed}}).Write();
  products["samples"] = std::move(samples);
  return WriteProducts(products, out);
}

}  // namespace lumora::art
