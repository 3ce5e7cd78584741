/*
 * Wraps PCRE2's 16-bit library for scripts: text comes in as UTF-8, is matched as UTF-16, and
 * results go back as UTF-8. The constructors compile a `Pattern`, whose `Find` does a single
 * match; `Each` repeats it over the text, and `Match`, `Replace` and `Split` build their results
 * in its callback. Groups are views into the UTF-16 text, which therefore has to live as long as
 * they are read. Match data is made per call, while the match limits are shared.
 */
#include "script/library/regex_handler.h"

// Must come before the include, since it makes the PCRE2 names without a suffix, such as
// `pcre2_get_error_message`, mean the 16-bit functions.
#define PCRE2_CODE_UNIT_WIDTH 16
#include <pcre2.h>

#include <charconv>
#include <functional>
#include <optional>

#include "base/error/exception.h"
#include "base/text/utf16.h"
#include "script/dynamic/sparse_array.h"

namespace rail::as3r {

namespace {

using Units = std::u16string_view;

PCRE2_SPTR16 Pointer(Units text) { return reinterpret_cast<PCRE2_SPTR16>(text.data()); }

std::string ErrorText(int code) {
    char16_t text[128];
    const int length = pcre2_get_error_message(code, reinterpret_cast<PCRE2_UCHAR16*>(text), std::size(text));
    return length < 0 ? "error " + std::to_string(code) : utf16::ToUtf8({text, static_cast<std::size_t>(length)});
}

// Limits, so that a bad pattern fails instead of exhausting memory.
pcre2_match_context_16* Limits() {
    static pcre2_match_context_16* const limits = [] {
        pcre2_match_context_16* made = pcre2_match_context_create_16(nullptr);
        // PCRE2 counts this limit in kibibytes, so 64 * 1024 allows 64 MiB per match.
        constexpr std::uint32_t kilobytes = 64 * 1024;
        pcre2_set_heap_limit_16(made, kilobytes);
        return made;
    }();
    return limits;
}

// A match with its groups. Group 0 is the whole match, and unmatched groups are nullopt.
struct Found {
    std::size_t begin, end;
    std::vector<std::optional<Units>> groups;

    Units All() const { return *groups.front(); }
};

}  // namespace

struct RegexHandler::Pattern {
    struct Free {
        void operator()(pcre2_code_16* code) const { pcre2_code_free_16(code); }
        void operator()(pcre2_match_data_16* data) const { pcre2_match_data_free_16(data); }
    };

    std::unique_ptr<pcre2_code_16, Free> code;

    std::optional<Found> Find(Units text, std::size_t start) const {
        // Sized from the pattern, so there is room for the whole match and its groups, and a
        // successful match never returns a count of 0.
        const std::unique_ptr<pcre2_match_data_16, Free> data(
            pcre2_match_data_create_from_pattern_16(code.get(), nullptr));
        const auto match = [&](std::uint32_t options) {
            return pcre2_match_16(code.get(), Pointer(text), text.size(), start, options, data.get(), Limits());
        };
        int count = match(0);
        // The JIT has a small stack, so fall back to the slower interpreter.
        if (count == PCRE2_ERROR_JIT_STACKLIMIT) count = match(PCRE2_NO_JIT);
        if (count == PCRE2_ERROR_NOMATCH) return std::nullopt;
        if (count < 0) throw InvalidOperationException("regular expression matching failed: " + ErrorText(count));

        const std::size_t* bounds = pcre2_get_ovector_pointer_16(data.get());
        Found found{.begin = bounds[0], .end = bounds[1], .groups = {}};
        // `count` is one more than the highest group that matched, so later groups have no result.
        // For (a)|(b), "a" gives 2, which leaves group 2 out, while "b" gives 3 with group 1
        // unset.
        for (std::uint32_t i = 0; i < pcre2_get_ovector_count_16(data.get()); ++i) {
            const std::size_t begin = bounds[2 * i], end = bounds[2 * i + 1];
            const bool hasCaught = i < static_cast<std::uint32_t>(count) && begin != PCRE2_UNSET;
            found.groups.push_back(hasCaught ? std::optional(text.substr(begin, end - begin)) : std::nullopt);
        }
        return found;
    }

    // Visits every match, or only the first.
    void Each(Units text, std::size_t start, bool onlyFirst, const std::function<void(const Found&)>& visit) const {
        while (start <= text.size()) {
            const std::optional<Found> found = Find(text, start);
            if (!found) return;
            visit(*found);
            if (onlyFirst) return;
            // An empty match moves on by one unit, or the same place would match forever. With x*
            // on "ab" the starts are 0, 1 and 2, and 3 ends the loop.
            start = found->end == found->begin ? found->end + 1 : found->end;
        }
    }

