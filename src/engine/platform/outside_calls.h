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
    std::string target;  // "browser", "window", an SDK or a native class
    std::string name;
    std::vector<Value> values;
};

// Calls to facilities that this machine may lack: a browser, a window, vendor SDKs, native phone classes. Each call is
// recorded for inspection and handled by the handler provided for its target.
class OutsideCalls : public Service<OutsideCalls> {
public:
    using Handler = std::function<Value(std::string_view name, std::span<const Value> values)>;

    void Provide(std::string target, Handler handler);  // replaces any previous handler
    const Handler* Find(std::string_view target) const;
    // Returns null if the target has no handler.
    Value Call(std::string_view target, std::string_view name, std::vector<Value> values = {});
    // Uses the given handler, for a call on one instance of the target.
    Value Call(std::string_view target, std::string_view name, std::vector<Value> values, const Handler& handler);

    // The latest calls, oldest first.
    const std::deque<OutsideCall>& Calls() const { return _calls; }
    void ForgetCalls() { _calls.clear(); }

private:
    static constexpr std::size_t maxRecordedCalls = 1000;  // bounded, since analytics calls continue for hours

    std::map<std::string, Handler, std::less<>> _handlers;
    std::deque<OutsideCall> _calls;
};

}  // namespace rail::engine
