/*
 * Handles null here and leaves every other value to the `Convert` of the contained type, in both
 * directions.
 */
#pragma once

#include <optional>

#include "base/registry/convert.h"

namespace rail {

// An empty optional is null for scripts.
template <class T>
struct Convert<std::optional<T>> {
    // Null because the kind varies: `Box` gives null or whatever `Convert<T>` gives.
    static constexpr ValueKind kind = ValueKind::Null;
    static Value Box(const std::optional<T>& value) { return value ? Convert<T>::Box(*value) : Value(); }
    static std::optional<T> Unbox(const Value& value) {
        return value.IsNull() ? std::nullopt : std::optional<T>(Convert<T>::Unbox(value));
    }
    static Fit Matches(const Value& value) { return value.IsNull() ? Fit::Converted : Convert<T>::Matches(value); }
};

}  // namespace rail
