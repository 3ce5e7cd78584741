/*
 * Feeds random texts to the number, string, date and regex functions and random values to a Seq,
 * and checks that they return or throw an Exception, but do nothing worse. A Writer glues the
 * texts together from word lists chosen to hit awkward syntax. Every round makes its own Writer
 * from the round number, which SCOPED_TRACE prints, so a failure can be traced to its seed. Try is
 * the shared wrapper for calls that may reject their input.
 */
#include <gtest/gtest.h>

#include <random>

#include "base/error/exception.h"
#include "base/value/conversion.h"
#include "script/containers/seq.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/extern_number.h"
#include "script/dynamic/script_date.h"
#include "script/dynamic/sparse_array.h"
#include "script/dynamic/wide_cast.h"
#include "script/library/extern_string.h"
#include "script/library/object_utils.h"
#include "script/library/regex_handler.h"
#include "tests/damage.h"
#include "tests/memory_limit.h"

namespace rail::as3r {
namespace {

// Source of random numbers and texts for one round. The draws depend on their order, so adding or
// moving one changes what the later calls of the same round receive.
class Writer {
public:
    explicit Writer(std::uint32_t seed) : _random(Damage::Seed(seed)) {}

    // Gives 0 to limit - 1. The limit must not be 0, as it is the divisor.
    std::size_t Below(std::size_t limit) { return _random() % limit; }
    // Gives numbers from below zero to well past size, to cover positions outside a text on both
    // sides. Near(16) yields -8 to 23.
    std::int32_t Near(std::int32_t size) { return static_cast<std::int32_t>(Below(2 * size)) - size / 2; }

