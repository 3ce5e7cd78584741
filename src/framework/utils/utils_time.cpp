/*
 * Formats timestamps and durations, and compares the current local time with date limits given as
 * text. ConvertByFormat takes its pattern from a table indexed by DateFormat. IsBeforeDate and
 * CheckDate parse their limits and convert them to local time before comparing.
 * ConvertToDisplayTime works on plain milliseconds and needs no clock.
 */
#include "framework/utils/utils_time.h"

#include <array>

#include "base/text/format.h"

namespace rail {

namespace {

// Must keep the order of DateFormat, whose values are the indexes here. A new format has to go in
// the same place in both.
constexpr std::string_view patterns[] = {
    "yyyy/MM/dd HH:mm:ss.ff",
    "yyyy/MM/dd HH:mm:ss",
    "yyyyMMddHHmmss",
    "yyyy-MM-ddTHH:mm:ssZ",
    "yyyy/MM/dd HH:mm",
    "yyyy/MM/dd HH",
    "yyyy/MM/dd",
    "yyyy/MM",
    "MM/dd/yyyy",
    "MM/dd",
    "MM/dd HH:mm:ss.ff",
    "MM/dd HH:mm:ss",
    "MM/dd HH:mm",
    "HH:mm:ss.ff",
    "HH:mm:ss",
    "HH:mm",
    "mm:ss.ff",
    "mm:ss",
    "ss.ff",
    "ss",
};

bool IsGiven(std::string_view date) { return !date.empty() && date != "-"; }

DateTime LocalNow() { return DateTime::UtcNow().ToLocal(); }

}  // namespace

std::string_view UtilsTime::ConvertDateFormat(DateFormat iFormat) {
    const auto index = static_cast<std::size_t>(iFormat);
    // A value outside the table falls back to "yyyy/MM/dd HH:mm". A negative one becomes a huge
    // index in the cast and is caught by the same test.
    return patterns[index < std::size(patterns) ? index : static_cast<std::size_t>(DateFormat::YyyyMmDdHhMm)];
}

std::string UtilsTime::ConvertByFormat(std::int64_t iTimeTicks, DateFormat iFormat, bool iDisplayUtc) {
    // Zero is rejected too, so an unset timestamp doesn't show up as a date in 1970.
    if (iTimeTicks < 1) return "Invalid";
    const DateTime time = DateTime::FromUnix(TimeSpan::Milliseconds(iTimeTicks));
    std::string text;
    AppendText(text, iDisplayUtc ? time : time.ToLocal(), ConvertDateFormat(iFormat));
    return text;
}

bool UtilsTime::IsBeforeDate(std::string_view iStartDate) {
    return IsGiven(iStartDate) && LocalNow() < DateTime::Parse(iStartDate).ToLocal();
}

bool UtilsTime::CheckDate(std::string_view iStartDate, std::string_view iEndDate) {
    const DateTime now = LocalNow();
    // Both limits go through Date() here, whereas IsBeforeDate compares with the parsed time as it
    // is.
    if (IsGiven(iStartDate) && now < DateTime::Parse(iStartDate).ToLocal().Date()) return false;
    return !IsGiven(iEndDate) || now < DateTime::Parse(iEndDate).ToLocal().Date();
}

std::string UtilsTime::ConvertToDisplayTime(std::int64_t iTimeValue, bool iIsShort, int iDepth) {
    struct Part {
        std::int64_t size;
        std::int64_t next;  // the next larger unit, or 0
        std::string_view unit;
    };
    constexpr std::array<Part, 4> parts{{
        {.size = 3'600'000, .next = 0, .unit = "h"},
        {.size = 60'000, .next = 3'600'000, .unit = "m"},
        {.size = 1000, .next = 60'000, .unit = "s"},
        {.size = 1, .next = 1000, .unit = "ms"},
    }};
    // Start with the largest unit that the time reaches. Negative times show all units.
    std::size_t first = 0;
    while (iTimeValue >= 0 && first + 1 < parts.size() && iTimeValue < parts[first].size) ++first;

    // The short form and times below a second show one unit. Otherwise a positive depth sets the
    // number, and a depth of 0 or less asks for all four.
    const std::size_t wanted = iIsShort || first + 1 == parts.size() ? 1
                               : iDepth >= 1                         ? static_cast<std::size_t>(iDepth)
                                                                     : parts.size();
    if (wanted > parts.size()) return "";
    std::string text;
    // The end is capped, as fewer units may remain than were asked for: 5000 ms with a depth of 3
    // give "5s 0ms".
    for (std::size_t i = first; i < std::min(first + wanted, parts.size()); ++i) {
        // Removes what the larger units already cover. For 3723004 ms, the minutes are 3723004 %
        // 3600000 = 123004, divided by 60000, which is 2.
        const std::int64_t rest = parts[i].next == 0 ? iTimeValue : iTimeValue % parts[i].next;
        text += Format("{0}{1}{2}", text.empty() ? "" : " ", rest / parts[i].size, parts[i].unit);
    }
    return text;
}

}  // namespace rail
