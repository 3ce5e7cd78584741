/*
 * Defines the two concrete sequence types on top of the shared `SeqSorting` base. Each passes it a
 * rules struct, through which the base finds the sibling types for its results and the source of
 * its random draws. The script type adds array-style methods, which mostly forward to the base's
 * adding, inserting and popping, and brings its own `splice` and merge sort. A script list of
 * `Value` also lets its items be visited and released through `Holder`.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "script/containers/seq_sorting.h"
#include "script/dynamic/script_context.h"

// The script framework's and the game's sequence types. They differ only in this file and in their `Rules`.
namespace rail::as3r {

// Declared ahead, because `SeqRules` names both templates before either is defined.
template <class T>
class Seq;
template <class K, class V>
class Map;

// The base classes build their results through this: `Map` and `Partition` return a `Rules::Seq`,
// `Classify` fills a `Rules::Map`, and `Shuffle` calls `Draw` for each position.
struct SeqRules {
    template <class T>
    using Seq = as3r::Seq<T>;
    template <class K, class V>
    using Map = as3r::Map<K, V>;

    static constexpr bool isLenient = true;
    static std::int32_t Draw(std::int32_t count);
};

// Only a list of `Value` can form a reference cycle, so typed lists aren't `Holder`s.
class NotAHolder {};
// `List` must be the class that derives from this one, or the casts below are invalid.
template <class List>
class HoldsValues : public Holder {
public:
    void ForEachHeld(const std::function<void(const Value&)>& visit) const override {
        for (const Value& item : static_cast<const List&>(*this)) visit(item);
    }
    void ReleaseHeld() override { static_cast<List&>(*this).Clear(); }
};

// The script framework's list. Reading past the end returns a default value, and writing there grows it. Its methods
// have the scripts' array names.
template <class T>
class Seq : public containers::SeqSorting<SeqRules, T>,
            public std::conditional_t<std::is_same_v<T, Value>, HoldsValues<Seq<T>>, NotAHolder> {
    using Base = containers::SeqSorting<SeqRules, T>;
    using Base::_items;

public:
    using Base::Base;
    Seq() = default;
    Seq(const Seq&) = default;
    // Must be spelled out, because the declared destructor suppresses the implicit moves and lists
    // would be copied instead.
    Seq(Seq&&) = default;
    Seq& operator=(const Seq&) = default;
    Seq& operator=(Seq&&) = default;
    // Hands over each item while `_items` still exists, as the base that owns the vector is
    // destroyed afterwards.
    ~Seq() override {
        if constexpr (std::is_same_v<T, Value>) {
            for (Value& item : _items) this->Release(item);
        }
    }
    // With `fix`, `len` only reserves capacity, so `Seq(8, true)` still has length 0. Without it,
    // `len` is ignored, even if negative.
    Seq(std::int32_t len, bool fix) {
        if (!fix) return;
        if (len < 0) containers::ThrowOutOfRange(len, 0);
        _items.reserve(len);
    }

    std::int32_t length() const { return this->GetCount(); }
    // Shrinking drops items from the end. Growing from 2 to 5 appends three value-initialized
    // items.
    void SetLength(std::int32_t n) {
        if (n < 0) containers::ThrowOutOfRange(n, _items.size());
        _items.resize(n);
    }

    Seq& AddEnumerable(const containers::ItemsOf<T> auto& items) { return this->AddAll(items); }
    using Base::Append;
    // If the list already has an equal item, nothing is inserted and that item keeps its position.
    Seq& Append(std::int32_t ind, const T& t) { return this->Contains(t) ? *this : this->Insert(ind, t); }

    template <std::convertible_to<T>... Items>
    std::int32_t push(Items&&... org) {
        (this->Add(std::forward<Items>(org)), ...);
        return length();
    }
    // Takes boxed items. The first one of another type throws, and those before it stay in the
    // list.
    std::int32_t push(std::span<const Value> org) {
        for (const Value& item : org) this->Add(containers::Exactly<T>(item));
        return length();
    }
    T pop() { return this->PopLast(); }
    T shift() { return this->PopFirst(); }
    // Works on a clone, so this list stays unchanged. `AddAll` returns a reference, and the move
    // avoids copying the clone.
    Seq concat(const containers::ItemsOf<T> auto& value) const { return std::move(this->Clone().AddAll(value)); }
    // A start past the end appends. A range that extends past the end throws.
    Seq& splice(std::int32_t startIndex, std::uint32_t deleteCount, const std::vector<T>& values = {}) {
        if (startIndex >= length()) return this->AddAll(values);
        // The sign is tested first, so the unsigned subtraction can't wrap. It gives the items
        // left from the start: 4 - 1 = 3.
        if (startIndex < 0 || deleteCount > _items.size() - startIndex) {
            containers::ThrowOutOfRange(std::int64_t{startIndex} + deleteCount, _items.size());
        }
        // Erasing returns the position after the gap, where the new items belong. Taking 2 items
        // at 1 from 1 2 3 4 leaves 1 4, and inserting 9 gives 1 9 4.
        const auto at = _items.erase(_items.begin() + startIndex, _items.begin() + startIndex + deleteCount);
        _items.insert(at, values.begin(), values.end());
        return *this;
    }
    // An index past the end becomes the length, so the item is appended. A negative one reaches
    // `Insert` as it is.
    void insertAt(std::int32_t index, const T& item) { this->Insert(std::min(index, length()), item); }
    T removeAt(std::int32_t index) {
        // Copied first, since the removal overwrites or destroys the original.
        T item = (*this)[index];
        this->RemoveAt(index);
        return item;
    }
    std::string join(std::string_view joinObj) const {
        std::string text;
        for (std::size_t i = 0; i < _items.size(); ++i) {
            // `AppendItem` adds nothing for null, so without this check a missing item would look
            // like empty text.
            if (containers::IsAbsent<T>(_items[i])) {
                throw NullReferenceException("the item at " + std::to_string(i) + " is null and can't be joined");
            }
            if (i > 0) text += joinObj;
            containers::AppendItem<T>(text, _items[i]);
        }
        return text;
    }

    // A stable sort.
    template <class Comparison>
    void sort(Comparison fun) {
        // Sorts a copy, so the list keeps its old order if the comparison throws.
        _items = MergeSort(_items, fun);
    }
    template <class Comparison>
    static std::vector<T> MergeSort(std::vector<T> source, Comparison comparison) {
        std::vector<T> scratch = source;
        SortInto(source, scratch, 0, source.size(), comparison);
        return source;
    }

    Seq<Value> ToObjectSeq() const { return this->Map(containers::ToValue<T>); }

    bool fixed_ = false;  // set by scripts, but has no effect

private:
    // Both vectors must start with the same items.
    template <class Comparison>
    static void SortInto(std::vector<T>& into, std::vector<T>& from, std::size_t begin, std::size_t end,
                         Comparison& comparison) {
        // A single item needs no move, since `into` already holds it.
        if (end - begin < 2) return;
        const std::size_t middle = begin + (end - begin) / 2;
        // The vectors swap roles at each level: the halves are sorted into `from` and then merged
        // into `into`, which saves copying back.
        SortInto(from, into, begin, middle, comparison);
        SortInto(from, into, middle, end, comparison);
        std::size_t left = begin;
        std::size_t right = middle;
        for (std::size_t i = begin; i < end; ++i) {
            // A tie takes the left item, which keeps the sort stable. Merging 2 5 with 2 3 takes
            // the left 2, the right 2 and 3, and then 5 without a comparison, as the right half is
            // used up.
            const bool isLeft = left < middle && (right == end || comparison(from[left], from[right]) <= 0);
            into[i] = std::move(from[isLeft ? left++ : right++]);
        }
    }
};

}  // namespace rail::as3r

namespace rail::vj {

template <class T>
class Seq;
template <class K, class V>
class Map;

struct SeqRules {
    template <class T>
    using Seq = vj::Seq<T>;
    template <class K, class V>
    using Map = vj::Map<K, V>;

    static constexpr bool isLenient = false;
    static std::int32_t Draw(std::int32_t count);
};

// The game's list. An out-of-range index throws.
template <class T>
class Seq : public containers::SeqSorting<SeqRules, T> {
    using Base = containers::SeqSorting<SeqRules, T>;

public:
    using Base::Base;

    using Base::Add;
    // Without the using-declaration above, this overload would hide the base's `Add` for a single
    // item.
    Seq& Add(const containers::ItemsOf<T> auto& items) { return this->AddAll(items); }

    std::string ToString() const {  // "Seq<Int32>(3): 1 2 3"
        std::string text = containers::SeqTitle<T>(Base::_items.size());
        for (const auto& item : Base::_items) {
            text += ' ';
            // Written here because `AppendItem` adds nothing for null.
            if (containers::IsAbsent<T>(item)) text += "null";
            containers::AppendItem<T>(text, item);
        }
        return text;
    }
    std::string ToText() const override { return ToString(); }
};

}  // namespace rail::vj
