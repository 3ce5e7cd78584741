/*
 * Gives a vector-backed sequence its indexing, searching, slicing, editing, and stack and queue
 * operations. Positional reads such as `First`, `Last` and `Sub` go through `operator[]`, so they
 * share its policy for a bad index, while `TryGet` and `GetIfExist` test the index themselves and
 * don't throw for it. Edits work directly on `_items` and end in `Me()`, which lets calls be
 * chained on the derived type. `Parse`, `Sub`, `Left`, `Right` and `Clone` build a separate `Seq`.
 */
#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <utility>
#include <vector>

#include "base/error/exception.h"
#include "script/containers/item_list.h"

namespace rail::containers {

// The item type must be exactly `T`, not merely convertible to it: a list of `int` isn't accepted
// where `T` is `double`. This also keeps the list overloads from competing with those that take a
// single item.
template <class List, class T>
concept ItemsOf = requires(const List& list) {
    { *list.begin() } -> std::convertible_to<T>;
    requires std::same_as<std::remove_cvref_t<decltype(*list.begin())>, T>;
    list.end();
};

// Access, search and editing for both `Seq` types. `Rules` supplies the `Seq` and `Map` types, the random source
// (`Draw`), and whether reading past the end returns a default value (`isLenient`).
//
// Mutating methods return the sequence itself. Methods that return a new sequence leave this one unchanged.
template <class Rules, class T>
class SeqItems : public ItemList<T> {
protected:
    using ItemList<T>::_items;

public:
    using Seq = typename Rules::template Seq<T>;
    using typename ItemList<T>::Reference;

    SeqItems() = default;
    SeqItems(std::initializer_list<T> items) : ItemList<T>(items) {}
    template <ItemsOf<T> Items>
    SeqItems(const Items& list) : ItemList<T>(std::vector<T>(list.begin(), list.end())) {}
    explicit SeqItems(const T& defaultValue, std::int32_t length = 1) {
        // Checked first because `assign` takes an unsigned size, which would turn -1 into an
        // enormous length.
        if (length < 0) ThrowOutOfRange(length, 0);
        _items.assign(length, defaultValue);
    }
    static Seq Parse(std::vector<T> array) { return Seq(std::move(array)); }
    // Calls `func` with 0, 1, up to `times` - 1 and keeps the results in that order. A zero or
    // negative `times` gives an empty sequence.
    template <std::invocable<std::int32_t> Function>
    static Seq Parse(std::int32_t times, Function func) {
        Seq made;
        for (std::int32_t i = 0; i < times; ++i) made.Add(func(i));
        return made;
    }

    // One shared instance per type. It isn't protected against modification.
    static Seq& Empty() {
        static Seq empty;
        return empty;
    }
    // Lives as long as the program, so readers can refer to it when there is no item to return.
    static const T& Default() {
        static const T value{};
        return value;
    }

    bool IsEmpty() const { return _items.empty(); }
    std::int32_t GetCount() const { return static_cast<std::int32_t>(_items.size()); }
    std::int32_t LastIndex() const { return GetCount() - 1; }
    Seq Clone() const { return Seq(_items); }
    std::vector<T> AsArray() const { return _items; }
    template <class Array>
    Seq& CopyTo(Array& array, std::int32_t arrayIndex) {
        if (arrayIndex < 0) ThrowOutOfRange(arrayIndex, array.size());
        // The check above makes the index non-negative before it enters this unsigned sum. Copying
        // 3 items to index 2 needs an array of at least 5.
        if (array.size() < arrayIndex + _items.size())
            throw ArgumentException("the array is too small for the sequence");
        std::copy(_items.begin(), _items.end(), array.begin() + arrayIndex);
        return Me();
    }

    Reference operator[](std::int32_t index) const {
        // The cast turns a negative index into a huge one (-1 becomes 4294967295), so a single
        // comparison rejects both ends.
        if (static_cast<std::uint32_t>(index) < _items.size()) [[likely]]
            return _items[index];
        // A negative index throws under either kind of rules. Leniency covers only reading past
        // the end.
        if (!Rules::isLenient || index < 0) ThrowOutOfRange(index, _items.size());
        return Default();
    }
    Reference GetItem(std::int32_t index) const { return (*this)[index]; }
    Seq& SetItem(std::int32_t index, const T& value) {
        // Writing past the end grows a lenient sequence and fills the gap with default values:
        // with 2 items, setting index 4 makes 5, and items 2 and 3 are defaults. A negative index
        // falls through to the check below.
        if (Rules::isLenient && index >= GetCount()) {
            T kept = value;  // a copy, since it may refer to an item
            _items.resize(static_cast<std::size_t>(index) + 1);
            _items[index] = std::move(kept);
            return Me();
        }
        this->CheckIndex(index);
        _items[index] = value;
        return Me();
    }

