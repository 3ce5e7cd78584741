/*
 * Boxes a tuple as a single list object and rebuilds a tuple from a list. Each element goes
 * through the `Convert` of its own type. Unboxing reads by position through the `Collection`
 * interface, so the source needn't be a `ResultList`.
 */
#pragma once

#include <tuple>
#include <utility>
#include <vector>

#include "base/registry/convert.h"

namespace rail {

// The results of a method that returns a tuple. Lua receives them as multiple results, other callers as this list.
class ResultList final : public Collection {
public:
    explicit ResultList(std::vector<Value> given) : items(std::move(given)) {}

    std::size_t Count() const override { return items.size(); }
    Value At(std::size_t index) const override { return index < items.size() ? items[index] : Value(); }
    Value Find(const Value& key) const override {
        // The cast turns a negative key into a huge index, so `At` answers null for it as for one
        // past the end.
        return key.IsInteger() ? At(static_cast<std::size_t>(key.Integer())) : Value();
    }
    void Each(const Visit& visit) const override {
        for (std::size_t i = 0; i < items.size(); ++i) visit(static_cast<std::int64_t>(i), items[i]);
    }

    const std::vector<Value> items;
};

template <class... A>
struct Convert<std::tuple<A...>> {
    static constexpr ValueKind kind = ValueKind::Object;
    static Value Box(const std::tuple<A...>& results) {
        return std::apply(
            [](const A&... each) { return MakeShared<ResultList>(std::vector<Value>{Convert<A>::Box(each)...}); },
            results);
    }
    static std::tuple<A...> Unbox(const Value& value) {
        const Collection& list = convert::ListOf(value);
        return [&]<std::size_t... I>(std::index_sequence<I...>) {
            // Surplus items are ignored. A `ResultList` that is too short gives null to the
            // remaining conversions.
            return std::tuple<A...>{Convert<A>::Unbox(list.At(I))...};
        }(std::index_sequence_for<A...>());
    }
    static Fit Matches(const Value& value) { return convert::CollectionFit(value); }
};

}  // namespace rail
