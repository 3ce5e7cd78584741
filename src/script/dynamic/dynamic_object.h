#pragma once

#include <string_view>
#include <type_traits>

#include "script/dynamic/dynamic_map.h"

namespace rail::as3r {

// Any value by its text, so that 5 and "5" are one key. Null is the key "null".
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

    std::string_view Sought() const { return _text; }
    String ToStored() const { return _value == nullptr ? String(_text) : _value->Text(); }

private:
    String _made;  // for what isn't a text yet
    std::string_view _text;
    const Value* _value = nullptr;  // which has the text, so that storing it copies nothing
};

extern template class DynamicMap<TextKey>;

// The plain object of scripts: named values.
class AS3DynamicObject : public DynamicMap<TextKey> {};

}  // namespace rail::as3r
