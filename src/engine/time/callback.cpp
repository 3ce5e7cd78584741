/*
 * Logs what callbacks throw and keeps objects that end during a callback, in a list per thread,
 * until the outermost one returns.
 */
#include "engine/time/callback.h"

#include <vector>

#include "engine/log/log.h"

namespace rail::engine {

namespace {

thread_local std::vector<std::unique_ptr<Object>> endedObjects;

}  // namespace

void Callback::Report() {
    try {
        // Rethrows the exception being handled to find its type, so this may only be called from a
        // catch block.
        throw;
    } catch (const std::exception& error) {
        Log::Exception(error);
    } catch (...) {
        Log::Error("A callback threw something that is not an exception");
    }
}

void Callback::FreeLater(std::unique_ptr<Object> ended) {
    // Outside a callback, returning frees the object at once, as the parameter owns it.
    if (_depth == 0 || ended == nullptr) return;
    endedObjects.push_back(std::move(ended));
    _hasEnded = true;
}

void Callback::FreeEnded() {
    _hasEnded = false;
    const auto freed = std::exchange(endedObjects, {});  // destructors may add others
}

}  // namespace rail::engine
