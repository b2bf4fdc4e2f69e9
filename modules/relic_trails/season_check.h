#pragma once

namespace lumora {

class Container;
class QVConfigGroup;
struct QVGameEvent;

// Refuses a season that could not be shown, or whose prizes nobody could get. Throws a text that names the place.
void CheckSeason(Container& module, const QVConfigGroup& season);
void CheckSeasonOfEvent(Container& module, const QVGameEvent& season, const QVGameEvent* published);

}  // namespace lumora
