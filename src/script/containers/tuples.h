/*
 * Plain groups of two to five values with public fields and a text form. `Pair` prints bare
 * values, such as "1,2", and the larger ones label them, such as "a:1 b:2 c:3".
 */
#pragma once

#include <string>

#include "base/text/format.h"

namespace rail::vj {

template <class TKey, class TValue>
struct Pair {
    TKey k;
    TValue v;

    std::string ToString() const { return Format("{0},{1}", k, v); }
};

template <class TA, class TB, class TC>
struct Pair3 {
    TA a;
    TB b;
    TC c;

    std::string ToString() const { return Format("a:{0} b:{1} c:{2}", a, b, c); }
};

template <class TA, class TB, class TC, class TD>
struct Pair4 {
    TA a;
    TB b;
    TC c;
    TD d;

    // These accessors return references into the object, so the results mustn't outlive it.
    const TA& Item1() const { return a; }
    const TB& Item2() const { return b; }
    const TC& Item3() const { return c; }
    const TD& Item4() const { return d; }
    std::string ToString() const { return Format("a:{0} b:{1} c:{2} d:{3}", a, b, c, d); }
};

template <class TA, class TB, class TC, class TD, class TE>
struct Pair5 {
    TA a;
    TB b;
    TC c;
    TD d;
    TE e;

    std::string ToString() const { return Format("a:{0} b:{1} c:{2} d:{3} e:{4}", a, b, c, d, e); }
};

}  // namespace rail::vj
