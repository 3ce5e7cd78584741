/*
 * Sorts a list by a chain of keys. `Order` starts with a comparison that finds all items equal and
 * hands over to `ThenBy`, which adds a key to the comparison and sorts again. The comparison
 * travels with the items, so a later key only decides between items that the earlier ones leave
 * equal.
 */
#pragma once

#include <algorithm>
#include <functional>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "framework/utils/utils_array.h"

namespace rail {

// Sorts by one key, with further keys as tie-breakers:
//
//     const auto cards = EnumerableEx::ThenBy(EnumerableEx::Order(deck, &Card::cost, true), &Card::name, false).items;
//
// The sort is stable. Strings are compared in dictionary order.
class EnumerableEx {
public:
    template <class T>
    struct Ordered {
        std::vector<T> items;
        std::function<int(const T&, const T&)> compare;  // by all keys so far
    };

    template <class T, class Selector>
    static Ordered<T> Order(std::vector<T> iSource, Selector iSelector, bool iAscending) {
        return ThenBy(Ordered<T>{.items = std::move(iSource), .compare = [](const T&, const T&) { return 0; }},
                      std::move(iSelector), iAscending);
    }
    template <class T, class Selector>
    static Ordered<T> ThenBy(Ordered<T> iSource, Selector iSelector, bool iAscending) {
        // The selector and the earlier comparison are stored inside the new one, as it outlives
        // this call.
        iSource.compare = [before = std::move(iSource.compare), iSelector, iAscending](const T& a, const T& b) {
            if (const int difference = before(a, b); difference != 0) return difference;
            const auto& one = std::invoke(iSelector, a);
            const auto& two = std::invoke(iSelector, b);
            // Asks `IsLess` both ways, so a key needs only `<`. Descending order flips the result
            // of this key alone, not of the earlier ones.
            const int difference = IsLess(one, two) ? -1 : IsLess(two, one) ? 1 : 0;
            return iAscending ? difference : -difference;
        };
        std::ranges::stable_sort(iSource.items, [&](const T& a, const T& b) { return iSource.compare(a, b) < 0; });
        return iSource;
    }

private:
    template <class Key>
    static bool IsLess(const Key& a, const Key& b) {
        if constexpr (std::is_convertible_v<const Key&, std::string_view>) {
            return UtilsString::Less(a, b);
        } else {
            return a < b;
        }
    }
};

}  // namespace rail
