/*
 * Implements the string methods for scripts on UTF-8 text, while their positions count UTF-16
 * units. An incoming position usually goes through OffsetOf, which checks its range and turns it
 * into a byte offset; the search then runs on bytes, and PositionOf turns the result back into
 * units. Methods that take a pattern try FindRegex first and leave the work to a RegexHandler if
 * there is one; PatternText is for plain strings. No state is kept between calls.
 */
#include "script/library/extern_string.h"

#include <unicode/uchar.h>

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/number_text.h"
#include "base/text/utf16.h"
#include "base/value/conversion.h"
#include "script/containers/seq.h"
#include "script/dynamic/sparse_array.h"
#include "script/library/regex_handler.h"

namespace rail::as3r {

namespace {

std::string_view NonNull(const String& text) {
    if (text.IsNull()) throw NullReferenceException("a string method was called on null");
    return text;
}

std::string_view NonNullArgument(const String& text) {
    if (text.IsNull()) throw NullArgumentException("expected a string, got null");
    return text;
}

// The byte offset of a UTF-16 index, which may equal the length.
std::size_t OffsetOf(std::string_view text, std::int32_t index) {
    // Comparing with the byte count first is cheap and rejects far-off positions without counting
    // units, as UTF-8 never has fewer bytes than UTF-16 has units. An index equal to the length
    // passes, so a search may start at the very end.
    if (index < 0 || (static_cast<std::size_t>(index) > text.size()) ||
        static_cast<std::size_t>(index) > utf16::Length(text)) {
        throw OutOfRangeException("position " + std::to_string(index) + " is outside a string of " +
                                  std::to_string(utf16::Length(text)));
    }
    return utf16::OffsetOf(text, static_cast<std::size_t>(index));
}

std::int32_t PositionOf(std::string_view text, std::size_t offset) {
    return offset == std::string_view::npos ? -1 : static_cast<std::int32_t>(utf16::Length(text.substr(0, offset)));
}

const RegexHandler* FindRegex(const Value& value) { return dynamic_cast<const RegexHandler*>(value.GetObject()); }

String PatternText(const Value& value) {
    if (value.IsNull()) throw NullArgumentException("expected a string or a pattern, got null");
    if (value.Kind() != ValueKind::Text)
        throw InvalidCastException("expected a string or a pattern, got " + Describe(value));
    return value.Text();
}

// One unit maps to exactly one, so "ß" stays as it is in upper case, and letters outside the basic
// plane keep their case.
template <class Change>
String ChangeCase(std::string_view text, const Change& change) {
    std::u16string units = utf16::FromUtf8(text);
    // Unit by unit, so the length is preserved and surrogates are unchanged.
    for (char16_t& unit : units) unit = static_cast<char16_t>(change(unit));
    return utf16::ToUtf8(units);
}

// Returns where the trailing digits start. The first character is never included.
std::size_t LastDigits(std::string_view text) {
    // For "lv12" the last other character is at 1, so the digits start at 2. "123" has none and
    // gives 1, and an empty text gives 0.
    const std::size_t other = text.find_last_not_of("0123456789");
    return other == std::string_view::npos ? std::min<std::size_t>(1, text.size()) : other + 1;
}

}  // namespace

String ExternString::charAt(const String& str, std::int32_t index) {
    return utf16::ToUtf8(std::u16string(1, static_cast<char16_t>(charCodeAt(str, index))));
}

std::int32_t ExternString::charCodeAt(const String& str, std::int32_t idx) {
    // OffsetOf accepts the position just past the last unit, but there is nothing to read there,
    // so it is refused separately.
    if (OffsetOf(NonNull(str), idx) == str.Size()) {
        throw OutOfRangeException("position " + std::to_string(idx) + " is the end of the string");
    }
    return utf16::UnitAt(str, static_cast<std::size_t>(idx));
}

std::int32_t ExternString::indexOf(const String& str, const String& val, std::int32_t startIndex) {
    const std::size_t start = OffsetOf(NonNull(str), startIndex);
    return PositionOf(str, str.View().find(NonNullArgument(val), start));
}

std::int32_t ExternString::lastIndexOf(const String& self, const String& val, std::int32_t startIndex) {
    const std::string_view text = NonNull(self);
    // The text is cut off after the unit at startIndex, and the match has to fit before that:
    // "abc" in "abcabc" is found at 3 from 5, but at 0 from 4. Widening before adding 1 keeps
    // toEnd from overflowing.
    const std::size_t end = startIndex < 0 ? 0 : utf16::OffsetOf(text, static_cast<std::size_t>(startIndex) + 1);
    return PositionOf(text, text.substr(0, end).rfind(NonNullArgument(val)));
}

std::int32_t ExternString::search(const String& str, const Value& pattern) {
    const RegexHandler* regex = FindRegex(pattern);
    return regex != nullptr ? regex->Search(str) : indexOf(str, PatternText(pattern));
}

Shared<AS3Array> ExternString::match(const String& str, const Value& pattern) {
    const RegexHandler* regex = FindRegex(pattern);
    // A string is compiled as a regular expression here, whereas search looks for it literally:
    // "." is a wildcard here and a plain full stop there.
    return regex != nullptr ? regex->Match(str) : RegexHandler(PatternText(pattern)).Match(str);
}

bool ExternString::beginWith(const String& str, std::int32_t start, const String& match) {
    // A negative start becomes a huge number in the cast, so it gives false like one past the end,
    // and OffsetOf below can't throw.
    if (static_cast<std::size_t>(start) > utf16::Length(NonNull(str))) return false;
    return str.View().substr(OffsetOf(str, start)).starts_with(match.View());
}

std::int32_t ExternString::CountSubString(const String& str, const String& sub) {
    if (NonNullArgument(sub).empty()) throw OutOfRangeException("can't count occurrences of an empty string");
    std::int32_t count = 0;
    const std::string_view text = NonNull(str);
    // Moving on by one byte, not by the length of the match, counts overlaps: "aa" occurs twice in
    // "aaa", at 0 and 1.
    for (std::size_t at = text.find(sub); at != std::string_view::npos; at = text.find(sub, at + 1)) ++count;
    return count;
}

String ExternString::slice(const String& str, std::int32_t startIndex, std::int32_t endIndex) {
    const std::string_view text = NonNull(str);
    const std::size_t begin = OffsetOf(text, startIndex);
    // toEnd has to be caught here, since substring would reject it as past the end.
    if (endIndex == toEnd) return text.substr(begin);
    return substring(str, startIndex, endIndex);
}

String ExternString::substring(const String& str, std::int32_t startIndex, std::int32_t endIndex) {
    const std::string_view text = NonNull(str);
    if (endIndex < startIndex) {
        throw OutOfRangeException("the end " + std::to_string(endIndex) + " is before the start " +
                                  std::to_string(startIndex));
    }
    // These two calls are only for their range checks. They come before the subtraction, so a very
    // negative start can't overflow it.
    OffsetOf(text, startIndex);
    OffsetOf(text, endIndex);
    return utf16::Cut(text, static_cast<std::size_t>(startIndex), static_cast<std::size_t>(endIndex - startIndex));
}

String ExternString::substr(const String& str, std::int32_t startIndex, std::int32_t len) {
    if (str.IsNullOrEmpty()) return "";
    const auto length = static_cast<std::int64_t>(utf16::Length(str));
    // The sum is 64-bit because len is toEnd by default, which would overflow with a positive
    // start. For "abcdef", a start of 4 and a length of 5 give min(9, 6) = 6, so "ef". A negative
    // start with a positive length makes substring throw.
    const std::int64_t end = std::min(std::int64_t{startIndex} + len, length);
    if (end <= startIndex) return "";
    return substring(str, startIndex, static_cast<std::int32_t>(end));
}

Shared<AS3Array> ExternString::split(const String& str, const Value& delimiter) {
    if (const RegexHandler* regex = FindRegex(delimiter)) return regex->Split(str);
    if (const Collection* separators = delimiter.GetCollection()) {
        std::string all;
        // The items are joined into one set of separator characters: "," and ";" become ",;", and
        // each splits on its own.
        separators->EachItem([&](const Value& separator) { AppendTextOf(all, separator); });
        return splitAtAny(str, all);
    }
    const std::string_view text = NonNull(str);
    const String mark = delimiter.IsNull() ? String() : PatternText(delimiter);
    auto parts = MakeShared<AS3Array>();
    // A mark at the very end leaves `at` equal to the size, so one more round adds an empty part:
    // "a," gives "a" and "". Without a mark, the whole text is the only part.
    for (std::size_t at = 0; at != std::string_view::npos;) {
        const std::size_t end = mark.IsNullOrEmpty() ? std::string_view::npos : text.find(mark, at);
        parts->Add(text.substr(at, end - at));
        at = end == std::string_view::npos ? end : end + mark.Size();
    }
    return parts;
}

Shared<AS3Array> ExternString::splitAtAny(const String& str, const String& separators, SplitOption option) {
    // Both are converted to UTF-16 because a byte-wise find_first_of would match single bytes of a
    // multi-byte separator and cut characters apart.
    const std::u16string text = utf16::FromUtf8(NonNull(str)), marks = utf16::FromUtf8(separators);
    auto parts = MakeShared<AS3Array>();
    for (std::size_t at = 0; at <= text.size();) {
        const std::size_t end = std::min(text.find_first_of(marks, at), text.size());
        if (end > at || option == None) parts->Add(utf16::ToUtf8(std::u16string_view(text).substr(at, end - at)));
        at = end + 1;
    }
    return parts;
}

Shared<Seq<String>> ExternString::Debine(const String& str, const String& mark) {
    const Shared<AS3Array> parts = split(str, mark);
    auto texts = MakeShared<Seq<String>>();
    for (const Value& part : parts->Elements().Values()) texts->Add(part.Text());
    return texts;
}

String ExternString::replace(const String& str, const Value& oldValue, const String& newValue) {
    if (const RegexHandler* regex = FindRegex(oldValue)) return regex->Replace(str, newValue);
    const String sought = PatternText(oldValue);
    if (sought.IsNullOrEmpty()) throw ArgumentException("an empty string can't be replaced");
    const std::string_view text = NonNull(str);
    std::string replaced;
    std::size_t done = 0;
    for (std::size_t at = text.find(sought); at != std::string_view::npos; at = text.find(sought, done)) {
        replaced += text.substr(done, at - done);
        replaced += newValue.View();
        done = at + sought.Size();
    }
    // The sought text isn't empty, so a match moves `done` past 0, and 0 means that nothing was
    // found. Replacing "aa" with "b" in "aaa" gives "ba".
    return done == 0 ? str : String(replaced, text.substr(done));
}

String ExternString::BatchReplace(const String& origin, std::span<const String> from, std::span<const String> to) {
    return BatchReplaceWithCallBack(origin, from, to, {});
}

String ExternString::BatchReplaceWithCallBack(const String& origin, std::span<const String> from,
                                              std::span<const String> to, const WhenReplace& whenReplace) {
    const std::string_view text = NonNull(origin);
    // Entries of `from` without a counterpart in `to` are ignored, which keeps the lookup into
    // `to` within bounds.
    const std::span<const String> sought = from.first(std::min(from.size(), to.size()));
    std::string result;
    for (std::size_t at = 0; at < text.size();) {
        const auto begins = [&](const String& given) {
            return !given.IsNullOrEmpty() && text.substr(at).starts_with(given.View());
        };
        // Order decides, not length: with "a" before "ab", the longer one is never reached. Put
        // longer entries first.
        const auto found = std::ranges::find_if(sought, begins);
        if (found == sought.end()) {
            result += text[at++];
            continue;
        }
        if (whenReplace) whenReplace(*found, static_cast<std::int32_t>(utf16::Length(result)));
        result += to[static_cast<std::size_t>(found - sought.begin())].View();
        at += found->Size();
    }
    return result;
}

String ExternString::toLowerCase(const String& str) { return ChangeCase(NonNull(str), u_tolower); }

String ExternString::toUpperCase(const String& str) { return ChangeCase(NonNull(str), u_toupper); }

String ExternString::ToFirstUpperString(const String& str) {
    if (str.IsNullOrEmpty()) return str;
    const std::size_t second = utf16::OffsetOf(str, 1);
    return String(toUpperCase(str.View().substr(0, second)), toLowerCase(str.View().substr(second)));
}

std::int32_t ExternString::TryConvertToInt(const String& str, std::int32_t defaultValue) {
    return TryParse<std::int32_t>(str).value_or(defaultValue);
}

std::int64_t ExternString::TryConvertToLong(const String& str, std::int64_t defaultValue) {
    return TryParse<std::int64_t>(str).value_or(defaultValue);
}

bool ExternString::TryConvertToBool(const String& str, bool defaultValue) {
    return TryParse<bool>(str).value_or(defaultValue);
}

float ExternString::TryConvertToFloat(const String& str, float defaultValue) {
    return TryParse<float>(str).value_or(defaultValue);
}

std::int32_t ExternString::GetStringLastNumber(const String& str) {
    const std::string_view digits = str.View().substr(LastDigits(str));
    return digits.empty() ? 0 : Parse<std::int32_t>(digits);
}

String ExternString::IncLastNumber(const String& str, std::int32_t defaultZero) {
    const std::size_t begin = LastDigits(str);
    const std::string_view digits = str.View().substr(begin);
    if (digits.empty()) {
        constexpr std::int32_t mostZeros = 1'000'000;
        if (defaultZero > mostZeros) throw OutOfRangeException(Format("{0} digits are too many", defaultZero));
        return defaultZero < 1 ? str : String(str, std::string(defaultZero, '0'));
    }
    // The sum is 64-bit, so 2147483647 becomes 2147483648 instead of overflowing.
    std::string next = std::to_string(std::int64_t{Parse<std::int32_t>(digits)} + 1);
    // Restores leading zeros up to the old width: "lv009" gives "lv010". "lv99" grows to "lv100",
    // where min keeps the unsigned subtraction at 0.
    next.insert(0, digits.size() - std::min(digits.size(), next.size()), '0');
    return String(str.View().substr(0, begin), next);
}

String StringUtil::trim(const String& str) {
    const std::u16string units = utf16::FromUtf8(str);
    const auto isBlank = [](char16_t unit) { return u_isUWhiteSpace(unit) != 0; };
    const auto begin = std::ranges::find_if_not(units, isBlank);
    // The backward search stops at `begin`. In an all-blank string `begin` is already the end, so
    // nothing is searched and the result is empty.
    const auto end = std::find_if_not(units.rbegin(), std::make_reverse_iterator(begin), isBlank).base();
    return str.IsNull() ? str : String(utf16::ToUtf8({begin, end}));
}

}  // namespace rail::as3r
