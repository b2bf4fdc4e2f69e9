/*
 * Reads the content folder and writes all pictures and sample sheets made from it. Catalogue loads
 * the palette, then the parts, then the things, and MakeArt goes on to the cast, the people and
 * the wardrobe. Each orders its pictures into a named product, and WriteProducts gets them all at
 * the end.
 */
#include "tools/art/studio.h"

#include <deque>

#include "tools/art/samples.h"

namespace lumora::art {

Catalogue::Catalogue(const std::filesystem::path& content) : library(Source::Read(content / "palette.json").document) {
  for (const auto& file : SourcesIn(content / "art/parts")) library.AddParts(Source::Read(file));
  for (const auto& file : SourcesIn(content / "art/things")) {
    const Source& source = sources.emplace_back(Source::Read(file));
    source.Blame([&] {
      for (const auto& [name, written] : source.document.Members()) {
        // Names have to differ across all files, not just within one.
        if (std::ranges::count(things, name, &Thing::name)) written.Fail("there is a thing \"" + name + "\" already");
        things.emplace_back(name, written, source, library).folder =
            ThingsFolder + file.parent_path().filename().string() + '/';
      }
    });
  }
}

int MakeArt(const std::filesystem::path& content, const std::filesystem::path& out) {
  const std::filesystem::path art = content / "art";
  const Catalogue catalogue(content);
  const Library& library = catalogue.library;
  const std::vector<Thing>& things = catalogue.things;
  Products products;
  Product samples;

  size_t first = 0;
  for (const Source& source : catalogue.sources) {
    const std::filesystem::path set = source.file.parent_path().filename();
    // The catalogue adds one thing for each member, file by file, so a file's things lie side by
    // side: files with 3 and 2 things own 0 to 2 and 3 to 4.
    const auto own = std::span(things).subspan(first, source.document.Members().size());
    first += own.size();
    source.Blame([&] {
      for (const Thing& thing : own) thing.OrderPictures(products[ThingsFolder + set.string()]);
    });
    samples.files[set / source.file.filename()] = SheetOfThings(own).Write();
  }

  // A deque keeps references to its elements valid while more are added at the end.
  std::deque<Source> sources;
  const Cast cast(sources.emplace_back(Source::Read(art / "cast.json")));
  cast.Order(products[Cast::Bundle]);
  std::vector<Person> people;
  for (const auto& file : SourcesIn(art / "people"))
    people.emplace_back(sources.emplace_back(Source::Read(file)), cast, library).Order(products[file.stem()]);

  const Wardrobe wardrobe(sources.emplace_back(Source::Read(art / "wardrobe.json")), cast, library);
  wardrobe.Order(products[Cast::Wardrobe]);

  samples.files["things.json"] = SheetOfThings(things).Write();
  samples.files["people.json"] = SheetOfPeople(people, cast, wardrobe).Write();
  for (const Person& person : people)
    if (person.isDressed) samples.files["wardrobe.json"] = SheetOfWardrobe(person.name, wardrobe).Write();
  samples.files["portraits.json"] = SheetOfPortraits(people, cast).Write();
  // Gathered before the samples join the products, so they do not depend on themselves. Products
  // of things are left out.
  Json needed = Json::List();
  for (const auto& [name, product] : products)
    if (!name.starts_with(ThingsFolder)) needed.Add(name);
  samples.files["index.json"] = Json::Object({{"dependencies", needed}}).Write();
  products["samples"] = std::move(samples);
  return WriteProducts(products, out);
}

}  // namespace lumora::art
