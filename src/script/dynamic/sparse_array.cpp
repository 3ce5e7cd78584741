/*
 * Implements the script array on top of an `ElementMap`, which stores only the elements that
 * exist, while `_endIndex` records the last place and so the length. The two are separate: holes
 * may lie between elements or after the last one, and each change must update both. Stored order
 * can differ from index order, so methods differ in which they follow and in whether they skip,
 * keep or reject holes. Inserting and removing take a short path while the map is a plain list and
 * otherwise rebuild it with new indices.
 */
#include "script/dynamic/sparse_array.h"

#include <cmath>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/registry/value_class.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/value/conversion.h"
#include "script/dynamic/framework_log.h"
#include "script/dynamic/wide_cast.h"

namespace rail::as3r {

const Value AS3Array::defaultValue = Value::Undefined();

AS3Array::AS3Array(std::span<const Value> values) {
    _elements.Values().assign(values.begin(), values.end());
    // The values fill the places from 0 without holes. With none, the end is -1, which marks an
    // empty array throughout.
    _endIndex = static_cast<std::int32_t>(values.size()) - 1;
}

AS3Array::~AS3Array() {
    // Plain destruction would recurse through nested arrays; `Release` bounds the depth.
    for (Value& value : _elements.Values()) Release(value);
}

void AS3Array::SetAt(std::int32_t index, Value value) {
    _elements.Set(index, std::move(value));
    // Writing at 5 in an array of two elements makes the length 6 and leaves holes at 2, 3 and 4.
    // Writing below the end keeps the length.
    _endIndex = std::max(_endIndex, index);
}

// For methods that can't work with holes: it throws where there is no element.
Value& AS3Array::Strict(std::int32_t index) {
    Value* stored = _elements.Find(index);
    if (stored == nullptr) throw MissingKeyException("the array has no element at " + std::to_string(index));
    return *stored;
}

// Reinserts the elements in storage order, at the index that `move` returns, or drops them.
template <class Move>
static void Rebuild(ElementMap& elements, const Move& move) {
    // The map is emptied before `move` first runs, so `move` may itself add elements, as the one
    // in `insertAt` does.
    const ElementMap old = std::exchange(elements, {});
    for (std::size_t i = 0; i < old.Size(); ++i) {
        if (const std::optional<std::int32_t> index = move(old.IndexAt(i))) elements.Set(*index, old.Values()[i]);
    }
}

void AS3Array::SetLength(std::int32_t length) {
    const bool isCut = length <= _endIndex;
    _endIndex = length - 1;
    // Growing only moves the end and leaves holes. Cutting elements at 0, 1 and 9 to length 2
    // drops the one at 9, and the rebuilt map is a plain list again.
    if (!isCut) return;
    Rebuild(_elements, [&](std::int32_t index) { return index < length ? std::optional(index) : std::nullopt; });
}

std::int32_t AS3Array::push(std::span<const Value> values) {
    for (const Value& value : values) SetAt(_endIndex + 1, value);
    // Returns the last index, while `Add` returns the length: appending one value to three
    // elements gives 3 here and 4 there.
    return _endIndex;
}

std::int32_t AS3Array::pushRange(const Collection& values) {
    std::vector<Value> copies;  // `values` may be this array
    values.Each([&](const Value&, const Value& value) { copies.push_back(value); });
    return push(copies);
}

std::int32_t AS3Array::Add(Value value) {
    SetAt(_endIndex + 1, std::move(value));
    return Length();
}

std::int32_t AS3Array::unshift(std::span<const Value> values) {
    // Built aside, so that a hole, at which `Strict` throws, leaves the array as it was.
    ElementMap elements;
    for (const Value& value : values) elements.Set(static_cast<std::int32_t>(elements.Size()), value);
    for (std::size_t i = 0; i < _elements.Size(); ++i) {
        elements.Set(static_cast<std::int32_t>(elements.Size()), Strict(static_cast<std::int32_t>(i)));
    }
    _elements = std::move(elements);
    _endIndex += static_cast<std::int32_t>(values.size());
    return Length();
}

Value AS3Array::pop() {
    if (_endIndex == -1) {
        throw InvalidOperationException("数组为空，无法使用pop(), dic.Count = " + std::to_string(_elements.Size()));
    }
    return removeAt(_endIndex);
}

// An empty array gives null here, whereas `pop` throws.
Value AS3Array::shift() { return _endIndex == -1 ? Value() : removeAt(0); }

void AS3Array::insertAt(std::int32_t index, const Value& element) {
    const Value kept = element;  // a copy, since it may refer to an element
    // A negative index counts from the end and stops at the start: with length 5, -2 becomes 3 and
    // -9 becomes 0.
    if (index < 0) index = std::max(index + Length(), 0);
    if (index <= _endIndex) {
        // In a plain list the vector moves the later elements, and their indices follow from their
        // positions.
        if (_elements.IsList() && static_cast<std::size_t>(index) < _elements.Size()) {
            _elements.Values().insert(_elements.Values().begin() + index, kept);
            ++_endIndex;
            return;
        }
        Rebuild(_elements, [&](std::int32_t old) {
            if (old < index) return std::optional(old);
            // Stored before the elements after it, because `splice` renumbers in storage order.
            _elements.Set(index, kept);
            return std::optional(old + 1);
        });
        ++_endIndex;
    }
    // Beyond the end this places the element without moving others. After a rebuild it stores the
    // element if only holes followed, and otherwise writes the same value again.
    SetAt(index, kept);
}

Value AS3Array::removeAt(std::int32_t index) {
    const Value* stored = _elements.Find(index);
    // Removing at a hole returns undefined and leaves the elements and the length unchanged.
    if (stored == nullptr) return defaultValue;
    const Value removed = *stored;
    if (_elements.IsList()) {
        _elements.Values().erase(_elements.Values().begin() + index);
    } else {
        Rebuild(_elements, [&](std::int32_t old) {
            // Later elements move down by one: removing 3 from the indices 1, 3 and 7 leaves 1 and
            // 6.
            return old == index ? std::nullopt : std::optional(old < index ? old : old - 1);
        });
    }
    --_endIndex;
    return removed;
}

// Removes at most one element, the first match in stored order.
void AS3Array::Remove(const Value& value) {
    for (std::size_t i = 0; i < _elements.Size(); ++i) {
        if (!_elements.Values()[i].IsSameAs(value)) continue;
        removeAt(_elements.IndexAt(i));
        return;
    }
}

void AS3Array::Clear() {
    _endIndex = -1;
    // The old elements die when the function returns, so destructors that reach this array find it
    // already empty.
    const ElementMap old = std::exchange(_elements, {});
}

// On a, b, c, d, e, a call with start 1, count 2 and the value x returns b, c and leaves a, x, d,
// e.
Shared<AS3Array> AS3Array::splice(std::int32_t startIndex, std::int32_t deleteCount, std::span<const Value> values) {
    if (deleteCount < 0) throw ArgumentException("Array splice deleteCount is uint.");
    auto removed = MakeShared<AS3Array>();
    // Copied because the arguments may refer to elements of this array, which is emptied below.
    const std::vector<Value> inserted(values.begin(), values.end());
    std::int32_t start = startIndex;
    if (deleteCount > 0) {
        if (start < 0) start += Length();
        // Computed in 64 bits, since a large count meaning "all the rest" would overflow 32.
        const std::int64_t end = std::int64_t{start} + deleteCount;
        const std::int64_t last = end > maxInt ? Length() : end;
        const ElementMap old = std::exchange(_elements, {});
        _endIndex = -1;
        // Both arrays are refilled in stored order with `Add`, so holes disappear. With a count of
        // 0 this step is skipped and they stay.
        for (std::size_t i = 0; i < old.Size(); ++i) {
            const std::int32_t index = old.IndexAt(i);
            (index >= start && index < last ? *removed : *this).Add(old.Values()[i]);
        }
    }
    // A negative start must be resolved against the length before the removal. That was done above
    // if elements were removed; otherwise the length is still the original one.
    if (start < 0) start = std::max(deleteCount > 0 ? start : start + Length(), 0);
    for (const Value& value : inserted) insertAt(start++, value);
    return removed;
}

Shared<AS3Array> AS3Array::slice(std::int32_t startIndex, std::int32_t endIndex) const {
    const auto stored = static_cast<std::int32_t>(_elements.Size());
    auto part = MakeShared<AS3Array>();
    // Both bounds are capped at the number of stored elements, so 1 to 100 on three elements gives
    // the last two. A hole in the range throws.
    for (std::int32_t i = std::min(startIndex, stored); i < std::min(endIndex, stored); ++i) part->Add(Strict(i));
    return part;
}

Shared<AS3Array> AS3Array::concat(std::span<const Value> values) const {
    auto joined = MakeShared<AS3Array>();
    const auto spread = [&](const AS3Array& array) {
        // Indices move by the length so far, so holes survive: after an array of length 3, the
        // next array's element 0 lands at 3.
        const std::int32_t offset = joined->Length();
        for (std::size_t i = 0; i < array._elements.Size(); ++i) {
            const std::int32_t index = array._elements.IndexAt(i) + offset;
            // Indices from 0 to the end can't collide, because each array starts after the
            // previous one's end. Only an element outside that range can.
            if (joined->_elements.Find(index) != nullptr) {
                throw DuplicateKeyException("the joined array already has an element at " + std::to_string(index));
            }
            joined->_elements.Set(index, array._elements.Values()[i]);
        }
        joined->_endIndex += array.Length();
    };
    spread(*this);
    for (const Value& value : values) {
        if (const auto* array = dynamic_cast<const AS3Array*>(value.GetObject())) {
            spread(*array);
        } else {
            joined->Add(value);
        }
    }
    return joined;
}

Shared<AS3Array> AS3Array::filter(const Callback& callback) const {
    auto results = MakeShared<AS3Array>();
    forEach([&](const Value& element, const Value& rest) {
        results->Add(callback(element, rest));
        return Value();
    });
    return results;
}

Shared<AS3Array> AS3Array::map(const Callback& callback, const Value&) const {
    auto results = MakeShared<AS3Array>();
    const std::vector<Value> stored = _elements.Values();  // the callback may change the array
    for (const Value& value : stored) results->Add(callback(value, {}));
    return results;
}

void AS3Array::forEach(const Callback& callback) const {
    const auto stored = static_cast<std::int32_t>(_elements.Size());
    // The count is fixed beforehand, so elements appended by the callback aren't visited. The copy
    // stays valid if the callback replaces the element.
    for (std::int32_t i = 0; i < stored; ++i) callback(Value((*this)[i]), {});
}

bool AS3Array::Contains(const Value& value) const {
    return std::ranges::find(_elements.Values(), value) != _elements.Values().end();
}

std::int32_t AS3Array::indexOf(const Value& searchElement, std::int32_t) const {
    if (searchElement.IsNull()) return -1;
    std::int32_t first = -1;
    for (std::size_t i = 0; i < _elements.Size(); ++i) {
        const std::int32_t index = _elements.IndexAt(i);
        // Stored order may not be index order, so a sparse array is searched to the end for the
        // lowest index. With equal elements stored at 7 and then 2, the result moves from 7 to 2.
        if (index < 0 || index > _endIndex || (first != -1 && index > first)) continue;
        if (_elements.Values()[i] != searchElement) continue;
        if (_elements.IsList()) return index;
        first = index;
    }
    return first;
}

std::int32_t AS3Array::lastIndexOf(const Value& searchElement, std::int32_t fromIndex) const {
    if (searchElement.IsNull()) return -1;
    std::int32_t last = -1;
    for (std::size_t i = 0; i < _elements.Size(); ++i) {
        const std::int32_t index = _elements.IndexAt(i);
        // `fromIndex` is inclusive and can only narrow the range. Matches need strict sameness
        // here, while `indexOf` compares with `!=`.
        const bool isInside = index >= 0 && index <= std::min(_endIndex, fromIndex);
        if (isInside && index > last && _elements.Values()[i].IsSameAs(searchElement)) last = index;
    }
    return last;
}

std::int32_t AS3Array::IndexOf(const Value& value) const {
    for (std::size_t i = 0; i < _elements.Size(); ++i) {
        // Returns the first match in stored order: with the same value stored at 7 and then 2 it
        // gives 7, where `indexOf` gives 2.
        if (_elements.Values()[i].IsSameAs(value)) return _elements.IndexAt(i);
    }
    return -1;
}

AS3Array& AS3Array::reverse() {
    // Rounding up includes the middle element, which swaps with itself: length 5 swaps 0 with 4, 1
    // with 3 and 2 with 2. So `Strict` checks each place for a hole.
    for (std::int32_t i = 0; i < (Length() + 1) / 2; ++i) std::swap(Strict(i), Strict(_endIndex - i));
    return *this;
}

std::string AS3Array::join(std::string_view separator) const {
    // Must come before any element is written, since an element may lead back to this array.
    const Writing writing(*this);
    if (writing.IsCutShort()) return "...";
    // The loop visits holes too, so a huge, nearly empty array has to be rejected first.
    CheckHoles();
    std::string text;
    constexpr std::size_t longestText =
        1 << 26;  // arrays that hold the same array twice, and so on, expand exponentially
    for (std::int32_t i = 0; i <= _endIndex; ++i) {
        if (text.size() > longestText) throw OverflowException("the text of an array is too long");
        if (i > 0) text += separator;
        AppendTextOf(text, (*this)[i]);
    }
    return text;
}

std::string AS3Array::print() const {
    std::string text;
    if (_endIndex == -1) return text;
    // Follows stored order and leaves out holes: "a" at 0 and "b" at 3 give "0: a | 3: b".
    for (std::size_t i = 0; i < _elements.Size(); ++i) {
        const std::int32_t index = _elements.IndexAt(i);
        if (index != 0) text += " | ";
        text += std::to_string(index) + ": ";
        AppendTextOf(text, _elements.Values()[i]);
    }
    return text;
}

Value AS3Array::getObject(std::int32_t index, const Value& valueOnUndefined) const {
    const Value* stored = _elements.Find(index);
    // The fallback is only for holes; an element stored as undefined is returned as it is.
    // `getElement` turns that into null instead.
    return stored == nullptr ? valueOnUndefined : *stored;
}

String AS3Array::getString(std::int32_t index, const String& valueOnUndefined) const {
    const Value* stored = _elements.Find(index);
    return stored == nullptr ? valueOnUndefined : TextOf(*stored);
}

Value AS3Array::getElement(std::int32_t index) const {
    const Value& element = (*this)[index];
    return element.IsUndefined() ? Value() : element;
}

bool AS3Array::getBoolean(std::int32_t index) const { return WideCast::ToBoolean((*this)[index]); }
std::int32_t AS3Array::getInt(std::int32_t index) const { return ConvertTo<std::int32_t>((*this)[index]); }
std::uint32_t AS3Array::getUint(std::int32_t index) const { return ConvertTo<std::uint32_t>((*this)[index]); }
double AS3Array::getDouble(std::int32_t index) const { return ConvertTo<double>((*this)[index]); }
float AS3Array::getFloat(std::int32_t index) const { return ConvertTo<float>((*this)[index]); }

Value AS3Array::getValue(const Value& object, std::string_view fieldName) {
    if (object.IsNull()) {
        TZKRLogDebugger::Log("Array::getValue obj == null!!");
        return {};
    }
    // A declared field of the object's class takes precedence over a collection member of the same
    // name.
    if (const Field* field = ClassOf(object).FindField(fieldName)) return field->Get(SelfOf(object));
    const Collection* collection = object.GetCollection();
    return collection == nullptr ? Value() : collection->FindMember(fieldName);
}

Shared<ValueList> AS3Array::Keys() const {
    auto keys = MakeShared<ValueList>();
    for (std::size_t i = 0; i < _elements.Size(); ++i) keys->items.emplace_back(_elements.IndexAt(i));
    return keys;
}

Shared<ValueList> AS3Array::Values() const { return MakeShared<ValueList>(_elements.Values()); }

void AS3Array::CheckHoles(std::size_t length, std::size_t stored) {
    constexpr std::size_t mostHoles = 1 << 22;
    // Limits the holes, not the length. One element at index 10000000 makes the length 10000001,
    // above the limit of 1 + 4194304, while a full array of that length passes.
    if (length <= stored + mostHoles) return;
    throw OverflowException(Format("an array of {0} places is nearly empty: it holds {1}", length, stored));
}

Shared<ValueList> AS3Array::ToNativeArray() const {
    CheckHoles();
    auto list = MakeShared<ValueList>();
    list->items.reserve(Count());
    for (std::int32_t i = 0; i <= _endIndex; ++i) list->items.push_back((*this)[i]);
    return list;
}

Value AS3Array::Find(const Value& key) const {
    if (key.Kind() == ValueKind::Int32) return (*this)[static_cast<std::int32_t>(key.Integer())];
    // Other keys go through their text, so the string "3" reaches element 3. Text that isn't an
    // integer finds undefined here and stores nothing in `Set`.
    const auto index = TryParse<std::int32_t>(TextOf(key));
    return index ? (*this)[*index] : defaultValue;
}

void AS3Array::Set(const Value& key, const Value& value) {
    if (key.Kind() == ValueKind::Int32) return SetAt(static_cast<std::int32_t>(key.Integer()), value);
    if (const auto index = TryParse<std::int32_t>(TextOf(key))) SetAt(*index, value);
}

void AS3Array::Each(const Visit& visit) const {
    // Passes references to the live elements, so `visit` must not change the array; `pushRange`
    // copies for that reason.
    for (std::size_t i = 0; i < _elements.Size(); ++i) visit(_elements.IndexAt(i), _elements.Values()[i]);
}

void AS3Array::ForEachHeld(const std::function<void(const Value&)>& visit) const {
    // Reports a value once for each place that holds it, as `ScriptContext::Collect` needs in
    // order to subtract every reference.
    for (const Value& value : _elements.Values()) visit(value);
}

}  // namespace rail::as3r
