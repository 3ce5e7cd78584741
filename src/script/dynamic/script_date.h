#pragma once

#include "base/time/date_time.h"
#include "base/value/value.h"

namespace rail::as3r {

// The scripts' date, with floating-point fields. Months count from 0 and weekdays from Sunday. A constructor sets only
// the fields it is given; the UTC fields and the offset are never set.
class Date : public Object {
public:
    Date() = default;
    // If the month is 0 (January), this sets only `time`.
    explicit Date(const Value& yearOrTimevalue, float givenMonth = 0, float givenDate = 1, float hour = 0,
                  float minute = 0, float second = 0, float millisecond = 0);
    explicit Date(const DateTime& dt);  // without time zone conversion

    double fullYear = 0, month = 0, date = 0, day = 0;
    double hours = 0, minutes = 0, seconds = 0, milliseconds = 0;
    double time = 0;  // milliseconds since 1970
    double fullYearUTC = 0, monthUTC = 0, dateUTC = 0, dayUTC = 0;
    double hoursUTC = 0, minutesUTC = 0, secondsUTC = 0, millisecondsUTC = 0;
    double timezoneOffset = 0;
};

}  // namespace rail::as3r
