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

// A compiled regular expression for scripts. A global one finds and replaces all matches, otherwise only the first.
// Positions are in UTF-16 code units.
class RegexHandler final : public Object {
public:
    RegexHandler();
    // Throws ArgumentException for an invalid pattern. Only the options `Global` and `Multiline` have an effect.
    explicit RegexHandler(const String& pattern, RegexOptionsEnum options = RegexOptionsEnum::None);
    // The flags are "g" (global), "i" (ignore case), "m" (multiline) and "x" (ignore whitespace).
    RegexHandler(const String& pattern, const String& options);
    ~RegexHandler() override;

    bool IsGlobal() const { return _isGlobe; }

    // Returns the matched strings.
    Shared<AS3Array> Match(const String& input, std::int32_t startat = 0) const;
    Shared<AS3Array> Match(const String& input, std::int32_t startat,
                           std::int32_t length) const;                  // a global one searches the whole input
    Shared<AS3Array> exec(const String& raw) const;                     // same as `Match`
    String Replace(const String& input, const String& newValue) const;  // may refer to groups: "$1"
    std::int32_t Search(const String& str) const;                       // -1 if there is no match
    // Returns the parts between matches, interleaved with the captured groups.
    Shared<AS3Array> Split(const String& str) const;

private:
    struct Pattern;

    RegexHandler(const String& pattern, std::uint32_t options, bool isGlobe);
    const Pattern& GetPattern() const;

    std::unique_ptr<const Pattern> _reg;
    bool _isGlobe = false;
};

}  // namespace rail::as3r
