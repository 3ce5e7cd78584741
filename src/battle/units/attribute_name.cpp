/*
 * Turns attribute names into small integers and back, through one table that is built on first
 * use. AllNames enters three enumerations in a fixed order, which gives their members the numbers
 * that the header computes at compile time, and then the damage sources, which share a number with
 * an attribute of the same name. Constructors that start from text look it up under the mutex and
 * add it if it is new. Entries are never removed, so a number and its text stay valid for the rest
 * of the run.
 */
#include "battle/units/attribute_name.h"

#include <deque>
#include <limits>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/error/exception.h"
#include "data/framework/named.h"
#include "data/framework/record_rows.h"

namespace rail {

namespace {

struct Names {
    std::mutex mutex;  // worker threads read records too
    // The keys of `numbers` are views into these strings. A deque does not move its elements when
    // it grows at the end, which a vector would.
    std::deque<std::string> texts;
    std::unordered_map<std::string_view, std::uint16_t> numbers;

    // Both are complete before anyone sees them, so they are read without the lock.
    std::vector<std::uint16_t> numbersOfSources;
    std::vector<std::optional<Enum_Buff::DamageSource>> sourcesByNumber;

    // The caller holds the mutex, except while the table is being built.
    std::uint16_t NumberOf(std::string_view text) {
        const auto found = numbers.find(text);
        if (found != numbers.end()) return found->second;
        // The highest number given is 65534, because the String constructor caches the number plus
        // one in 16 bits and uses 0 for "not looked up yet".
        if (texts.size() == std::numeric_limits<std::uint16_t>::max()) {
            throw OverflowException("no number is left for the attribute name \"" + std::string(text) + "\"");
        }
        const auto number = static_cast<std::uint16_t>(texts.size());
        numbers.emplace(texts.emplace_back(text), number);
        return number;
    }
};

const EnumerationRows& RowsOf(const ClassSlot& enumeration) {
    for (const DescriptionRows* description : AllDescriptions()) {
        for (const EnumerationRows* rows : description->enumerations) {
            if (rows->slot == &enumeration) return *rows;
        }
    }
    throw MissingKeyException("records/ lacks an enumeration of attribute names");
}

void AddEnumeration(Names& names, const ClassSlot& slot) {
    // The value is ignored and the position counts, so the rows have to follow the enum from 0
    // without gaps.
    for (const auto& [name, value] : RowsOf(slot).members) {
        // A duplicate name still takes a slot, so that the numbers stay aligned with the enum.
        const auto number = static_cast<std::uint16_t>(names.texts.size());
        // For a repeated name emplace keeps the earlier entry, so a look-up by text finds the
        // first number.
        names.numbers.emplace(names.texts.emplace_back(name), number);
    }
}

void AddSources(Names& names) {
    for (const auto& [name, value] : RowsOf(slotOf<Enum_Buff::DamageSource>).members) {
        const std::uint16_t number = names.NumberOf(name);
        names.numbersOfSources.push_back(number);
        // Grows the table to cover this number; the new entries stay empty unless a source fills
        // them.
        names.sourcesByNumber.resize(names.texts.size());
        names.sourcesByNumber[number] = static_cast<Enum_Buff::DamageSource>(value);
    }
}

Names& AllNames() {
    static Names& names = []() -> Names& {
        static Names made;
        // This order has to match firstOfTeam and firstOfCard in the header.
        AddEnumeration(made, slotOf<Enum_Unit::AttributeType>);
        AddEnumeration(made, slotOf<Enum_Unit::TeamAttritebuteType>);
        AddEnumeration(made, slotOf<Enum_Cards::CardPropertyType>);
        AddSources(made);
        return made;
    }();
    return names;
}

}  // namespace

AttributeName::AttributeName(const Named<Enum_Unit::AttributeType>& column)
    : AttributeName(static_cast<Enum_Unit::AttributeType>(column)) {
    // The column holds no member of the enum, so its text is interned instead.
    if (static_cast<Enum_Unit::AttributeType>(column) == static_cast<Enum_Unit::AttributeType>(NamedBase::noMember)) {
        *this = AttributeName(column.Text());
    }
}

AttributeName::AttributeName(Enum_Buff::DamageSource source)
    : _number(AllNames().numbersOfSources.at(static_cast<std::size_t>(source))) {}

AttributeName::AttributeName(const Named<Enum_Buff::DamageSource>& column)
    : AttributeName(column.IsMember() ? AttributeName(static_cast<Enum_Buff::DamageSource>(column))
                                      : AttributeName(column.Text())) {}

AttributeName::AttributeName(std::string_view text) {
    Names& names = AllNames();
    const std::lock_guard lock(names.mutex);
    _number = names.NumberOf(text);
}

std::string_view AttributeName::Text() const {
    Names& names = AllNames();
    const std::lock_guard lock(names.mutex);
    // The view may be used after the lock is released, because the string neither moves nor
    // changes.
    return names.texts[_number];
}

std::optional<Enum_Buff::DamageSource> AttributeName::AsSource() const {
    const auto& sources = AllNames().sourcesByNumber;
    // Names added after the table was built have numbers past its end and are not sources.
    return _number < sources.size() ? sources[_number] : std::nullopt;
}

}  // namespace rail
