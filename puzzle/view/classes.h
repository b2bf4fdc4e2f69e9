#pragma once

namespace lumora {

class ClassTable;

// Every view of the board that scenes and templates name.
void AddBoardViewClasses(ClassTable& classes);

}  // namespace lumora
