#pragma once

#include <cstdint>
#include <limits>

#include "base/registry/convert.h"
#include "base/text/string.h"

namespace rail {

// The non-template part of `Named`.
class NamedBase {
public:
    static constexpr std::int32_t noMember = std::numeric_limits<std::int32_t>::min();

    const String& Text() const { return _text; }  // as written in the table, even if it names no member
    bool IsMember() const { return _value != noMember; }
    std::int32_t Number() const { return _value; }

    friend bool operator==(const NamedBase& a, const NamedBase& b) { return a._text == b._text; }

protected:
    NamedBase() = default;
    NamedBase(const ClassSlot& enumeration, const String& text);
    NamedBase(const ClassSlot& enumeration, std::int32_t value);

    String _text;
    std::int32_t _value = noMember;
};

// An enum value that tables store by name. Comparing or switching on it costs no more than on an integer. An unknown
// name equals no member.
template <class E>
class Named : public NamedBase {
public:
    Named() = default;
    Named(E member) : NamedBase(slotOf<E>, static_cast<std::int32_t>(member)) {}
    explicit Named(const String& text) : NamedBase(slotOf<E>, text) {}

    operator E() const { return static_cast<E>(_value); }
};

template <class E>
struct Convert<Named<E>> : Convert<String> {
    static constexpr const ClassSlot* slot = &slotOf<E>;
    static Value Box(const Named<E>& named) { return named.Text(); }
    static Named<E> Unbox(const Value& value) { return Named<E>(convert::TextOf(value)); }
};

}  // namespace rail
