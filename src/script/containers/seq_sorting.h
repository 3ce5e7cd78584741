/*
 * Sorts sequences with a hand-written quicksort. `SortBy` copies the sequence and runs `SortByX`
 * on the copy. `SortByX` sorts in place: it turns a key function into a comparison if needed and
 * hands the whole range to `QuickSort`, which exchanges items through `Swap`.
 */
#pragma once

#include <algorithm>
#include <utility>
#include <vector>

#include "script/containers/seq_functional.h"

namespace rail::containers {

// Unstable sorts, by a three-way comparison or by key.
template <class Rules, class T>
class SeqSorting : public SeqFunctional<Rules, T> {
    using Base = SeqFunctional<Rules, T>;

public:
    using Base::Base;
    using typename Base::Seq;

    template <class Comparison>
    Seq SortBy(Comparison compFn) const {
        // `SortByX` returns a reference to the temporary clone, so the result is moved out of it
        // before it is destroyed.
        return std::move(this->Clone().SortByX(compFn));
    }
    template <class Comparison>
    Seq& SortByX(Comparison compFn) {
        // A function that accepts two items is taken as a comparison, anything else as a key
        // function. Keys aren't cached, so a key function runs many times for the same item.
        if constexpr (std::invocable<Comparison, const T&, const T&>) {
            QuickSort(compFn, 0, this->LastIndex());
        } else {
            const auto byKey = [&](const T& a, const T& b) {
                const auto first = compFn(a);
                return Compare(first, compFn(b));
            };
            QuickSort(byKey, 0, this->LastIndex());
        }
        return this->Me();
    }

    // Sorts [left, right]. Not `std::sort`: replays and saved lists depend on this order of equal items, and it must
    // survive inconsistent comparisons.
    template <class Comparison>
    void QuickSort(Comparison comparison, std::int32_t left, std::int32_t right) {
        while (left < right) {
            // A copy, because the swaps below may move the item it came from.
            const T pivot = (*this)[left + (right - left) / 2];
            // Both places start one outside the range, since each scan steps before it compares.
            // The checks against `right` and `left` stop the scans at the ends whatever the
            // comparison returns.
            std::int32_t i = left - 1;
            std::int32_t j = right + 1;
            while (true) {
                do ++i;
                while (i < right && comparison((*this)[i], pivot) < 0);
                do --j;
                while (j > left && comparison((*this)[j], pivot) > 0);
                if (i >= j) break;
                Swap(i, j);
            }
            // With consistent comparisons, j ends at i or i - 1. An inconsistent one may drive it
            // lower, and this keeps the two parts from overlapping.
            j = std::max(j, i - 1);
            // Recursing only into the smaller part bounds the stack depth.
            if (i - left < right - j) {
                QuickSort(comparison, left, i - 1);
                left = j + 1;
            } else {
                QuickSort(comparison, j + 1, right);
                right = i - 1;
            }
        }
    }
    void Swap(std::int32_t indexA, std::int32_t indexB) {
        const auto isInside = [&](std::int32_t index) {
            return static_cast<std::uint32_t>(index) < this->_items.size();
        };
        if (isInside(indexA) && isInside(indexB)) {
            std::iter_swap(this->_items.begin() + indexA, this->_items.begin() + indexB);
            return;
        }
        // An index outside follows the rules of reading and `SetItem`. In a lenient [a, b],
        // `Swap(0, 3)` gives [default, b, default, a], while strict rules throw before anything
        // changes.
        T item = (*this)[indexA];
        this->SetItem(indexA, (*this)[indexB]);
        this->SetItem(indexB, std::move(item));
    }
};

}  // namespace rail::containers