    // For untyped access. Only the scripts' sequences can grow this way.
    void SetCount(std::int32_t count) override {
        if (Rules::isLenient && count < 0) ThrowOutOfRange(count, _items.size());
        // Strict rules cap the count at the current one, so the sequence can shrink but not grow:
        // with 3 items, 5 leaves 3 and -1 leaves none. The throw above keeps the bounds of `clamp`
        // in order for the lenient case.
        const std::int32_t most = Rules::isLenient ? count : GetCount();
        _items.resize(std::clamp(count, 0, most));
    }

    Reference First() const { return (*this)[0]; }
    Reference Second() const { return (*this)[1]; }
    Reference Third() const { return (*this)[2]; }
    Reference The4th() const { return (*this)[3]; }
    Reference Last() const {
        // Without this, the lenient case would report index -1 as out of range. Strict rules do
        // get that error, from `operator[]`.
        if (Rules::isLenient && IsEmpty()) throw Exception("Seq::Last Error! Count == 0");
        return (*this)[LastIndex()];
    }
    // These return a default value if the sequence is empty.
    Reference FirstOrDefault() const { return IsEmpty() ? Default() : First(); }
    // Only emptiness is tested here. With one item, index 1 is still read through `operator[]`, so
    // the rules decide between a default value and an exception.
    Reference SecondOrDefault() const { return IsEmpty() ? Default() : Second(); }
    Reference ThirdOrDefault() const { return IsEmpty() ? Default() : Third(); }
    Reference The4thOrDefault() const { return IsEmpty() ? Default() : The4th(); }
    Reference LastOrDefault() const { return IsEmpty() ? Default() : Last(); }

    // Overwrites `item` even on failure, with the default value. A negative index is a failure
    // too, not an exception.
    bool TryGet(std::int32_t index, T& item) const {
        const bool exists = static_cast<std::uint32_t>(index) < _items.size();
        item = exists ? _items[index] : Default();
        return exists;
    }
    T GetIfExist(std::int32_t index, const T& defaultValue) const {
        return static_cast<std::uint32_t>(index) < _items.size() ? _items[index] : defaultValue;
    }
    T TryGetItem(std::int32_t index, const T& val) const { return GetIfExist(index, val); }

    Reference Rand() const {
        if (IsEmpty()) ThrowEmptyForRandom();
        // The drawn number is used unchecked, so `Draw` must return 0 to count - 1. That range is
        // empty for a count of 0, hence the check above.
        return _items[Rules::Draw(GetCount())];
    }
    Reference RandOrDefault() const { return IsEmpty() ? Default() : Rand(); }
    T RandItem(const T& defaultValue) const { return IsEmpty() ? defaultValue : Rand(); }

    Seq Sub(std::int32_t begin, std::int32_t length) const {
        Seq part;
        // The 64-bit sum can't overflow when `length` is close to the largest int. The end is cut
        // to the count: with 5 items, `Sub(3, 10)` ends at 5 and returns items 3 and 4. A negative
        // `begin` with a positive `length` throws at the first read.
        const std::int64_t end = std::min<std::int64_t>(std::int64_t{begin} + length, GetCount());
        for (std::int64_t i = begin; i < end; ++i) part.Add((*this)[static_cast<std::int32_t>(i)]);
        return part;
    }
    Seq Left(std::int32_t amount) const { return amount < GetCount() ? Sub(0, amount) : Clone(); }
    Seq Right(std::int32_t amount) const {
        // With 5 items, `Right(2)` is `Sub(3, 2)`. A negative amount counts as 0 for the start,
        // which avoids overflow in the subtraction, and then gives an empty sequence.
        return amount < GetCount() ? Sub(GetCount() - std::max(amount, 0), amount) : Clone();
    }

