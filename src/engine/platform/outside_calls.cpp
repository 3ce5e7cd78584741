#include "engine/platform/outside_calls.h"

#include <utility>

namespace rail::engine {

void OutsideCalls::Provide(std::string target, Answer answer) {
    _answers.insert_or_assign(std::move(target), std::move(answer));
}

const OutsideCalls::Answer* OutsideCalls::Find(std::string_view target) const {
    const auto found = _answers.find(target);
    return found == _answers.end() ? nullptr : &found->second;
}

Value OutsideCalls::Call(std::string_view target, std::string_view name, std::vector<Value> values) {
    const Answer* answer = Find(target);
    return Call(target, name, std::move(values), answer == nullptr ? Answer() : Answer(*answer));
}

Value OutsideCalls::Call(std::string_view target, std::string_view name, std::vector<Value> values,
                         const Answer& answer) {
    if (_calls.size() == maxRecordedCalls) _calls.pop_front();
    _calls.push_back({.target = std::string(target), .name = std::string(name), .values = values});
    return answer ? answer(name, values) : Value();
}

}  // namespace rail::engine
