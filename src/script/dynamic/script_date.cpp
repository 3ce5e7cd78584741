/*
 * Fills the script date from either separate numbers or a native date, without keeping the two
 * forms in step: `time` isn't computed from the separate fields, and later changes to a field
 * don't reach it.
 */
#include "script/dynamic/script_date.h"

#include "script/dynamic/wide_cast.h"

namespace rail::as3r {

Date::Date(const Value& yearOrTimevalue, float givenMonth, float givenDate, float hour, float minute, float second,
           float millisecond) {
    const double first = WideCast::ToDouble(yearOrTimevalue);
    if (givenMonth == 0) {
        time = first;
        return;
    }
    fullYear = first;
    month = givenMonth;
    date = givenDate;
    hours = hour;
    minutes = minute;
    seconds = second;
    milliseconds = millisecond;
}

Date::Date(const DateTime& dt) : day(dt.DayOfWeek()) {
    const DateFields fields = dt.Fields();
    fullYear = fields.year;
    month = fields.month - 1;
    date = fields.day;
    hours = fields.hour;
    minutes = fields.minute;
    seconds = fields.second;
    milliseconds = static_cast<double>(TimeSpan{fields.ticks}.InMilliseconds());
    // For midnight on 2 January 1970, `month` is 0, `date` is 2 and `time` is 86400000. Earlier
    // dates than the epoch give a negative `time`.
    const DateTime epoch({.year = 1970, .month = 1, .day = 1});
    time = static_cast<double>((dt - epoch).InMilliseconds());
}

}  // namespace rail::as3r
