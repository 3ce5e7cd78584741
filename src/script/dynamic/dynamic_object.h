#pragma once

#include <string_view>
#include <type_traits>

#include "script/dynamic/dynamic_map.h"

namespace rail::as3r {

// A key that compares by string form, so 5 and "5" are the same. Null becomes "null".
class TextKey {
public:
    using Stored = String;

    TextKey(std::string_view text) : _text(text) {}
    TextKey(const char* text) : _text(text == nullptr ? "null" : text) {}
    TextKey(const std::string& text) : _text(text) {}
    TextKey(const String& text) : _text(text.IsNull() ? "null" : text.View()) {}
    TextKey(const Value& value);
    template <class T>
        requires std::is_arithmetic_v<T>
    TextKey(T number) : TextKey(Value(number)) {}

    std::string_view LookupKey() const { return _text; }
    String ToStored() const { return _value == nullptr ? String(_text) : _value->Text(); }

private:
    String _made;  // holds the converted form of a non-string
    std::string_view _text;
    const Value* _value = nullptr;  // the source string value, so storing it doesn't copy
};

extern template class DynamicMap<TextKey>;

// The scripts' plain object: a map of named values.
class AS3DynamicObject : public DynamicMap<TextKey> {};

}  // namespace rail::as3r
