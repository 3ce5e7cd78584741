/*
 * Walks once through a text of "#"-separated fields. Next cuts off one field and counts it, the
 * typed overloads convert what it returns, and each failure ends in Fail, which throws. The reader
 * holds only views, so the text and its description must outlive it.
 */
#include "battle/replay/field_reader.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/number_text.h"

namespace rail::battle {

// There is one field more than there are separators: "a#b#" has three, the last one empty, and an
// empty text has a single empty field.
FieldReader::FieldReader(std::string_view what, std::string_view text)
    : _what(what), _rest(text), _count(static_cast<std::size_t>(std::ranges::count(text, '#')) + 1) {}

std::string_view FieldReader::Next(const char* name) {
    if (++_read > _count) Fail(name, "the text ends before it");
    const std::string_view field = _rest.substr(0, _rest.find('#'));
    // The last field has no separator behind it, so the step is limited to what is left.
    _rest.remove_prefix(std::min(field.size() + 1, _rest.size()));
    return field;
}

template <class T>
T FieldReader::Parsed(const char* name, const char* expected) {
    const std::string_view field = Next(name);
    const std::optional<T> value = TryParse<T>(field);
    // Quotes at most 40 characters, so a damaged text can't flood the message.
    if (!value) Fail(name, Format("\"{0}\" is not {1}", field.substr(0, 40), expected));
    return *value;
}

void FieldReader::Field(const char* name, String& value) { value = Next(name); }
void FieldReader::Field(const char* name, bool& value) { value = Parsed<bool>(name, "True or False"); }
void FieldReader::Field(const char* name, std::int32_t& value) {
    value = Parsed<std::int32_t>(name, "a 32-bit integer");
}
void FieldReader::Field(const char* name, std::int64_t& value) {
    value = Parsed<std::int64_t>(name, "a 64-bit integer");
}

std::size_t FieldReader::Count(const char* name, std::size_t fieldsEach) {
    std::int32_t count = 0;
    Field(name, count);
    const std::size_t left = _count - _read;
    // Dividing avoids a product that could overflow: with 30 fields left and 13 for each entry, 2
    // entries fit and 3 are refused. The negative case is tested before the cast would turn it
    // into a huge number. `fieldsEach` must not be 0.
    if (count < 0 || static_cast<std::size_t>(count) > left / fieldsEach) {
        Fail(name, Format("{0} entries of {1} fields are announced, but {2} fields follow", count, fieldsEach, left));
    }
    return static_cast<std::size_t>(count);
}

void FieldReader::FailRange(const char* name, std::int64_t value, std::int64_t min, std::int64_t max) const {
    Fail(name, Format("{0} is not between {1} and {2}", value, min, max));
}

void FieldReader::Fail(const char* name, const std::string& reason) const {
    throw FormatException(Format("{0}, field {1} ({2}): {3}", _what, _read, name, reason));
}

}  // namespace rail::battle
