// Text forms of single values, without quotes. For the codec's own use.
#pragma once

#include <string>
#include <string_view>

#include "backend/wire/type.h"

namespace lumora::backend::wire {

inline constexpr size_t MaxScalarLength = 40;

// Write to a place with at least MaxScalarLength characters and return the end.
char* PutGuid(char* out, const Guid& guid);
char* PutDateTime(char* out, const DateTime& time);  // 2024-03-05T14:07:09.123Z, or with an offset when it is not UTC
char* PutDate(char* out, const Date& date);
char* PutDuration(char* out, TimeSpan duration);  // 36:00:00.000
char* PutDouble(char* out, double value);         // 1.0, not 1
char* PutFloat(char* out, float value);

Guid ReadGuid(std::string_view text);
DateTime ReadDateTime(std::string_view text);     // in local time, as the wire's texts all read
DateTime ReadAnyDateTime(std::string_view text);  // any common ISO 8601 form; also in local time unless it ends in Z
Date ReadDate(std::string_view text);             // also the day of a date-time, as its own clock tells it
TimeSpan ReadDuration(std::string_view text);

}  // namespace lumora::backend::wire
