#pragma once
#include "tools/art/people/wardrobe.h"
#include "tools/art/thing.h"

// Templates to look at with tools/show. Each has its own camera.
namespace lumora::art {

Json SheetOfThings(std::span<const Thing> things);  // with all their looks; of floors a patch
Json SheetOfPeople(std::span<const Person> people, const Cast& cast, const Wardrobe& wardrobe);
// A row for each hair and each of the clothes of the player's figure, in all colours.
Json SheetOfWardrobe(const std::string& person, const Wardrobe& wardrobe);
Json SheetOfPortraits(std::span<const Person> people, const Cast& cast);

}  // namespace lumora::art
