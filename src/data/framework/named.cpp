#include "data/framework/named.h"

#include "base/registry/class.h"

namespace rail {

NamedBase::NamedBase(const ClassSlot& enumeration, const String& text) : _text(text) {
    if (text.IsNullOrEmpty() || enumeration.enumeration == nullptr) return;
    const Enumeration::Member* member = enumeration.enumeration->Find(text.View());
    if (member != nullptr) _value = static_cast<std::int32_t>(member->value);
}

NamedBase::NamedBase(const ClassSlot& enumeration, std::int32_t value) : _value(value) {
    if (enumeration.enumeration == nullptr) return;
    const Enumeration::Member* member = enumeration.enumeration->Find(std::int64_t{value});
    if (member != nullptr) _text = member->name;
}

}  // namespace rail
