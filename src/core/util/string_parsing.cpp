/*
 * Converts text to values of a type known only at run time. The overloads of `TryParse` that take
 * an indent first search a table of simple types; the one for a `Type` then tries lists and
 * enumerations, and both end with classes built from text. Lists call back into `TryParse` one
 * level deeper, and each level splits at its own character of `s_indentSplit`. Text that doesn't
 * fit usually gives false, but unknown enumeration members and too deep nesting throw.
 */
#include <algorithm>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "base/registry/convert.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "core/util/string_util.h"
#include "engine/log/log.h"
#include "engine/math/vector.h"

namespace rail {

using engine::Log;
using engine::Vector3;

namespace {

// Each nesting depth has one separator character, so the length of `s_indentSplit` limits how deep
// texts can nest. Going past it throws instead of returning false.
std::string_view SeparatorAt(int indent) {
    if (indent < 0 || indent >= std::ssize(StringUtil::s_indentSplit)) {
        throw OutOfRangeException("There is no separator for texts nested " + ToText(indent) + " deep");
    }
    return StringUtil::s_indentSplit.substr(static_cast<std::size_t>(indent), 1);
}

// Parses numbers and bools, and vectors, which have their own format.
template <class T>
bool ParseAs(int indent, std::string_view text, Value& value) {
    if constexpr (std::is_same_v<T, bool>) {
        bool parsed = false;
        if (!StringUtil::TryParse(text, parsed)) return false;
        value = parsed;
    } else if constexpr (std::is_same_v<T, Vector3>) {
        Vector3 parsed;
        // The components are split at the current level's separator. In a list of vectors at
        // indent 0, the first character separates the vectors and the second their components.
        if (!StringUtil::TryParse(text, parsed, SeparatorAt(indent))) return false;
        value = Convert<Vector3>::Box(parsed);
    } else if constexpr (std::is_same_v<T, String>) {
        value = text;
    } else {
        const std::optional<T> parsed = TryParse<T>(text);
        if (!parsed) return false;
        value = *parsed;
    }
    return true;
}

// A row holds both the type and its class slot, because one overload of `TryParse` searches by
// `Type` and the other by `Class`. Both compare addresses, not names.
struct SimpleType {
    const Type* type;
    const ClassSlot* slot;
    bool (*parse)(int indent, std::string_view text, Value& value);
};

template <class T>
constexpr SimpleType Simple() {
    return {.type = &typeOf<T>, .slot = &slotOf<T>, .parse = ParseAs<T>};
}

constexpr SimpleType simpleTypes[] = {
    Simple<String>(),  Simple<bool>(),         Simple<std::int32_t>(), Simple<float>(),
    Simple<Vector3>(), Simple<std::int64_t>(), Simple<double>(),
};

// A number is accepted even if no member has that value; other text must be a member's name. An
// unknown name throws, so a return is always true.
bool ParseMember(const Enumeration& enumeration, const String& text, Value& value) {
    const std::optional<std::int32_t> number = TryParse<std::int32_t>(text);
    const Enumeration::Member* member = number ? nullptr : enumeration.Find(text.View());
    if (!number && member == nullptr)
        throw ArgumentException(enumeration.name + " has no member \"" + text.Str() + "\"");
    value = number ? *number : static_cast<std::int32_t>(member->value);
    return true;
}

// If the separators began with "|,", the text "1,2|3" as a list of int lists would split into
// "1,2" and "3" at indent 0, then at the comma at indent 1, giving [[1, 2], [3]].
bool ParseList(int indent, const String& text, const Type& element, Value& value) {
    auto list = MakeShared<ValueList>();
    for (std::string_view part : Split(text, SeparatorAt(indent))) {
        // Parses straight into the newly added item. One bad part fails the whole list, and
        // `value` stays as it was because the list is assigned only at the end.
        if (!StringUtil::TryParse(indent + 1, String(part), element, list->items.emplace_back())) return false;
    }
    value = list;
    return true;
}

bool TakesOne(const Method& method, bool (*fits)(const Type& type)) {
    return method.signature->parameters.size() == 1 && fits(*method.signature->parameters[0]);
}
bool IsText(const Type& type) { return type.kind == ValueKind::Text; }
// An element type without a key type means a list; with a key it would be a map.
bool IsTextList(const Type& type) { return type.element != nullptr && type.key == nullptr && IsText(*type.element); }

// Prefers a constructor that takes a single text and gives it the whole string, unsplit. Otherwise
// it needs an `Init` that takes a list of texts, and calls that on an object made without
// arguments. If there is neither, nothing is made.
bool MakeFrom(int indent, const String& text, const Class& type, Value& value) {
    const auto constructors = type.Constructors();
    if (std::ranges::any_of(constructors, [](const Method* made) { return TakesOne(*made, IsText); })) {
        value = type.Make(std::vector<Value>{text});
        return true;
    }
    const auto inits = type.FindMethods("Init");
    const auto init = std::ranges::find_if(inits, [](const Method* method) { return TakesOne(*method, IsTextList); });
    if (init == inits.end()) return false;

    auto parts = MakeShared<ValueList>();
    // The parts are passed on as texts. Only this level is split, so `Init` has to handle any
    // deeper separators itself.
    for (std::string_view part : Split(text, SeparatorAt(indent))) parts->items.emplace_back(part);
    value = type.Make({});
    (*init)->Call(SelfOf(value), std::vector<Value>{parts});
    return true;
}

}  // namespace

std::int32_t StringUtil::ToInt(std::string_view s, std::int32_t def) {
    // The namespace is needed here: inside the class, the plain name would find the member
    // overloads and hide the template.
    return rail::TryParse<std::int32_t>(s).value_or(def);
}
std::int64_t StringUtil::ToLong(std::string_view s, std::int64_t def) {
    return rail::TryParse<std::int64_t>(s).value_or(def);
}
float StringUtil::ToFloat(std::string_view s, float def) { return rail::TryParse<float>(s).value_or(def); }
double StringUtil::ToDouble(std::string_view s, double def) { return rail::TryParse<double>(s).value_or(def); }

// `v` is false for "0" and for rejected text alike, so only the return value tells them apart.
bool StringUtil::TryParse(std::string_view s, bool& v) {
    v = s == "1";
    return v || s == "0";
}

bool StringUtil::TryParse(std::span<const String> a, std::vector<std::int32_t>& l) {
    l.clear();
    for (const String& text : a) {
        const std::optional<std::int32_t> number = rail::TryParse<std::int32_t>(text);
        // The numbers before the bad item stay in the list: "1", "x", "3" leaves just 1.
        if (!number) return false;
        l.push_back(*number);
    }
    return true;
}

void StringUtil::Parse(std::string_view s, std::vector<std::int32_t>& l, std::string_view split) {
    l.clear();
    for (std::string_view part : Split(s, split)) {
        // Skips parts that aren't numbers, so "1,x,3" split at commas gives 1 and 3, and later
        // items move up.
        if (const auto number = rail::TryParse<std::int32_t>(part)) l.push_back(*number);
    }
}

bool StringUtil::TryParse(std::string_view s, Vector3& v, std::string_view split) {
    v = {};
    // Empty text counts as a valid zero vector and logs nothing.
    if (s.empty()) return true;
    const std::vector<std::string_view> parts = Split(s, split);
    const auto fail = [s](std::string_view problem) {
        Log::Error(std::string(problem).append(s));
        return false;
    };
    // Parts after the third are ignored.
    if (parts.size() < 3) return fail("ParseVector error :");

    float* const components[] = {&v.x, &v.y, &v.z};
    for (std::size_t i = 0; i < 3; ++i) {
        std::optional<float> number = rail::TryParse<float>(parts[i]);
        if (!number) {
            // Also accepts labelled components such as "x=1". The label isn't checked; the
            // position decides, so "y=5" in first place sets x.
            const std::vector<std::string_view> pieces = Split(parts[i], "=");
            if (pieces.size() < 2) return fail("ParseVector error2 :");
            number = rail::TryParse<float>(pieces[1]);
            if (!number) return fail("ParseVector error3 :");
        }
        *components[i] = *number;
    }
    return true;
}

bool StringUtil::TryParse(int indent, const String& val, const Type& type, Value& outVal) {
    outVal = {};
    const auto* simple = std::ranges::find(simpleTypes, &type, &SimpleType::type);
    if (simple != std::end(simpleTypes)) return simple->parse(indent, val, outVal);
    // Maps are refused here, before their slot is looked at.
    if (type.element != nullptr) return type.key == nullptr && ParseList(indent, val, *type.element, outVal);
    if (type.slot == nullptr) return false;
    if (type.slot->enumeration != nullptr) return ParseMember(*type.slot->enumeration, val, outVal);
    return MakeFrom(indent, val, ClassIn(*type.slot), outVal);
}

bool StringUtil::TryParse(int indent, const String& val, const Class& type, Value& outVal) {
    outVal = {};
    // Finds the row through the class that its slot describes, so simple types get the same parser
    // as in the overload for `Type`.
    const auto* simple =
        std::ranges::find(simpleTypes, &type, [](const SimpleType& row) { return row.slot->described; });
    if (simple != std::end(simpleTypes)) return simple->parse(indent, val, outVal);
    return MakeFrom(indent, val, type, outVal);
}

// "50%" gives 0.5 and "50" gives 50. If the number can't be parsed, `val` is 0, but `isPercent`
// still tells whether there was a percent sign.
bool StringUtil::TryParsePercent(std::string_view s, bool& isPercent, float& val) {
    isPercent = s.ends_with('%');
    const std::optional<float> number = rail::TryParse<float>(isPercent ? s.substr(0, s.size() - 1) : s);
    val = number.value_or(0) / (isPercent ? 100.0f : 1.0f);
    return number.has_value();
}

}  // namespace rail
