#pragma once
namespace lumora {

// How many handlers all events hold together, ended ones that wait to be dropped included. For tests: those that a long
// session piles up are seen nowhere else.
long HeldHandlers();

}  // namespace lumora
