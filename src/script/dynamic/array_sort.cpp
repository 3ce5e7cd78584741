/*
 * Implements the sorting methods of `AS3Array`. Sorts by options or by fields meet in `SortBy`,
 * which computes keys for each element, orders the elements and writes them back. A native
 * comparison goes straight to `Exchange`, and a script's callable goes to `MergeSort`. The
 * algorithms place equal elements differently, so they aren't interchangeable.
 */
#include <algorithm>

#include "base/error/exception.h"
#include "base/value/callable.h"
#include "base/value/conversion.h"
#include "script/dynamic/culture_order.h"
#include "script/dynamic/sparse_array.h"

namespace rail::as3r {

// The sort key: a member of the elements or, without a name, the elements themselves.
struct AS3Array::SortField {
    String name;
    // Compared as a whole with `NUMERIC` and `DESCENDING`, not bit by bit. Other values mean
    // ascending text order.
    std::int32_t options;
};

namespace {

// An element with one key for each field.
struct Sorted {
    struct Key {
        String text;
        std::string order;
        double number = 0;
    };

    Value element;
    std::vector<Key> keys;
};

Sorted::Key MakeKey(const Value& member, std::int32_t options) {
    const String text = TextOf(member);
    // The text is kept for numeric keys too, because `SortBy` uses it to decide whether the next
    // field counts.
    if (options == AS3Array::NUMERIC) return {.text = text, .order = {}, .number = ConvertTo<double>(member)};
    return {.text = text, .order = CultureKey(text), .number = 0};
}

// Strict: equal keys aren't later in either direction.
bool IsLater(const Sorted::Key& one, const Sorted::Key& two, std::int32_t options) {
    if (options == AS3Array::NUMERIC) return one.number > two.number;
    return options == AS3Array::DESCENDING ? one.order < two.order : one.order > two.order;
}

// Scripts rely on the order that this exact algorithm gives to equal elements.
template <class Item, class IsOutOfOrder>
void Exchange(std::vector<Item>& items, const IsOutOfOrder& isOutOfOrder) {
    // Compares each place with all later ones and swaps at once, so equal elements may change
    // order: in [2a, 2b, 1], the 1 trades places with 2a, which gives [1, 2b, 2a]. The number of
    // comparisons grows with the square of the size.
    for (std::size_t i = 0; i < items.size(); ++i) {
        for (std::size_t j = i + 1; j < items.size(); ++j) {
            if (isOutOfOrder(items[i], items[j])) std::swap(items[i], items[j]);
        }
    }
}

// A stable merge sort.
std::vector<Value> MergeSort(std::vector<Value> source, Callable& comparison) {
    if (source.size() < 2) return source;
    const auto middle = source.begin() + static_cast<std::ptrdiff_t>(source.size() / 2);
    const std::vector<Value> left = MergeSort({source.begin(), middle}, comparison);
    const std::vector<Value> right = MergeSort({middle, source.end()}, comparison);

    std::vector<Value> merged;
    std::size_t atLeft = 0, atRight = 0;
    while (atLeft < left.size() && atRight < right.size()) {
        const Value heads[] = {left[atLeft], right[atRight]};
        const Value order = comparison.Call(heads);
        // Other numeric kinds are rejected rather than rounded, so a script comparison that
        // returns a fraction throws.
        if (order.Kind() != ValueKind::Int32) {
            throw InvalidCastException("a sort comparison must return an int, not " + Describe(order));
        }
        // Taking the left element on a tie is what makes the sort stable.
        merged.push_back(order.Integer() <= 0 ? left[atLeft++] : right[atRight++]);
    }
    // At most one side still has elements here, already in order.
    merged.insert(merged.end(), left.begin() + static_cast<std::ptrdiff_t>(atLeft), left.end());
    merged.insert(merged.end(), right.begin() + static_cast<std::ptrdiff_t>(atRight), right.end());
    return merged;
}

}  // namespace

void AS3Array::SortBy(std::span<const SortField> fields) {
    // Only when the elements themselves are sorted as numbers does an undefined one get a key.
    // Otherwise it is left without keys, which puts it last.
    const bool areNumbers = fields.size() == 1 && fields[0].name.IsNull() && fields[0].options == NUMERIC;
    std::vector<Sorted> items;
    for (std::int32_t i = 0; i <= _endIndex; ++i) {
        const Value& element = Strict(i);
        Sorted& item = items.emplace_back(Sorted{.element = element, .keys = {}});
        if (element.IsUndefined() && !areNumbers) continue;
        for (const SortField& field : fields) {
            item.keys.push_back(MakeKey(field.name.IsNull() ? element : getValue(element, field.name), field.options));
        }
    }
    const auto isOutOfOrder = [&](const Sorted& one, const Sorted& two) {
        if (one.keys.empty() || two.keys.empty()) return one.keys.empty() && !two.keys.empty();
        for (std::size_t k = 0; k < fields.size(); ++k) {
            if (IsLater(one.keys[k], two.keys[k], fields[k].options)) return true;
            // The next field is consulted only if the texts are equal. For ("Ann", 5) and ("Ann",
            // 3) sorted by name and then numerically by age, the names tie and 5 > 3 puts them out
            // of order.
            if (one.keys[k].text != two.keys[k].text) return false;
        }
        return false;
    };

    // Fast path: without equal elements, any sort gives the same result.
    std::vector<Sorted> quick = items;
    // The arguments are reversed because the sort asks whether `one` goes before `two`, which
    // holds when the opposite order would be wrong.
    std::ranges::stable_sort(quick, [&](const Sorted& one, const Sorted& two) { return isOutOfOrder(two, one); });
    const auto isNotBefore = [&](const Sorted& one, const Sorted& two) { return !isOutOfOrder(two, one); };
    // Looks for neighbours that aren't strictly ordered, that is, a tie. If there is one,
    // `Exchange` must start from the original order, which is why the fast sort worked on a copy.
    if (std::ranges::adjacent_find(quick, isNotBefore) == quick.end()) {
        items = std::move(quick);
    } else {
        Exchange(items, isOutOfOrder);
    }
    for (std::int32_t i = 0; i <= _endIndex; ++i) Strict(i) = items[i].element;
}

void AS3Array::sort() {
    const SortField text{.name = {}, .options = 0};
    SortBy({&text, 1});
}

void AS3Array::sort(std::int32_t sortOptions) {
    // Other options leave the array unsorted.
    if (sortOptions != NUMERIC && sortOptions != DESCENDING) return;
    const SortField field{.name = {}, .options = sortOptions};
    SortBy({&field, 1});
}

void AS3Array::sort(const Comparison& sortFun) {
    std::vector<Value> elements;
    for (std::int32_t i = 0; i <= _endIndex; ++i) elements.push_back(Strict(i));
    Exchange(elements, [&](const Value& one, const Value& two) {
        // Undefined elements go last and are never passed to `sortFun`.
        if (one.IsUndefined() || two.IsUndefined()) return one.IsUndefined() && !two.IsUndefined();
        return sortFun(one, two) > 0;
    });
    // Written back only after sorting, so the array is unchanged if `sortFun` throws.
    for (std::size_t i = 0; i < elements.size(); ++i) SetAt(static_cast<std::int32_t>(i), elements[i]);
}

void AS3Array::sort(Callable& comparison) {
    if (Length() < 2) return;
    // Finished before `Clear`, so an exception from the script's comparison doesn't lose the
    // elements.
    const std::vector<Value> sorted = MergeSort(ToNativeArray()->items, comparison);
    Clear();
    push(sorted);
}

void AS3Array::sortOn(std::string_view fieldName, std::int32_t options) {
    const SortField field{.name = fieldName, .options = options};
    SortBy({&field, 1});
}

// Pairs each name with the options at the same index; earlier fields take precedence. All pairs
// are checked before sorting, so a wrong type throws with the array still in its old order.
void AS3Array::sortOn(const AS3Array& nameAry, const AS3Array& optionsAry) {
    std::vector<SortField> fields;
    for (std::int32_t i = 0; i < nameAry.Length(); ++i) {
        const Value& name = nameAry[i];
        const Value& options = optionsAry[i];
        if (name.Kind() != ValueKind::Text)
            throw InvalidCastException("expected a member's name, got " + Describe(name));
        if (options.Kind() != ValueKind::UInt32) {
            throw InvalidCastException("expected unsigned options, got " + Describe(options));
        }
        fields.push_back({.name = name.Text(), .options = static_cast<std::int32_t>(options.Integer())});
    }
    // Without names there is nothing to sort by, and the order stays.
    if (!fields.empty()) SortBy(fields);
}

}  // namespace rail::as3r
