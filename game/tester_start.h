#pragma once

namespace lumora {

struct CommandLine;

// What testers ask for before the game starts, once the device is filled: a snapshot saved or brought back, and the tap
// on a notification. A snapshot holds the game's whole state: QVSnapshot, and what else belongs to it on the device and
// at the server within the program. Throws a text for the user when it cannot be done.
void PrepareForTesters(const CommandLine& options);

void ListNotifications();  // those that are shown, with the numbers by which they are tapped

}  // namespace lumora