    // Joins up to most - 1 words, not characters. Drawing 0 gives the empty text, which is a
    // wanted case.
    std::string Text(std::span<const char* const> words, std::size_t most) {
        std::string text;
        for (std::size_t left = Below(most); left > 0; --left) text += words[Below(words.size())];
        return text;
    }

private:
    std::mt19937 _random;
};

constexpr const char* numberWords[] = {"0",  "1", "9",  "25", "0x", "-", "+",   ".",        ",",        "e",
                                       "E-", " ", "\t", "F",  "a",  "x", "NaN", "Infinity", "99999999", "中"};
// The two escaped entries are not valid UTF-8: the byte FF doesn't occur in it, and the other
// sequence breaks off before its third byte.
constexpr const char* textWords[] = {"a",  "b", "aa", "0",    "9",        " ", "\n",
                                     "中", "é", "🚂", "\xFF", "\xE4\xB8", "-", "|"};
// Besides halves of brackets and escapes, the list has complete pieces that are costly for a
// matcher, such as nested repeats, recursion and a very large count.
constexpr const char* patternWords[] = {"a",     "b",    "中",  ".",       "*",    "+",      "?",   "(",   ")",
                                        "[",     "]",    "^",   "$",       "|",    "{2}",    "{",   "\\d", "\\w",
                                        "\\1",   "\\b",  "(?:", "(?=",     "(?<!", "(?<n>",  "\\x", "\\",  "{1,99999}",
                                        "(a+)+", "(?R)", "[^",  "\\p{Lu}", "(?i)", "(a|b)*", "\\Q", "\\E", "-"};

// A call may reject its input, but any other exception fails the test.
void Try(const std::function<void()>& call) {
    // A failed EXPECT inside the call doesn't throw, so it is still recorded and not swallowed
    // here.
    try {
        call();
    } catch (const Exception&) {
    }
}

TEST(HostileTextsFuzz, ParseAsNumbersOrThrow) {
    const MemoryLimit limit(64 << 20);
    for (std::uint32_t seed = 0; seed < 10'000; ++seed) {
        SCOPED_TRACE(seed);
        Writer writer(seed);
        const String text = writer.Text(numberWords, 12);
        const Value value = text;
        // The lenient conversions only reject invalid digits after "0x".
        const auto loosely = [&](const auto& call) {
            // Looks at the joined text, because the words "0" and "x" can also meet to form "0x".
            if (text.View().find("0x") != std::string_view::npos) return Try(call);
            EXPECT_NO_THROW(call());
        };
        EXPECT_NO_THROW(WideCast::ToInt(value));
        EXPECT_NO_THROW(WideCast::ToDouble(value));
        EXPECT_NO_THROW(WideCast::ToFloat(value));
        loosely([&] { WideCast::ToUint(value); });
        loosely([&] { WideCast::string2Int(text); });
        Try([&] { ConvertTo<std::int64_t>(value); });
        Try([&] { ConvertTo<float>(value); });
        Try([&] { ConvertTo<bool>(value); });
        Try([&] { ExternString::GetStringLastNumber(text); });
        Try([&] { ExternString::IncLastNumber(text, 3); });
        // Odd seeds ask for a mark that none of the number words contains, so they cover the text
        // without its mark.
        Try([&] { ObjectUtils::getDateByString(text, seed % 2 == 0 ? "-" : "年"); });

        const double number = WideCast::ToDouble(value);
        // Runs from -200 to 599, so it includes negative digit counts and very long ones.
        const std::int32_t digits = writer.Near(400);
        Try([&] { ExternNumber::toFixed(number, digits); });
        Try([&] { ExternNumber::toPrecision(number, digits); });
        // Stops at the first bad seed instead of repeating a similar failure thousands of times.
        if (HasFailure()) break;
    }
}

TEST(HostileTextsFuzz, AreCutAndSearched) {
    const MemoryLimit limit(64 << 20);
    for (std::uint32_t seed = 0; seed < 10'000; ++seed) {
        SCOPED_TRACE(seed);
        Writer writer(seed);
        const String text = writer.Text(textWords, 12), other = writer.Text(textWords, 3);
        const std::int32_t from = writer.Near(16), to = writer.Near(16);
        const auto length = static_cast<std::int32_t>(ObjectUtils::getHalfLength(text));
        Try([&] { ExternString::charAt(text, from); });
        Try([&] { ExternString::indexOf(text, other, from); });
        // The half length counts a wide character as 2, so it is a generous upper bound. A
        // negative result passes as well.
        Try([&] { EXPECT_LT(ExternString::lastIndexOf(text, other, from), length + 1); });
        Try([&] { ExternString::beginWith(text, from, other); });
        Try([&] { ExternString::CountSubString(text, other); });
        Try([&] { ExternString::slice(text, from, to); });
        Try([&] { ExternString::substr(text, from, to); });
        Try([&] { ExternString::split(text, other); });
        Try([&] { ExternString::splitAtAny(text, other); });
        // The text itself is the replacement and may contain what is searched, so a replace that
        // went over its own output again wouldn't end.
        Try([&] { ExternString::replace(text, other, text); });
        Try([&] { ExternString::ToFirstUpperString(text); });
        Try([&] { StringUtil::trim(text); });
    }
}

TEST(HostileTextsFuzz, AreSafeAsPatterns) {
    const MemoryLimit limit(256 << 20);
    for (std::uint32_t seed = 0; seed < 5'000; ++seed) {
        SCOPED_TRACE(seed);
        Writer writer(seed);
        const String pattern = writer.Text(patternWords, 7), text = writer.Text(textWords, 30);
        // One Try holds the whole round: if the constructor rejects the pattern, there is no regex
        // to match with.
        Try([&] {
            const RegexHandler regex(pattern, seed % 2 == 0 ? "g" : "imx");
            regex.Match(text);
            regex.Match(text, writer.Near(9), writer.Near(9));
            regex.Search(text);
            regex.Split(text);
            // Names groups that the pattern may not have, and ends with a bare dollar sign that
            // runs into the pattern's own text.
            regex.Replace(text, "$1$&${n}$" + pattern.Str());
        });
    }
}

// Inserts arbitrary values into a list of ints at arbitrary positions.
TEST(HostileTextsFuzz, LeaveSequencesValid) {
    for (std::uint32_t seed = 0; seed < 2'000; ++seed) {
        SCOPED_TRACE(seed);
        Writer writer(seed);
        Seq<std::int32_t> seq;
        for (int step = 0; step < 10; ++step) {
            const Value kinds[] = {1, 2u, 3.0, "4", nullptr, Value::Undefined(), MakeShared<AS3Array>(), true};
            // Two values at once, so that one may be fine for an int list while the other is not.
            const Value given[] = {kinds[writer.Below(std::size(kinds))], kinds[writer.Below(std::size(kinds))]};
            const std::int32_t before = seq.length(), at = writer.Near(12);
            switch (writer.Below(6)) {
                case 0: Try([&] { seq.push(given); }); break;
                case 1: Try([&] { seq.unshift(given); }); break;
                case 2: Try([&] { seq.splice(at, writer.Near(6), {1, 2}); }); break;
                case 3: Try([&] { seq.insertAt(at, 7); }); break;
                case 4: Try([&] { seq.removeAt(at); }); break;
                default: Try([&] { seq.SetItem(at, 8); });
            }
            // This must hold after a rejected call too. Adding two values gives at most before +
            // 2, while writing past the end may stretch the list to at + 1: from length 3, writing
            // at 10 may give 11.
            ASSERT_LE(seq.length(), std::max(before + 2, at + 1));
        }
    }
}

}  // namespace
}  // namespace rail::as3r