    // Parses "$1" or "${name}". Returns the group number and the length consumed, or nullopt if there is no such group.
    std::optional<std::pair<std::size_t, std::size_t>> ReadGroup(Units text) const {
        const bool isBraced = text.starts_with(u'{');
        // Takes the whole run of digits, so with one group "$12" is no reference, rather than
        // group 1 followed by a 2. Without digits `end` is 0, and an unclosed brace gives npos.
        const std::size_t end =
            isBraced ? text.find(u'}') : std::min(text.find_first_not_of(u"0123456789"), text.size());
        if (end == Units::npos || end == 0) return std::nullopt;
        const std::string name = utf16::ToUtf8(isBraced ? text.substr(1, end - 1) : text.substr(0, end));
        std::uint32_t last = 0;
        pcre2_pattern_info_16(code.get(), PCRE2_INFO_CAPTURECOUNT, &last);
        std::uint32_t number = 0;
        const auto read = std::from_chars(name.data(), name.data() + name.size(), number);
        // Anything that isn't wholly a 32-bit number is looked up as a group name. The lookup
        // needs a zero-terminated name, hence the string and not a view.
        if (read.ec != std::errc() || read.ptr != name.data() + name.size()) {
            const std::u16string named = utf16::FromUtf8(name);
            const int found = pcre2_substring_number_from_name_16(code.get(), Pointer(named));
            if (found < 0) return std::nullopt;
            number = static_cast<std::uint32_t>(found);
        }
        if (number > last) return std::nullopt;
        return std::pair<std::size_t, std::size_t>(number, isBraced ? end + 1 : end);
    }

