/*
 * Holds two values of independent types as a plain aggregate, open to brace initialization.
 */
#pragma once

namespace rail::basic {

template <class TKey, class TValue>
struct Pair {
    TKey k;
    TValue v;
};

}  // namespace rail::basic
