/*
 * Appends maths values to a string as numbers in parentheses. Each AppendText overload only lists
 * its components in order; AppendNumbers adds the separators and applies the pattern to each
 * number in turn.
 */
#include <initializer_list>

#include "base/text/format.h"
#include "engine/math/color.h"
#include "engine/math/quaternion.h"
#include "engine/math/rect.h"

namespace rail::engine {

namespace {

void AppendNumbers(std::string& out, std::initializer_list<float> numbers, std::string_view pattern) {
    // The opening parenthesis serves as the first separator, so the loop needs no special case for
    // the first number.
    const char* between = "(";
    for (float number : numbers) {
        out += between;
        FormatArgument(number).AppendTo(out, pattern.empty() ? "F2" : pattern);
        between = ", ";
    }
    out += ')';
}

}  // namespace

void AppendText(std::string& out, const Vector2& v, std::string_view pattern) {
    AppendNumbers(out, {v.x, v.y}, pattern);
}

void AppendText(std::string& out, const Vector3& v, std::string_view pattern) {
    AppendNumbers(out, {v.x, v.y, v.z}, pattern);
}

void AppendText(std::string& out, const Vector4& v, std::string_view pattern) {
    AppendNumbers(out, {v.x, v.y, v.z, v.w}, pattern);
}

// Writes the raw components, not angles in degrees.
void AppendText(std::string& out, const Quaternion& rotation, std::string_view pattern) {
    AppendNumbers(out, {rotation.x, rotation.y, rotation.z, rotation.w}, pattern);
}

// Writes the position and then the size, not two corners.
void AppendText(std::string& out, const Rect& rect, std::string_view pattern) {
    AppendNumbers(out, {rect.x, rect.y, rect.width, rect.height}, pattern);
}

void AppendText(std::string& out, const Color& color, std::string_view pattern) {
    AppendNumbers(out, {color.r, color.g, color.b, color.a}, pattern);
}

}  // namespace rail::engine
