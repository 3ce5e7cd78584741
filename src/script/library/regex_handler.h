#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "base/text/string.h"
#include "base/value/value.h"

namespace rail::as3r {

class AS3Array;

enum class RegexOptionsEnum : std::int32_t {
    None = 0,
    IgnoreCase = 1,
    Multiline = 2,
    ExplicitCapture = 4,
    Singleline = 16,
    IgnorePatternWhitespace = 32,
    RightToLeft = 64,
    ECMAScript = 256,
    CultureInvariant = 512,
    Global = 1024,
};

// A regular expression of scripts, compiled once. A global one finds and replaces every match, any
// other the first. Positions count UTF-16 units.
class RegexHandler final : public Object {
public:
    RegexHandler();
    // Throws Argument for a pattern that is none. Of the options here only `Global` and `Multiline`
    // count.
    explicit RegexHandler(const String& pattern, RegexOptionsEnum options = RegexOptionsEnum::None);
    // The letters "g" (global), "i" (any case), "m" (lines) and "x" (white space is no part of it).
    RegexHandler(const String& pattern, const String& options);
    ~RegexHandler() override;

    bool IsGlobal() const { return _isGlobe; }

    // The texts that match.
    Shared<AS3Array> Match(const String& input, std::int32_t startat = 0) const;
    Shared<AS3Array> Match(const String& input, std::int32_t startat,
                           std::int32_t length) const;                  // global: in all of it
    Shared<AS3Array> exec(const String& raw) const;                     // the same
    String Replace(const String& input, const String& newValue) const;  // which may name groups: "$1"
    std::int32_t Search(const String& str) const;                       // -1 when there is no match
    // The parts between the matches, and between those what the match's groups caught.
    Shared<AS3Array> Split(const String& str) const;

private:
    struct Pattern;

    RegexHandler(const String& pattern, std::uint32_t options, bool isGlobe);
    const Pattern& GetPattern() const;

    std::unique_ptr<const Pattern> _reg;
    bool _isGlobe = false;
};

}  // namespace rail::as3r