    std::int32_t IndexOf(const T& item) const {  // -1 if not found
        for (std::size_t i = 0; i < _items.size(); ++i) {
            if (AreEqual<T>(_items[i], item)) return static_cast<std::int32_t>(i);
        }
        return -1;
    }
    bool Contains(const T& item) const { return IndexOf(item) >= 0; }
    // Uses `Compare` rather than equality.
    bool Has(const T& item) const {
        return std::any_of(_items.begin(), _items.end(), [&](Reference own) { return Compare<T>(own, item) == 0; });
    }
    bool ContainsInt(std::int32_t item) const {
        // Enums and floating-point numbers never match here.
        const auto isEqual = [&](Reference own) {
            if constexpr (std::same_as<T, std::int32_t>) return own == item;
            // Thrown only when there is an item to compare. An empty sequence simply returns
            // false.
            if constexpr (std::is_enum_v<T>)
                throw ArgumentException("can't compare an enumeration's member with a number");
            return Compare(ToValue<T>(own), Value(item)) == 0;
        };
        return std::any_of(_items.begin(), _items.end(), isEqual);
    }

    Seq& Add(T item) {
        _items.push_back(std::move(item));
        return Me();
    }
    // Adds only items that aren't already present.
    Seq& Append(const T& t) { return Contains(t) ? Me() : Add(t); }
    template <ItemsOf<T> Items>
    Seq& Append(const Items& items) {
        // Each item is checked against the sequence as it grows, so repeats within `items` are
        // dropped too: appending 2, 2, 1 to [1] gives [1, 2].
        for (const auto& item : items) Append(T(item));
        return Me();
    }
    Seq& Insert(std::int32_t index, T item) {
        // An index equal to the count is allowed and appends.
        if (index != GetCount()) this->CheckIndex(index);
        _items.insert(_items.begin() + index, std::move(item));
        return Me();
    }
    Seq& RemoveAt(std::int32_t index) {
        this->CheckIndex(index);
        _items.erase(_items.begin() + index);
        return Me();
    }
    Seq& RemoveItem(const T& item) {  // the first match
        const std::int32_t index = IndexOf(item);
        // Without a match, the sequence stays as it is and nothing is thrown.
        return index < 0 ? Me() : RemoveAt(index);
    }
    Seq& Clear() {
        _items.clear();
        return Me();
    }

    Seq& PushFirst(T t) { return Insert(0, std::move(t)); }
    Seq& PushLast(T t) { return Add(std::move(t)); }
    // These four return a default value if the sequence is empty.
    T PopFirst() { return IsEmpty() ? Default() : Take(0); }
    T PopLast() { return IsEmpty() ? Default() : Take(LastIndex()); }
    Seq& PopFirst(T& item) {
        item = PopFirst();
        return Me();
    }
    Seq& PopLast(T& t) {
        t = PopLast();
        return Me();
    }
    // The stack pushes and pops at the back. The queue pushes at the front and pops at the back,
    // so `QueuePush(1)` and `QueuePush(2)` give [2, 1], and `QueuePop` returns 1.
    T StackPush(const T& t) {
        PushLast(t);
        return t;
    }
    T StackPop() { return PopLast(); }
    T QueuePush(const T& t) {
        PushFirst(t);
        return t;
    }
    T QueuePop() { return PopLast(); }

    // Prepends each item in turn, so the last one ends up first. Returns the new count.
    template <std::convertible_to<T>... Items>
    std::int32_t unshift(Items&&... org) {
        (PushFirst(std::forward<Items>(org)), ...);
        return GetCount();
    }
    std::int32_t unshift(std::span<const Value> org) {
        // Same order as above. If an item can't be converted and this throws, the ones before it
        // have already been added.
        for (const Value& item : org) PushFirst(Exactly<T>(item));
        return GetCount();
    }

protected:
    // An unchecked downcast: the object must really be a `Seq`, so this class is usable only as
    // its base.
    Seq& Me() { return static_cast<Seq&>(*this); }

    template <ItemsOf<T> Items>
    Seq& AddAll(const Items& items) {
        if constexpr (std::same_as<Items, Seq>) {
            // A vector can't insert a range of its own items, because growing invalidates the
            // iterators. The copy is a plain vector, so the nested call skips this branch.
            if (&items == this) return AddAll(items.AsArray());
        }
        _items.insert(_items.end(), items.begin(), items.end());
        return Me();
    }

private:
    // Doesn't check the index, so callers must rule out an empty sequence first.
    T Take(std::int32_t index) {
        T item = std::move(_items[index]);
        _items.erase(_items.begin() + index);
        return item;
    }
};

}  // namespace rail::containers
