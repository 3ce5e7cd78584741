#include "script/access/typed_closures.h"

#include <algorithm>

#include "base/error/exception.h"

namespace rail::as3r::typed_closure {

std::size_t TakenByApply(std::size_t arity, std::size_t given) {
    return arity == 2 && given > 2 ? 0 : std::min(arity, given);
}

std::size_t TakenByCall(std::size_t arity, std::size_t given) {
    if (arity > 0 && given == 0) throw OutOfRangeException("a closure was called without the arguments that it takes");
    return arity == 2 && given > 2 ? 1 : std::min(arity, given);
}

}  // namespace rail::as3r::typed_closure
