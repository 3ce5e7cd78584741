#pragma once

#include <deque>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/value/value.h"
#include "engine/time/service.h"

namespace rail::engine {

struct OutsideCall {
    std::string target;  // "browser", "window", a vendor library, a native class
    std::string name;
    std::vector<Value> values;
};

// Calls that leave the program for something this machine may not have: a browser, a window, the
// libraries of vendors, a phone's own classes. Each is written down for whoever wants to know what
// the game asked for, and answered by what was provided for its target.
class OutsideCalls : public Service<OutsideCalls> {
public:
    using Answer = std::function<Value(std::string_view name, std::span<const Value> values)>;

    void Provide(std::string target, Answer answer);  // replaces an earlier one
    const Answer* Find(std::string_view target) const;
    // Null when nothing is provided for the target.
    Value Call(std::string_view target, std::string_view name, std::vector<Value> values = {});
    // Answered by one object of the target instead.
    Value Call(std::string_view target, std::string_view name, std::vector<Value> values, const Answer& answer);

    // The latest calls, oldest first.
    const std::deque<OutsideCall>& Calls() const { return _calls; }
    void ForgetCalls() { _calls.clear(); }

private:
    static constexpr std::size_t mostKept = 1000;  // a game reports to vendors for hours

    std::map<std::string, Answer, std::less<>> _answers;
    std::deque<OutsideCall> _calls;
};

}  // namespace rail::engine
