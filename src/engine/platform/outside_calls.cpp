#include "engine/platform/outside_calls.h"

#include <utility>

namespace rail::engine {

void OutsideCalls::Provide(std::string target, Handler handler) {
    _handlers.insert_or_assign(std::move(target), std::move(handler));
}

const OutsideCalls::Handler* OutsideCalls::Find(std::string_view target) const {
    const auto found = _handlers.find(target);
    return found == _handlers.end() ? nullptr : &found->second;
}

Value OutsideCalls::Call(std::string_view target, std::string_view name, std::vector<Value> values) {
    const Handler* handler = Find(target);
    return Call(target, name, std::move(values), handler == nullptr ? Handler() : Handler(*handler));
}

Value OutsideCalls::Call(std::string_view target, std::string_view name, std::vector<Value> values,
                         const Handler& handler) {
    if (_calls.size() == maxRecordedCalls) _calls.pop_front();
    _calls.push_back({.target = std::string(target), .name = std::string(name), .values = values});
    return handler ? handler(name, values) : Value();
}

}  // namespace rail::engine
