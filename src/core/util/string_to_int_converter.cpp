/*
 * Turns JSON values into int32 or a list of int32. Integers pass through unchanged, while single
 * texts, nulls and list items go through `IntOf`.
 */
#include "core/util/string_to_int_converter.h"

#include <cstdint>

#include "base/error/exception.h"
#include "base/registry/convert.h"
#include "base/text/format.h"
#include "base/text/number_text.h"

namespace rail {

namespace {

// Enumerations are reached through a slot, so requiring none keeps them from being treated as
// plain integers.
bool IsInt(const Type& type) { return type.kind == ValueKind::Int32 && type.slot == nullptr; }

std::int32_t IntOf(const Value& text) {
    const String digits = Convert<String>::Unbox(text);
    // Empty text counts as 0, like null. Other text that isn't an int32 throws, also inside a
    // list, so no partial list is returned.
    if (digits.IsNullOrEmpty()) return 0;
    const std::optional<std::int32_t> number = TryParse<std::int32_t>(digits);
    if (!number) throw FormatException(Format("Expected integer, got {0}", digits));
    return *number;
}

}  // namespace

bool StringToIntConverter::CanConvert(const Type& objectType) {
    const bool isList = objectType.element != nullptr && objectType.key == nullptr;
    return IsInt(isList ? *objectType.element : objectType);
}

Value StringToIntConverter::ReadJson(const Value& token) {
    if (token.IsInteger()) return token;
    if (token.IsNull() || token.Kind() == ValueKind::Text) return IntOf(token);
    const Collection* list = token.GetCollection();
    // A map is a collection too, so it has to be ruled out explicitly.
    if (list == nullptr || list->IsMap()) throw FormatException(Format("Unexcepted token {0}", Describe(token)));
    std::vector<std::int32_t> numbers;
    list->EachItem([&](const Value& item) { numbers.push_back(IntOf(item)); });
    return Convert<std::vector<std::int32_t>>::Box(numbers);
}

}  // namespace rail