    void AppendReplacement(std::u16string& out, Units replacement, const Found& found) const {
        // Each pass cuts off what it has used, so inserted group text isn't searched for "$"
        // again. "$$" gives "$", "$&" the whole match, and a "$" without a known group after it
        // stays as written.
        for (std::size_t mark = 0; (mark = replacement.find(u'$')) != Units::npos;) {
            out += replacement.substr(0, mark);
            replacement.remove_prefix(mark + 1);
            if (replacement.starts_with(u'$') || replacement.starts_with(u'&')) {
                out += replacement.front() == u'$' ? Units(u"$") : found.All();
                replacement.remove_prefix(1);
            } else if (const auto group = ReadGroup(replacement)) {
                out += found.groups[group->first].value_or(Units());
                replacement.remove_prefix(group->second);
            } else {
                out += u'$';
            }
        }
        out += replacement;
    }
};

namespace {

// Letters without a meaning here are ignored. "g" is one of them, because the constructor looks
// for it itself: "gi" gives just PCRE2_CASELESS.
std::uint32_t OptionsOf(const String& letters) {
    constexpr std::pair<char, std::uint32_t> meanings[] = {
        {'i', PCRE2_CASELESS}, {'m', PCRE2_MULTILINE}, {'x', PCRE2_EXTENDED}};
    std::uint32_t options = 0;
    for (const auto& [letter, option] : meanings) {
        if (letters.View().find(letter) != std::string_view::npos) options |= option;
    }
    return options;
}

bool Has(RegexOptionsEnum options, RegexOptionsEnum wanted) {
    return (static_cast<std::int32_t>(options) & static_cast<std::int32_t>(wanted)) != 0;
}

void CheckRange(const std::u16string& text, std::int32_t start, std::int32_t length = 0) {
    // The start widens to size_t before the addition, so the sum can't overflow 32 bits. A start
    // at the very end is accepted: 3 is in range for "abc", 4 isn't.
    if (start >= 0 && length >= 0 && static_cast<std::size_t>(start) + length <= text.size()) return;
    throw OutOfRangeException("there are no " + std::to_string(length) + " units at " + std::to_string(start) +
                              " in a string of " + std::to_string(text.size()));
}

}  // namespace

// Defaulted here because `unique_ptr` needs the complete `Pattern` to delete it.
RegexHandler::RegexHandler() = default;
RegexHandler::~RegexHandler() = default;

RegexHandler::RegexHandler(const String& pattern, RegexOptionsEnum options)
    : RegexHandler(pattern, Has(options, RegexOptionsEnum::Multiline) ? PCRE2_MULTILINE : 0,
                   Has(options, RegexOptionsEnum::Global)) {}

RegexHandler::RegexHandler(const String& pattern, const String& options)
    : RegexHandler(pattern, OptionsOf(options), options.View().find('g') != std::string_view::npos) {}

RegexHandler::RegexHandler(const String& pattern, std::uint32_t options, bool isGlobe) : _isGlobe(isGlobe) {
    if (pattern.IsNull()) throw NullArgumentException("the pattern of a regular expression is null");
    const std::u16string units = utf16::FromUtf8(pattern);
    int error = 0;
    std::size_t place = 0;
    // No PCRE2_UTF, which would count a surrogate pair as one character.
    auto compiled = std::make_unique<Pattern>();
    // The length is passed, so the pattern may contain zero units. PCRE2_UCP makes classes such as
    // \w go by Unicode properties, beyond ASCII.
    compiled->code.reset(pcre2_compile_16(Pointer(units), units.size(), options | PCRE2_UCP, &error, &place, nullptr));
    if (compiled->code == nullptr) {
        throw ArgumentException("\"" + pattern.Str() + "\" is not a valid regular expression: " + ErrorText(error) +
                                " at " + std::to_string(place));
    }
    // The result can be ignored: where JIT compilation isn't possible, `pcre2_match` interprets
    // the pattern.
    pcre2_jit_compile_16(compiled->code.get(), PCRE2_JIT_COMPLETE);
    _reg = std::move(compiled);
}

const RegexHandler::Pattern& RegexHandler::GetPattern() const {
    if (_reg == nullptr) throw NullReferenceException("use of a RegexHandler without a pattern");
    return *_reg;
}

Shared<AS3Array> RegexHandler::Match(const String& input, std::int32_t startat) const {
    const std::u16string text = utf16::FromUtf8(input);
    CheckRange(text, startat);
    auto matches = MakeShared<AS3Array>();
    // The pattern sees the text before `startat`, so ^b finds nothing in "ab" from 1. For a
    // handler that isn't global, the overload with a length cuts the part out first, and there ^b
    // matches.
    GetPattern().Each(text, static_cast<std::size_t>(startat), !_isGlobe,
                      [&](const Found& found) { matches->Add(utf16::ToUtf8(found.All())); });
    return matches;
}

Shared<AS3Array> RegexHandler::Match(const String& input, std::int32_t startat, std::int32_t length) const {
    if (_isGlobe) return Match(input);
    const std::u16string text = utf16::FromUtf8(input);
    CheckRange(text, startat, length);
    return Match(
        utf16::ToUtf8(Units(text).substr(static_cast<std::size_t>(startat), static_cast<std::size_t>(length))));
}

Shared<AS3Array> RegexHandler::exec(const String& raw) const { return Match(raw); }

String RegexHandler::Replace(const String& input, const String& newValue) const {
    const std::u16string text = utf16::FromUtf8(input), replacement = utf16::FromUtf8(newValue);
    std::u16string replaced;
    std::size_t done = 0;
    GetPattern().Each(text, 0, !_isGlobe, [&](const Found& found) {
        // `done` is the end of the previous match. Replacing "-" by "+" in "a-b" appends "a" and
        // "+" here and sets `done` to 2, and the return adds the "b".
        replaced += Units(text).substr(done, found.begin - done);
        _reg->AppendReplacement(replaced, replacement, found);
        done = found.end;
    });
    return utf16::ToUtf8(replaced += Units(text).substr(done));
}

std::int32_t RegexHandler::Search(const String& str) const {
    // The converted text is gone after this statement, so only the offsets of `found` may be read
    // below, not its groups.
    const std::optional<Found> found = GetPattern().Find(utf16::FromUtf8(str), 0);
    return found ? static_cast<std::int32_t>(found->begin) : -1;
}

Shared<AS3Array> RegexHandler::Split(const String& str) const {
    const std::u16string text = utf16::FromUtf8(str);
    auto parts = MakeShared<AS3Array>();
    std::size_t done = 0;
    GetPattern().Each(text, 0, false, [&](const Found& found) {
        parts->Add(utf16::ToUtf8(Units(text).substr(done, found.begin - done)));
        // Starts at 1, as group 0 is the separator itself. "a,b" gives "a" and "b" for the pattern
        // "," but "a", "," and "b" for "(,)".
        for (std::size_t i = 1; i < found.groups.size(); ++i) {
            if (found.groups[i]) parts->Add(utf16::ToUtf8(*found.groups[i]));
        }
        done = found.end;
    });
    parts->Add(utf16::ToUtf8(Units(text).substr(done)));
    return parts;
}

}  // namespace rail::as3r
