/*
 * Parses dates and times, and prints both them and time spans. Parse moves a DateReader through
 * the text and fills DateFields in a fixed order, date, time and then UTC offset, starting from
 * today's local date. The reading functions don't report errors: a number missing from the date or
 * time becomes -1, and text that doesn't fit stays unread. Parse detects both at the end, the
 * first through the exception of DateTime's constructor.
 */
#include <charconv>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/time/date_time.h"

namespace rail {

namespace {

constexpr int fractionDigits = 7;

// A cursor for parsing dates.
class DateReader {
public:
    explicit DateReader(std::string_view text) : _text(text) {}

    bool IsAtEnd() const { return _text.empty(); }
    bool Take(std::string_view oneOf) {
        if (_text.empty() || oneOf.find(_text.front()) == std::string_view::npos) return false;
        _text.remove_prefix(1);
        return true;
    }
    void SkipBlanks() {
        while (Take(" \t")) {
        }
    }
    int CountDigits() const {
        const std::size_t other = _text.find_first_not_of("0123456789");
        return static_cast<int>(std::min(other, _text.size()));
    }
    // Returns -1 if there is no digit.
    int TakeNumber(int maxDigits) {
        int number = -1;
        const int digits = std::min(CountDigits(), maxDigits);
        // Without digits from_chars leaves the number at -1. Callers ask for at most seven digits,
        // so an int can't overflow.
        std::from_chars(_text.data(), _text.data() + digits, number);
        _text.remove_prefix(digits);
        return number;
    }
    // True for "9:30", where the leading digits are an hour and there is no date to read.
    bool IsTime() const { return _text.substr(CountDigits()).starts_with(':'); }

private:
    std::string_view _text;
};

void ReadCompact(DateReader& reader, DateFields& fields) {
    // Braced initializers are evaluated from left to right, which these calls rely on.
    // "202401311230" gives 2024, 1 and 31, then 12 and 30 in the loop, and the second keeps its
    // initial value.
    fields = {.year = reader.TakeNumber(4), .month = reader.TakeNumber(2), .day = reader.TakeNumber(2)};
    for (int* field : {&fields.hour, &fields.minute, &fields.second}) {
        if (reader.CountDigits() > 0) *field = reader.TakeNumber(2);
    }
}

// Two or three numbers; the one with more than two digits is the year.
void ReadDate(DateReader& reader, DateFields& fields) {
    int numbers[3] = {}, count = 0, year = -1;
    do {
        // Has to look before TakeNumber consumes the digits. `year` is an index into `numbers`,
        // not a year.
        if (reader.CountDigits() > 2) year = count;
        numbers[count++] = reader.TakeNumber(4);
    } while (count < 3 && reader.Take("/-."));

    const auto [a, b, c] = numbers;
    // The position of the year decides the order: "3/14" is month and day in the current year,
    // "2024/3" and "3/2024" are a year and a month, "2024-03-14" is year first and "3/14/2024"
    // month first. A single number, or three without a long one at either end, is rejected.
    if (count == 2 && year == -1) {
        fields = {.year = fields.year, .month = a, .day = b};
    } else if (count == 2) {
        fields = {.year = numbers[year], .month = numbers[1 - year]};
    } else if (count == 3 && year == 0) {
        fields = {.year = a, .month = b, .day = c};
    } else if (count == 3 && year == 2) {
        fields = {.year = c, .month = a, .day = b};
    } else {
        fields.month = -1;  // marks it invalid
    }
}

void ReadTime(DateReader& reader, DateFields& fields) {
    fields.hour = reader.TakeNumber(2);
    if (reader.Take(":")) fields.minute = reader.TakeNumber(2);
    if (reader.Take(":")) fields.second = reader.TakeNumber(2);
    if (!reader.Take(".")) return;
    // Counted before reading, to scale the fraction to ticks: ".25" reads as 25 with two digits,
    // and five factors of 10 make it 2500000. Digits beyond the seventh stay unread, so Parse
    // fails.
    const int digits = std::min(reader.CountDigits(), fractionDigits);
    fields.ticks = reader.TakeNumber(fractionDigits);
    for (int i = digits; i < fractionDigits; ++i) fields.ticks *= 10;
}

// Parses a UTC offset: "Z" or "+08:00".
std::optional<TimeSpan> ReadUtcOffset(DateReader& reader) {
    if (reader.Take("Z")) return TimeSpan();
    const bool isNegative = reader.Take("-");
    if (!isNegative && !reader.Take("+")) return std::nullopt;
    int minutes = 60 * reader.TakeNumber(2);
    if (reader.Take(":")) minutes += reader.TakeNumber(2);
    // The sign is applied to the sum so that it covers the minutes too: "-05:30" is -330.
    return TimeSpan::Minutes(isNegative ? -minutes : minutes);
}

void AppendPadded(std::string& out, int number, std::size_t digits) {
    const std::string text = std::to_string(number);
    // Pads but doesn't shorten, so "yy" prints 2024 in full.
    if (text.size() < digits) out.append(digits - text.size(), '0');
    out += text;
}

}  // namespace

DateTime DateTime::Parse(std::string_view text) {
    const DateFields today = UtcNow().ToLocal().Fields();
    DateFields fields{.year = today.year, .month = today.month, .day = today.day};

    DateReader reader(text);
    reader.SkipBlanks();
    // A date with separators has at most four digits in a row, so a run this long is the compact
    // form.
    if (reader.CountDigits() >= 8 && reader.CountDigits() % 2 == 0) {
        ReadCompact(reader, fields);
    } else {
        if (!reader.IsTime()) ReadDate(reader, fields);
        if (!reader.Take("T")) reader.SkipBlanks();
        if (reader.CountDigits() > 0) ReadTime(reader, fields);
    }

    const std::optional<TimeSpan> lead = ReadUtcOffset(reader);
    reader.SkipBlanks();
    try {
        // The offset says how far the written time is ahead of UTC, so it is subtracted:
        // 08:00+08:00 is 00:00 UTC.
        if (reader.IsAtEnd()) return lead ? DateTime(fields, TimeZone::Utc) - *lead : DateTime(fields);
    } catch (const OutOfRangeException&) {
        // Well-formed, but the date or time doesn't exist.
    }
    throw FormatException("\"" + std::string(text) + "\" is not a date or time");
}

void AppendText(std::string& out, TimeSpan span, std::string_view) {
    // Negated as unsigned because the lowest int64 has no positive counterpart in int64.
    const std::uint64_t ticks = span.ticks < 0 ? -static_cast<std::uint64_t>(span.ticks) : span.ticks;
    if (span.ticks < 0) out += '-';
    // Days appear only when there are any: "1.02:03:04" is a day and two hours, three minutes and
    // four seconds, while 90 seconds below zero is "-00:01:30".
    if (ticks >= TimeSpan::perDay) out += Format("{0}.", ticks / TimeSpan::perDay);
    out += Format("{0:D2}:{1:D2}:{2:D2}", ticks / TimeSpan::perHour % 24, ticks / TimeSpan::perMinute % 60,
                  ticks / TimeSpan::perSecond % 60);
    if (const std::uint64_t fraction = ticks % TimeSpan::perSecond; fraction != 0) out += Format(".{0:D7}", fraction);
}

void AppendText(std::string& out, const DateTime& time, std::string_view pattern) {
    if (pattern.empty()) pattern = "yyyy/MM/dd HH:mm:ss";
    const DateFields fields = time.Fields();
    while (!pattern.empty()) {
        const char letter = pattern.front();
        // A run of the same letter is one field, and its length is the minimum width. There is no
        // quoting, so a pattern can't contain the field letters as literal text.
        const std::size_t run = std::min(pattern.find_first_not_of(letter), pattern.size());
        pattern.remove_prefix(run);
        switch (letter) {
            case 'y': AppendPadded(out, fields.year, run); break;
            case 'M': AppendPadded(out, fields.month, run); break;
            case 'd': AppendPadded(out, fields.day, run); break;
            case 'H': AppendPadded(out, fields.hour, run); break;
            case 'm': AppendPadded(out, fields.minute, run); break;
            case 's': AppendPadded(out, fields.second, run); break;
            case 'f': {
                std::string fraction;
                AppendPadded(fraction, fields.ticks, fractionDigits);
                // Cuts off digits without rounding: 2500000 ticks print as "250" for "fff". A run
                // longer than seven still gives seven digits.
                out += fraction.substr(0, run);
                break;
            }
            default: out.append(run, letter);
        }
    }
}

}  // namespace rail
